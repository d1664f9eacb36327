#pragma once

#include <algorithm>
#include <cmath>

namespace kelmor
{

// Between which levels a brew comes out. The ingredient's worth in gold lifts both.
struct SpellLevels
{
    int min = 0, max = 0;

    struct Rules
    {
        int minDivisor = 6, maxDivisor = 2; // "SpellMinLevelDivisor", "SpellMaxLevelDivisor"; 0 adds nothing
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
