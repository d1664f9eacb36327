#include "battle/show/camera/Framing.h"

#include "engine/Geometry.h"

#include <cmath>

namespace kelmor
{

Framing FrameAll(std::span<const Vec3> points, const CameraPath::View& view, float aspect, float leastDistance,
                 const FreeArea& free)
{
    constexpr float kHeight = 5;
    const Vec3 ahead = view.rotation * kForward, right = view.rotation * kRight, up = view.rotation * kUp;
    Vec3 low = points.front(), high = low;
    for (const Vec3& point : points) {
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    const Vec3 middle = (low + high) / 2.0f;
    const float tall = std::tan(glm::radians(view.fieldOfView) / 2), wide = tall * aspect;
    const float raise = (free.top - free.bottom) / 2; // what is looked at lies above the picture's middle
    float distance = leastDistance;
    for (const Vec3& point : points)
        for (const float height : {0.0f, kHeight}) {
            const Vec3 from = point + Vec3(0, height, 0) - middle;
            const float x = std::abs(glm::dot(from, right)), y = glm::dot(from, up), z = glm::dot(from, ahead);
            const float share = y > 0 ? free.top - raise : free.bottom + raise;
            distance = std::max({distance, x / (wide * free.sides) - z, std::abs(y) / (tall * share) - z});
        }
    // The picture's middle, on the ground.
    const Vec3 below = middle - up * (distance * tall * raise);
    const float slope = std::max(-ahead.y, 0.05f), further = (below.y - middle.y) / slope;
    return {below + ahead * further, distance + further};
}

} // namespace kelmor
