#pragma once

#include "collection/heroes/HeroRows.h"
#include "collection/items/ItemRows.h"
#include "collection/units/Ladder.h"
#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "ShootingTowerDef": a kind of tower. Texts are keys.
struct ShootingTowerDef
{
    std::string type;
    std::string heroDef; // its hero in "HeroDef"
    std::string descTag, mainStatsDescTag, mainStatsNextDescTag, AbilityTag, AbilityNextLvTag;
    int colorRank = 0;
    float modelScale = 1;
};

inline void DescribeTower(Columns<ShootingTowerDef>& column)
{
    column("Type", &ShootingTowerDef::type).Key();
    column("Tower Def", &ShootingTowerDef::heroDef);
    column("DescTag", &ShootingTowerDef::descTag);
    column("MainStatsTag", &ShootingTowerDef::mainStatsDescTag);
    column("MainStatsNextLvTag", &ShootingTowerDef::mainStatsNextDescTag);
    column("AbilityTag", &ShootingTowerDef::AbilityTag);
    column("AbilityNextLvTag", &ShootingTowerDef::AbilityNextLvTag);
    column("ColorRank", &ShootingTowerDef::colorRank);
    column("ModelScale", &ShootingTowerDef::modelScale);
}

// ---- upgrades of towers, shared with the practice server. False if the tower can't take more.

inline bool GainExp(proto::TowerBlueprint& tower, int exp, int playerLevel, const Ladder& levels)
{
    const Height before{tower.level, tower.exp}, now = levels.Climb(before, exp, playerLevel, Ladder::OneShort);
    tower.level = now.step;
    tower.exp = now.exp;
    return now != before;
}

// The value of an item for a tower's stars: a stone counts 1, other items can count more.
inline int StarExpOf(const ItemDef& item) { return item.IsStone() ? 1 : std::max(item.exp, 1); }

// The experience that the tower already has may be enough for the next star.
inline bool GainStarExp(proto::TowerBlueprint& tower, int exp, const Ladder& stars)
{
    const Height before{tower.star, tower.starExp};
    const Height now = stars.Climb({tower.star, 0}, tower.starExp + exp, HERO_MAX_STAR, Ladder::Nothing);
    tower.star = now.step;
    tower.starExp = now.exp;
    return now != before;
}

} // namespace kelmor
