#pragma once

#include <cstdint>
#include <span>

namespace kelmor
{

// The part of a hero's power that needs no sheet: from level, stars, rank and the levels of abilities, starting with slot 1.
// `more`: the power of awakenings, offices and eggs.
inline float PlainHeroPower(int level, int star, int colorRank, std::span<const std::int32_t> abilities, float more = 0)
{
    float abilityPower = 0;
    for (const int ability : abilities)
        if (ability >= 1) abilityPower += static_cast<float>(ability + 8) * 0.25f;
    const auto rank = static_cast<float>(colorRank);
    const float levels = rank * rank * 0.5f + 5 + static_cast<float>(level) + abilityPower;
    return (2 + static_cast<float>(star - 1) * 0.5f) * (levels * 20 + more);
}

} // namespace kelmor
