#pragma once

#include "engine/CameraPath.h"

#include <span>

namespace kelmor
{

// The part of the picture in which what matters has to lie, as shares of half its width and height.
struct FreeArea
{
    float sides = 0.86f, top = 0.8f, bottom = 0.37f; // below lie the cards in a fight, above the clock
};

// Where on the ground to look, and from how far, so that all points are seen as near as can be, each as high as somebody with
// his bar. The view's own place doesn't matter, only how it looks.
struct Framing
{
    Vec3 target{0};
    float distance = 0;
};
Framing FrameAll(std::span<const Vec3> points, const CameraPath::View& view, float aspect, float leastDistance,
                 const FreeArea& free = {});

} // namespace kelmor
