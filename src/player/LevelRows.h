#pragma once

#include "config/SheetColumns.h"

namespace kelmor
{

// The sheet "LevelInfo".
struct LevelStaticInfo
{
    int level = 0;
    int exp = 0;                                   // needed to get from this level to the next
    int foodMax = 0, foodAmount = 0, foodRate = 0; // capacity, and `foodAmount` produced every `foodRate` seconds
    int goldReward = 0, manaReward = 0, foodReward = 0, gemReward = 0;
    int manaMax = 0;
};

inline void DescribeLevel(Columns<LevelStaticInfo>& column)
{
    column("Level", &LevelStaticInfo::level).Key();
    column("Xp To Next Level", &LevelStaticInfo::exp);
    column("FoodMax", &LevelStaticInfo::foodMax);
    column("FoodAmount", &LevelStaticInfo::foodAmount);
    column("FoodRate", &LevelStaticInfo::foodRate);
    column("RewardGold", &LevelStaticInfo::goldReward);
    column("RewardMana", &LevelStaticInfo::manaReward);
    column("RewardFood", &LevelStaticInfo::foodReward);
    column("RewardGem", &LevelStaticInfo::gemReward);
    column("ManaMax", &LevelStaticInfo::manaMax);
}

} // namespace kelmor
