#pragma once

#include "engine/Color.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

// Small conversions that every feature uses. The clock of KUtility stands in ServerTime.h, its texts for the player in
// Friendly.h, versions in Version.h.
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

// Blanks around and a sign allowed, "." as decimal mark, no group marks; the value stays as it was on failure.
bool TryParse(std::string_view text, int& value);
bool TryParse(std::string_view text, float& value);

// "RRGGBB" or "RRGGBBAA", with or without a leading "#"; throws std::invalid_argument for anything else that isn't a
// hexadecimal number of 32 bits.
Color ToColor(std::string_view text);
Color ToColor(std::uint32_t rgba);
std::string ColorToString(const Color& color); // "RRGGBB"
std::string ColorToString(float channel);      // "RR"

// The number behind the first comma, or the whole text's; throws std::invalid_argument.
int GetEntityId(std::string_view unitId);
// The low 32 bits of a signed decimal number; throws std::invalid_argument.
std::int64_t ToUnsignedLong(std::string_view text);
// Sheets can't hold a comma in a cell: "|" stands for it.
std::string UnescapeCSVString(std::string_view text);

// Without limits at either end.
constexpr float Remap(float value, float from1, float to1, float from2, float to2)
{
    return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}

} // namespace kelmor::KUtility
