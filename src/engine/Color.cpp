#include "engine/Color.h"

#include "engine/Numbers.h"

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

std::optional<Color> ParseColor(std::string_view text)
{
    if (text.starts_with('#')) text.remove_prefix(1);
    const auto value = ParseHex(text);
    if (!value || (text.size() != 6 && text.size() != 8)) return {};
    return text.size() == 6 ? Color::Hex(*value) : Color::Hex(*value >> 8, static_cast<float>(*value & 0xFF) / 255);
}

std::string ColorText(const Color& color)
{
    const auto byte = [](float part) { return Round(std::clamp(part, 0.0f, 1.0f) * 255); };
    std::string text = fmt::format("{:02X}{:02X}{:02X}", byte(color.r), byte(color.g), byte(color.b));
    if (const int alpha = byte(color.a); alpha != 255) text += fmt::format("{:02X}", alpha);
    return text;
}

} // namespace kelmor
