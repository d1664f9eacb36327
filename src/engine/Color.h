#pragma once

namespace kelmor
{

// Red, green, blue and opacity from 0 to 1. Opaque black without a word.
struct Color
{
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
};

} // namespace kelmor
