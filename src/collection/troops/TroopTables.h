#pragma once

#include "collection/troops/TroopRows.h"
#include "collection/units/Ladder.h"

#include <vector>

// Lookups in the troop sheets, and the power of a troop.
namespace kelmor
{

const TroopOverrideData& GetTroopOverrideData(std::string_view type); // an empty row if the type is unknown
const std::vector<TroopOverrideData>& AllTroopDef();
// Numbers of the troop's stones; 0 if there is no such star.
int GetStarNeed(int star);            // to reach it
int GetStarUnlockNeed(int star);      // to summon a troop that starts with this star
int GetSellValue(int star);           // received for a sold troop
int GetTroopStarToWildcard(int star); // received instead of a troop that the player already owns
const Ladder& TroopLevels();
const ResUnitStarExp* GetUnitStar(int star);
float GetUnitGrowthRate(int star); // for the abilities of any unit; 1 if there is no row
int TroopPowerCalc(int level, int star, int ability = 3, int tacit = 50);

} // namespace kelmor
