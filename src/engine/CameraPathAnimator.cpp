#include "engine/CameraPathAnimator.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr int kPieces = 64; // number of sections in which the length is measured

// Interpolates smoothly through all points.
Vec3 RoundAt(const std::vector<CameraPath::Point>& points, float share)
{
    const int last = static_cast<int>(points.size()) - 1;
    const float place = std::clamp(share, 0.0f, 1.0f) * static_cast<float>(last);
    const int first = std::min(static_cast<int>(place), last - 1);
    const auto at = [&](int i) { return points[static_cast<std::size_t>(std::clamp(i, 0, last))].position; };
    return Curved(at(first - 1), at(first), at(first + 1), at(first + 2), place - static_cast<float>(first));
}
} // namespace

void CameraPathAnimator::Describe(Type<Self>& type)
{
    type.Fields<&Self::animationObject, &Self::pathSpeed, &Self::playOnStart>();
}

void CameraPathAnimator::Started()
{
    if (playOnStart) Play();
}

int CameraPathAnimator::NumberOfPoints() const
{
    const auto* path = GetObject().Get<CameraPath>();
    return path ? static_cast<int>(path->points.size()) : 0;
}

Vec3 CameraPathAnimator::PointPosition(int index) const
{
    const auto* path = GetObject().Get<CameraPath>();
    if (!path || path->points.empty()) return GetObject().Position();
    const std::size_t place = std::min(static_cast<std::size_t>(std::max(index, 0)), path->points.size() - 1);
    return OutOfFrame(GetObject().ToWorld(), path->points[place].position);
}

void CameraPathAnimator::SetPointPosition(int index, const Vec3& position)
{
    auto* path = GetObject().Get<CameraPath>();
    if (!path || path->points.empty()) return;
    const std::size_t place = std::min(static_cast<std::size_t>(std::max(index, 0)), path->points.size() - 1);
    path->points[place].position = IntoFrame(GetObject().ToWorld(), position);
    m_lengths.clear();
}

void CameraPathAnimator::Measure()
{
    const auto* path = GetObject().Get<CameraPath>();
    m_lengths.assign(1, 0);
    if (!path || path->points.size() < 2) return;
    const float scale = glm::length(Vec3(GetObject().ToWorld()[0]));
    Vec3 before = RoundAt(path->points, 0);
    for (int i = 1; i <= kPieces; ++i) {
        const Vec3 next = RoundAt(path->points, static_cast<float>(i) / kPieces);
        m_lengths.push_back(m_lengths.back() + glm::length(next - before) * scale);
        before = next;
    }
}

float CameraPathAnimator::ToRaw(float share) const
{
    if (m_lengths.size() < 2 || m_lengths.back() <= 0) return share;
    const float length = share * m_lengths.back();
    const auto next = std::ranges::upper_bound(m_lengths, length);
    if (next == m_lengths.end()) return 1;
    const auto piece = static_cast<float>(next - m_lengths.begin() - 1);
    return (piece + (length - *(next - 1)) / (*next - *(next - 1))) / kPieces;
}

CameraPath::View CameraPathAnimator::View() const
{
    const auto* path = GetObject().Get<CameraPath>();
    if (!path) return {GetObject().Position(), GetObject().Rotation(), 60};
    const float raw = ToRaw(m_share);
    CameraPath::View view = path->At(raw);
    if (path->points.size() > 1) view.position = OutOfFrame(GetObject().ToWorld(), RoundAt(path->points, raw));
    return view;
}

void CameraPathAnimator::Place() const
{
    if (!animationObject) return;
    const CameraPath::View view = View();
    animationObject->SetPosition(view.position);
    animationObject->SetRotation(view.rotation);
}

void CameraPathAnimator::Seek(float share)
{
    Measure();
    m_share = std::clamp(share, 0.0f, 1.0f);
    Place();
}

void CameraPathAnimator::Play()
{
    Seek(m_share < 1 ? m_share : 0);
    m_isPlaying = true;
}

void CameraPathAnimator::Update()
{
    const auto seconds = static_cast<float>(Clock::Frame());
    if (!m_isPlaying || seconds <= 0) return;
    if (m_lengths.empty()) Measure();
    const float length = m_lengths.back();
    m_share = length > 0 ? std::min(m_share + pathSpeed * seconds / length, 1.0f) : 1;
    Place();
    if (m_share < 1) return;
    m_isPlaying = false;
    onFinished();
}

} // namespace kelmor
