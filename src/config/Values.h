#pragma once

#include "engine/Color.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Small conversions used by all features. The clock of KUtility is in ServerTime.h, texts for the player in Friendly.h,
// versions in Version.h.
namespace kelmor::KUtility
{

inline constexpr int PRECISION_PERCENTAGE = 10000;
inline constexpr float ANIMATION_PAUSED_SPEED = 0.00001f;
inline constexpr int ONE_DAY_SECOND = 86400;
inline constexpr int ONE_HOUR_SECOND = 3600;
inline constexpr int HALF_HOUR_SECOND = 1800;
inline constexpr int QUARTER_HOUR_SECOND = 900;
inline constexpr int ONE_MINUTE_SECOND = 60;
inline constexpr int MISC_PER_SECOND = 1000; // milliseconds
inline constexpr int MISC_PER_MINUTE = 60000;
inline constexpr float CELL_SIZE = 2.0f;

// Accepts spaces around the number, a sign, and "." as the decimal mark. Leaves `value` unchanged on failure.
bool TryParse(std::string_view text, int& value);
bool TryParse(std::string_view text, float& value);

// Reads "RRGGBB" or "RRGGBBAA", optionally with "#" in front. Throws std::invalid_argument for other texts, except hexadecimal
// numbers of 32 bits.
Color ToColor(std::string_view text);
Color ToColor(std::uint32_t rgba);
std::string ColorToString(const Color& color); // "RRGGBB"
std::string ColorToString(float channel);      // "RR"

// The number behind the first comma; without a comma, the whole text. Throws std::invalid_argument.
int GetEntityId(std::string_view unitId);
// The low 32 bits of a signed decimal number. Throws std::invalid_argument.
std::int64_t ToUnsignedLong(std::string_view text);
// Replaces "|" by a comma, because cells in sheets can't contain commas.
std::string UnescapeCSVString(std::string_view text);

// The result isn't limited to the range.
constexpr float Remap(float value, float from1, float to1, float from2, float to2)
{
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

} // namespace kelmor::KUtility
