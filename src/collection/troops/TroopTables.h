#pragma once

#include "collection/troops/TroopRows.h"
#include "collection/units/Ladder.h"

#include <vector>

// Lookups in the troop sheets, and how strong a troop is.
namespace kelmor
{

const TroopOverrideData& GetTroopOverrideData(std::string_view type); // an empty row for an unknown one
const std::vector<TroopOverrideData>& AllTroopDef();
// In the troop's own stones; 0 for a star that doesn't exist.
int GetStarNeed(int star);       // to reach it
int GetStarUnlockNeed(int star); // to summon one that begins with it
int GetSellValue(int star);      // that it leaves behind
const Ladder& TroopLevels();
const ResUnitStarExp* GetUnitStar(int star);
float GetUnitGrowthRate(int star); // of any unit's abilities; 1 without a row
int TroopPowerCalc(int level, int star, int ability = 3, int tacit = 50);

} // namespace kelmor
