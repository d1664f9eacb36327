#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kelmor
{

// Four shares from 0 to 1, not premultiplied.
struct Color
{
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Color Hex(std::uint32_t rgb, float a = 1)
    {
        return {((rgb >> 16) & 255) / 255.0f, ((rgb >> 8) & 255) / 255.0f, (rgb & 255) / 255.0f, a};
    }
    static Color Hsv(float hue, float saturation, float value); // hue in degrees

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Color Mixed(const Color& other, float share) const
    {
        return {r + (other.r - r) * share, g + (other.g - g) * share, b + (other.b - b) * share, a + (other.a - a) * share};
    }
    constexpr Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
    constexpr bool operator==(const Color&) const = default;

    static const Color White, Black, Grey, Red, Green, Blue, Yellow, Clear;
};

inline constexpr Color Color::White{1, 1, 1, 1};
inline constexpr Color Color::Black{0, 0, 0, 1};
inline constexpr Color Color::Grey{0.5f, 0.5f, 0.5f, 1};
inline constexpr Color Color::Red{1, 0, 0, 1};
inline constexpr Color Color::Green{0, 1, 0, 1};
inline constexpr Color Color::Blue{0, 0, 1, 1};
inline constexpr Color Color::Yellow{1, 0.922f, 0.016f, 1};
inline constexpr Color Color::Clear{0, 0, 0, 0};

// Exactly six or eight hexadecimal digits: RRGGBB (opaque) or RRGGBBAA.
std::optional<Color> ParseColor(std::string_view digits);
// "RRGGBB", upper case, each share rounded to the nearest of 255 steps.
std::string ColorText(const Color& color);

} // namespace kelmor
