#pragma once

#include "battle/EncounterRows.h"

#include <algorithm>
#include <cmath>

// Calculates the strength of enemies from the server's settings. Used by the screen that shows their power, and by the server.
namespace kelmor
{

struct EnemyStrength
{
    float bossScale = 1;         // for a boss's first ability; has less effect at higher levels
    int scaleEnds = 0;           // level from which on bossScale has no effect
    float levelFactor = 1;       // ratio between the level of abilities and the enemy's level
    bool fixedAbilities = false; // units whose id ends with "LAL" keep the encounter's levels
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
    if (!strength.fixedAbilities || !unit.UnitId.ends_with("LAL")) {
        unit.AbilityLevel1 = static_cast<int>((1 + more) * static_cast<float>(usual));
        unit.AbilityLevel2 = unit.AbilityLevel3 = unit.AbilityLevel4 = usual;
    }
    if (open < 2) unit.AbilityLevel2 = -1;
    if (open < 3) unit.AbilityLevel3 = -1;
    if (open < 4) unit.AbilityLevel4 = -1;
}

} // namespace kelmor
