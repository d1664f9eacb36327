#pragma once

#include "engine/MemberName.h"
#include "engine/Vector.h"

#include <algorithm>

namespace kelmor
{

// An axis-aligned rectangle with x to the right and y up. The default is empty: it contains nothing, and grows with everything
// that is added.
struct Box
{
    float left = 1e30f, bottom = 1e30f, right = -1e30f, top = -1e30f;

    static Box Around(Vec2 center, Vec2 size)
    {
        return {center.x - size.x / 2, center.y - size.y / 2, center.x + size.x / 2, center.y + size.y / 2};
    }
    bool IsEmpty() const { return right < left || top < bottom; }
    float Width() const { return IsEmpty() ? 0 : right - left; }
    float Height() const { return IsEmpty() ? 0 : top - bottom; }
    Vec2 Size() const { return {Width(), Height()}; }
    Vec2 Center() const { return IsEmpty() ? Vec2(0) : Vec2((left + right) / 2, (bottom + top) / 2); }
    bool Contains(Vec2 point) const { return point.x >= left && point.x <= right && point.y >= bottom && point.y <= top; }

    void Include(Vec2 point)
    {
        left = std::min(left, point.x);
        right = std::max(right, point.x);
        bottom = std::min(bottom, point.y);
        top = std::max(top, point.y);
    }
    void Include(const Box& other)
    {
        left = std::min(left, other.left);
        right = std::max(right, other.right);
        bottom = std::min(bottom, other.bottom);
        top = std::max(top, other.top);
    }
    Box Common(const Box& other) const
    {
        return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
                std::min(top, other.top)};
    }
    Box Moved(Vec2 by) const { return {left + by.x, bottom + by.y, right + by.x, top + by.y}; }
    Box Grown(float by) const { return {left - by, bottom - by, right + by, top + by}; }
    // Returns the axis-aligned rectangle around this one after a transformation.
    Box Through(const Matrix& matrix) const
    {
        Box result;
        if (IsEmpty()) return result;
        for (const Vec2 corner : {Vec2(left, bottom), Vec2(right, bottom), Vec2(left, top), Vec2(right, top)})
            result.Include(Vec2(matrix * Vec4(corner, 0, 1)));
        return result;
    }
    bool operator==(const Box&) const = default;
    using Members = MemberList<&Box::left, &Box::bottom, &Box::right, &Box::top>;
};

} // namespace kelmor
