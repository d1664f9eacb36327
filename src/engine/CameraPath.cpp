#include "engine/CameraPath.h"

#include "engine/Geometry.h"

namespace kelmor
{

void CameraPath::Describe(Type<Self>& type) { type.Fields<&Self::points>(); }

CameraPath::View CameraPath::Between(const View& a, const View& b, float share)
{
    return {Blend(a.position, b.position, share), Blend(a.rotation, b.rotation, share),
            Blend(a.fieldOfView, b.fieldOfView, share)};
}

CameraPath::View CameraPath::At(float share) const
{
    const auto view = [this](std::size_t i) -> View {
        const Point& point = points[i];
        return {OutOfFrame(GetObject().ToWorld(), point.position), GetObject().Rotation() * TurnOf(point.angles),
                point.fieldOfView};
    };
    if (points.empty()) return {GetObject().Position(), GetObject().Rotation(), 60};
    const float place = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(points.size() - 1);
    const auto first = static_cast<std::size_t>(place);
    return first + 1 < points.size() ? Between(view(first), view(first + 1), place - static_cast<float>(first)) : view(first);
}

} // namespace kelmor
