#pragma once

#include "battle/EncounterRows.h"

#include <algorithm>
#include <cmath>

// Calculates the strength of enemies from the server's settings. Used by the screen that shows their power, and by the server.
namespace kelmor
{

struct EnemyStrength
{
    float bossScale = 1;   // for a boss's first ability; has less effect at higher levels
    int scaleEnds = 0;     // level from which on bossScale has no effect
    float levelFactor = 1; // ratio between the level of abilities and the enemy's level
};

// `open`: the highest slot that is unlocked at the enemy's rank.
inline void Strengthen(EncounterInfo& unit, const proto::DailyChallengeHeroDifference& as, int open,
                       const EnemyStrength& strength = {})
{
    unit.UnitLevel = as.level;
    unit.ColorRank = as.color;
    unit.Stars = as.star;
    const int usual = static_cast<int>(std::lround(strength.levelFactor * static_cast<float>(as.level)));
    float more = 0;
    if (unit.IsBoss && as.level < strength.scaleEnds)
        more = std::max(strength.bossScale - 1, 0.0f) * static_cast<float>(strength.scaleEnds - as.level) /
               static_cast<float>(strength.scaleEnds);
    unit.AbilityLevel1 = static_cast<int>((1 + more) * static_cast<float>(usual));
    unit.AbilityLevel2 = open >= 2 ? usual : -1;
    unit.AbilityLevel3 = open >= 3 ? usual : -1;
    unit.AbilityLevel4 = open >= 4 ? usual : -1;
}

} // namespace kelmor
