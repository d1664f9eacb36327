#pragma once

#include "engine/CameraPath.h"

#include <span>

namespace kelmor
{

// The part of the view that isn't covered by the interface, as shares of half its width and height.
struct FreeArea
{
    float sides = 0.86f, top = 0.8f, bottom = 0.37f; // the heroes' cards are below, the clock above
};

// The point on the ground and the distance from which the camera shows all points as large as possible, each with the height of
// an army and its bar. Only the view's direction and angle matter, not its position.
struct Framing
{
    Vec3 target{0};
    float distance = 0;
};
Framing FrameAll(std::span<const Vec3> points, const CameraPath::View& view, float aspect, float leastDistance,
                 const FreeArea& free = {});

} // namespace kelmor
