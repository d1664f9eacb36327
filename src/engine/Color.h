#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

// Red, green, blue and opacity from 0 to 1. The default is opaque black.
struct Color
{
    float r = 0, g = 0, b = 0, a = 1;

    static constexpr Color Hex(std::uint32_t rgb, float a = 1) // 0xRRGGBB
    {
        return {static_cast<float>(rgb >> 16 & 0xFF) / 255, static_cast<float>(rgb >> 8 & 0xFF) / 255,
                static_cast<float>(rgb & 0xFF) / 255, a};
    }
    static Color Hsv(float hue, float saturation, float value); // hue in degrees

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color Mixed(const Color& other, float share) const
    {
        return {r + (other.r - r) * share, g + (other.g - g) * share, b + (other.b - b) * share, a + (other.a - a) * share};
    }
    constexpr Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    friend constexpr Color operator+(const Color& x, const Color& y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend constexpr Color operator-(const Color& x, const Color& y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
    friend constexpr Color operator*(const Color& x, float y) { return {x.r * y, x.g * y, x.b * y, x.a * y}; }
    constexpr bool operator==(const Color&) const = default;
};
inline constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1}, kClear{0, 0, 0, 0};

// "RRGGBB" or "RRGGBBAA", with or without "#" before it.
std::optional<Color> ParseColor(std::string_view text);
// "RRGGBB", followed by "AA" if the colour isn't opaque.
std::string ColorText(const Color& color);

} // namespace kelmor
