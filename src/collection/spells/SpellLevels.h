#pragma once

#include <algorithm>
#include <cmath>

namespace kelmor
{

// The lowest and highest level that a brew can have. The ingredient's value in gold raises both.
struct SpellLevels
{
    int min = 0, max = 0;

    struct Rules
    {
        int minDivisor = 6, maxDivisor = 2; // settings "SpellMinLevelDivisor" and "SpellMaxLevelDivisor"; 0: no effect
    };
    static SpellLevels Of(int playerLevel, int worth, int highest, const Rules& rules)
    {
        const int price = static_cast<int>(std::sqrt(static_cast<float>(std::max(worth, 0))));
        const auto lifted = [&](int divisor) { return std::min(playerLevel + (divisor == 0 ? 0 : price / divisor), highest); };
        return {lifted(rules.minDivisor), lifted(rules.maxDivisor)};
    }
    bool operator==(const SpellLevels&) const = default;
};

} // namespace kelmor
