#include "engine/Color.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

namespace kelmor
{

Color Color::Hsv(float hue, float saturation, float value)
{
    const auto share = [&](float offset) {
        const float place = std::fmod(offset + hue / 60, 6.0f);
        return value - value * saturation * std::clamp(std::min(place, 4 - place), 0.0f, 1.0f);
    };
    return {share(5), share(3), share(1), 1};
}

std::optional<Color> ParseColor(std::string_view digits)
{
    if (digits.size() != 6 && digits.size() != 8) return {};
    std::uint32_t value = 0;
    for (const char digit : digits) {
        const int low = digit | 0x20;
        if (digit >= '0' && digit <= '9')
            value = value * 16 + (digit - '0');
        else if (low >= 'a' && low <= 'f')
            value = value * 16 + (low - 'a' + 10);
        else
            return {};
    }
    if (digits.size() == 6) return Color::Hex(value);
    return Color::Hex(value >> 8, (value & 255) / 255.0f);
}

std::string ColorText(const Color& color)
{
    const auto step = [](float share) { return static_cast<int>(std::lround(std::clamp(share, 0.0f, 1.0f) * 255)); };
    return fmt::format("{:02X}{:02X}{:02X}", step(color.r), step(color.g), step(color.b));
}

} // namespace kelmor
