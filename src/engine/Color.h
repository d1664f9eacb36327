#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

// Red, green, blue and opacity from 0 to 1. Opaque black without a word.
struct Color
{
    float r = 0, g = 0, b = 0, a = 1;
    bool operator==(const Color&) const = default;
    friend Color operator+(const Color& x, const Color& y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend Color operator-(const Color& x, const Color& y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
    friend Color operator*(const Color& x, float y) { return {x.r * y, x.g * y, x.b * y, x.a * y}; }
};
inline constexpr Color kWhite{1, 1, 1, 1};

// "RRGGBB" or "RRGGBBAA", with or without "#" before it.
std::optional<Color> ParseColor(std::string_view text);
// "RRGGBB", and "AA" behind it unless the colour is opaque.
std::string ColorText(const Color& color);
Color ColorOf(unsigned red, unsigned green, unsigned blue, unsigned alpha = 255);

} // namespace kelmor
