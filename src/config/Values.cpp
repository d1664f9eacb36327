#include "config/Values.h"

#include "engine/Numbers.h"
#include "engine/Text.h"

#include <fmt/format.h>
#include <stdexcept>

namespace kelmor::KUtility
{
namespace
{
template <class T>
T ParseOrThrow(std::string_view text)
{
    if (const auto value = Parse<T>(text)) return *value;
    throw std::invalid_argument(fmt::format("\"{}\" is not a number", text));
}
} // namespace

bool TryParse(std::string_view text, int& value)
{
    const auto parsed = Parse<int>(text);
    value = parsed.value_or(value);
    return parsed.has_value();
}

bool TryParse(std::string_view text, float& value)
{
    const auto parsed = Parse<float>(text);
    value = parsed.value_or(value);
    return parsed.has_value();
}

Color ToColor(std::uint32_t rgba)
{
    const auto channel = [rgba](int shift) { return static_cast<float>(rgba >> shift & 0xff) / 255.0f; };
    return {channel(24), channel(16), channel(8), channel(0)};
}

Color ToColor(std::string_view text)
{
    if (text.starts_with('#')) text.remove_prefix(1);
    const auto number = ParseHex(text);
    if (!number) throw std::invalid_argument(fmt::format("\"{}\" is not a hexadecimal number", text));
    return ToColor(text.size() == 6 ? *number << 8 | 0xff : *number);
}

std::string ColorToString(float channel) { return fmt::format("{:02X}", Round(channel * 255.0f) & 0xff); }

std::string ColorToString(const Color& color)
{
    return ColorToString(color.r) + ColorToString(color.g) + ColorToString(color.b);
}

int GetEntityId(std::string_view unitId)
{
    const auto comma = unitId.find(',');
    return ParseOrThrow<int>(comma == unitId.npos ? unitId : unitId.substr(comma + 1));
}

std::int64_t ToUnsignedLong(std::string_view text) { return static_cast<std::uint32_t>(ParseOrThrow<std::int64_t>(text)); }

std::string UnescapeCSVString(std::string_view text) { return ReplaceAll(text, "|", ","); }

} // namespace kelmor::KUtility
