#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "ShootingTowerDef": a kind of tower. Texts are keys.
struct ShootingTowerDef
{
    std::string type;
    std::string heroDef; // who stands for it in "HeroDef"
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

} // namespace kelmor
