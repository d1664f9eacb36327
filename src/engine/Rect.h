#pragma once

#include "engine/MemberName.h"
#include "engine/Vector.h"

namespace kelmor
{

// A rectangle in a picture, with y pointing down, or a fraction of the screen. The interface uses Box, with y pointing up.
struct Rect
{
    float x = 0, y = 0, width = 0, height = 0;

    static constexpr Rect Around(Vec2 center, Vec2 size)
    {
        return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
    }
    static constexpr Rect Between(Vec2 low, Vec2 high) { return {low.x, low.y, high.x - low.x, high.y - low.y}; }

    constexpr float Right() const { return x + width; }
    constexpr float Bottom() const { return y + height; }
    constexpr Vec2 Position() const { return {x, y}; }
    constexpr Vec2 Size() const { return {width, height}; }
    constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool IsEmpty() const { return !(width > 0 && height > 0); }
    constexpr bool Contains(Vec2 point) const
    {
        return point.x >= x && point.y >= y && point.x < Right() && point.y < Bottom();
    }
    constexpr Rect Grown(float by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
    constexpr Rect Moved(Vec2 by) const { return {x + by.x, y + by.y, width, height}; }
    constexpr bool operator==(const Rect&) const = default;
    using Members = MemberList<&Rect::x, &Rect::y, &Rect::width, &Rect::height>;
};

} // namespace kelmor
