#pragma once

#include "engine/Vector.h"

#include <cstdint>
#include <initializer_list>
#include <string_view>

// Rays, bounds and layers, used by everything that deals with the world.
namespace kelmor
{

struct Ray
{
    Vec3 origin{0}, direction{0, 0, 1}; // direction: length 1
    Vec3 At(float distance) const { return origin + direction * distance; }
};

// An axis-aligned box in the world.
struct Bounds
{
    Vec3 center{0}, size{0};
    Vec3 Low() const { return center - size / 2.0f; }
    Vec3 High() const { return center + size / 2.0f; }
    // Encloses a box that is transformed by a matrix.
    static Bounds Of(const Matrix& place, const Vec3& center, const Vec3& size);
};

// One bit for each layer.
using LayerMask = std::uint32_t;
inline constexpr LayerMask kAllLayers = ~LayerMask{0};
LayerMask MaskOf(std::initializer_list<std::string_view> layers);

} // namespace kelmor
