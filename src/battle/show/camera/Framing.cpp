#include "battle/show/camera/Framing.h"

#include "engine/Geometry.h"

#include <cmath>
#include <limits>

namespace kelmor
{

// The view doesn't turn, so each edge of the free area is a plane that only moves: the outermost point determines its position.
// The remaining space is the same on both sides.
Framing FrameAll(std::span<const Vec3> points, const CameraPath::View& view, float aspect, float leastDistance,
                 const FreeArea& free)
{
    constexpr float kHeight = 5, kInfinite = std::numeric_limits<float>::max();
    const Vec3 ahead = view.rotation * kForward, right = view.rotation * kRight, up = view.rotation * kUp;
    const float tall = std::tan(glm::radians(view.fieldOfView) / 2);
    const float wide = tall * aspect * free.sides, high = tall * free.top, low = tall * free.bottom;
    float east = -kInfinite, west = kInfinite, over = -kInfinite, under = kInfinite, ground = 0;
    for (const Vec3& point : points) {
        ground += point.y / static_cast<float>(points.size());
        for (const float height : {0.0f, kHeight}) {
            const Vec3 at = point + Vec3(0, height, 0);
            const float x = glm::dot(at, right), y = glm::dot(at, up), z = glm::dot(at, ahead);
            east = std::max(east, x - wide * z);
            west = std::min(west, x + wide * z);
            over = std::max(over, y - high * z);
            under = std::min(under, y + low * z);
        }
    }
    // The camera's position along the view direction; the other coordinates follow from it.
    float depth = std::min((west - east) / (2 * wide), (under - over) / (high + low));
    const float slope = std::max(-ahead.y, 0.05f), rise = (high - low) / 2;
    const auto distanceAt = [&](float z) { return (ahead.y * z + up.y * ((over + under) / 2 + rise * z) - ground) / slope; };
    const float perUnit = (ahead.y + up.y * rise) / slope; // farther back is higher up
    if (const float missing = leastDistance - distanceAt(depth); missing > 0 && perUnit < 0) depth += missing / perUnit;
    const Vec3 eye = ahead * depth + right * ((east + west) / 2) + up * ((over + under) / 2 + rise * depth);
    const float distance = (eye.y - ground) / slope;
    return {eye + ahead * distance, distance};
}

} // namespace kelmor
