#pragma once

#include "engine/Vector.h"

#include <algorithm>

namespace kelmor
{

struct Rect
{
    float x = 0, y = 0, width = 0, height = 0;

    static constexpr Rect Around(Vec2 center, Vec2 size)
    {
        return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
    }
    static constexpr Rect Between(Vec2 low, Vec2 high) { return {low.x, low.y, high.x - low.x, high.y - low.y}; }

    constexpr float Right() const { return x + width; }
    constexpr float Bottom() const { return y + height; } // with y downwards; the upper edge where y goes up
    constexpr Vec2 Position() const { return {x, y}; }
    constexpr Vec2 Size() const { return {width, height}; }
    constexpr Vec2 Center() const { return {x + width / 2, y + height / 2}; }
    constexpr bool IsEmpty() const { return !(width > 0 && height > 0); }
    constexpr bool Contains(Vec2 point) const
    {
        return point.x >= x && point.y >= y && point.x < Right() && point.y < Bottom();
    }
    constexpr bool Touches(const Rect& other) const
    {
        return x < other.Right() && other.x < Right() && y < other.Bottom() && other.y < Bottom();
    }
    constexpr Rect Grown(float by) const { return {x - by, y - by, width + 2 * by, height + 2 * by}; }
    constexpr Rect Moved(Vec2 by) const { return {x + by.x, y + by.y, width, height}; }
    constexpr bool operator==(const Rect&) const = default;
};

constexpr Rect Common(const Rect& a, const Rect& b)
{
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0.0f, std::min(a.Right(), b.Right()) - x), std::max(0.0f, std::min(a.Bottom(), b.Bottom()) - y)};
}

// The smallest rectangle round both; an empty one doesn't count.
constexpr Rect Joined(const Rect& a, const Rect& b)
{
    if (a.IsEmpty()) return b;
    if (b.IsEmpty()) return a;
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Bottom(), b.Bottom()) - y};
}

} // namespace kelmor
