#pragma once

#include "collection/units/Ladder.h"
#include "collection/units/ProgressRows.h"

#include <vector>

// Lookups in the sheets about the progress of towers, troops and spells. If there is no such row, they return null or the value
// in the comment.
namespace kelmor
{

const Ladder& TowerLevels();
const Ladder& UnitStars();                 // of towers
int GetUnlockStoneCount(int star);         // stones to summon a tower that starts with this star; 0
const ResTowerFee* GetTowerFee(int level); // not used yet
const ResTowerGen* GetTowerGen(std::string_view id);
const ResTroopGen* GetTroopGen(std::string_view id);
int GetTowerColorRank(int star);       // 1; not used yet
int TowerRankExpToNext(int colorRank); // 0
const ResUnitColorInfo* GetUnitColor(int colorRank);
int GetUnitExpToNext(int level); // 0; not used yet
const ResUnitPowerUps* GetUnitPowerUps(proto::SpellUnitType type);
const ResUnitLock* GetUnitLock(proto::SpellUnitType type);
std::vector<const ResAbilityRoll*> GetAbilityRolls(std::string_view ability); // in the sheet's order

} // namespace kelmor
