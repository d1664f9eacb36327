#pragma once

#include "config/SheetColumns.h"
#include "engine/Find.h"
#include "proto/collection.pb.h"

#include <algorithm>

// Rows of the troop sheets: types of troops, and the cost of their upgrades. Texts are keys.
namespace kelmor
{

// The sheet "TroopUpgradeDef": a type of troops.
struct TroopOverrideData
{
    std::string Name; // equals the TroopInfo's `type`
    std::string LevelAbility, StarAbility;
    std::string SoldierMeleeAbility, SoldierRangedAbility;
    std::string TroopMeleeModel, TroopRangedModel;                          // on screens
    std::string CombatMeleeModel, CombatRangedModel;                        // in battle
    std::vector<std::string> GameAbility, GameAbilityDesc, GameAbilityName; // basic abilities that can be drawn, counted from 1
    std::string Race;
    proto::UnitType type{};
    int DefaultStarRating = 0;
    std::string MainPrefab, BustPrefab, TorsoPrefab, Portrait;
    std::string LocTagName, LocTagDesc, RarityIcon, LocTagRarityDesc;

    const std::string& GetCombatModel(bool isRanged, bool onScreen = false) const
    {
        if (onScreen) return isRanged ? TroopRangedModel : TroopMeleeModel;
        return isRanged ? CombatRangedModel : CombatMeleeModel;
    }
};

inline void DescribeTroop(Columns<TroopOverrideData>& column)
{
    column("Name", &TroopOverrideData::Name).Needed().Key();
    column("Level Buff Ability", &TroopOverrideData::LevelAbility);
    column("Star Buff Ability", &TroopOverrideData::StarAbility);
    column("Soldier Melee Ability", &TroopOverrideData::SoldierMeleeAbility);
    column("Soldier Ranged Ability", &TroopOverrideData::SoldierRangedAbility);
    column("Troop Melee Model", &TroopOverrideData::TroopMeleeModel);
    column("Troop Ranged Model", &TroopOverrideData::TroopRangedModel);
    column("Portrait", &TroopOverrideData::Portrait);
    column->DefaultStarRating = column.Get<int>("DefaultStarRating", 1);
    column("Main Prefab", &TroopOverrideData::MainPrefab);
    column("Bust Prefab", &TroopOverrideData::BustPrefab);
    column("Torso Prefab", &TroopOverrideData::TorsoPrefab);
    column("LocTagName", &TroopOverrideData::LocTagName);
    column("LocTagDesc", &TroopOverrideData::LocTagDesc);
    column("RarityIcon", &TroopOverrideData::RarityIcon);
    column("LocTagRarityDesc", &TroopOverrideData::LocTagRarityDesc);
    column("Combat Melee Model", &TroopOverrideData::CombatMeleeModel);
    column("Combat Ranged Model", &TroopOverrideData::CombatRangedModel);
    column("Race", &TroopOverrideData::Race);
    column.Numbered(1, 3, "GameAbility{}", &TroopOverrideData::GameAbility);
    column.Numbered(1, 3, "GameAbility{}Desc", &TroopOverrideData::GameAbilityDesc);
    column.Numbered(1, 3, "GameAbility{}Name", &TroopOverrideData::GameAbilityName);
    column("Troop Class", &TroopOverrideData::type, Match::Contains);
}

// The sheet "TroopStarInfo". Costs are stones of the troop.
struct TroopStarInfo
{
    int star = 0;
    int unlockCost = 0; // to summon a troop that starts with this star
    int cost = 0;       // to reach it
    float growthModifier = 0;
    int tokenConvert = 1; // stones received instead of a troop that the player already owns
};

inline void DescribeTroopStar(Columns<TroopStarInfo>& column)
{
    column("Rarity Rank", &TroopStarInfo::star).Key();
    column("Unlock Cost", &TroopStarInfo::unlockCost);
    column("Token Cost", &TroopStarInfo::cost);
    column("GrowthRateModifier", &TroopStarInfo::growthModifier);
    column("Token Convert Min", &TroopStarInfo::tokenConvert);
}

// The sheet "TroopSellValue": the number of stones for a sold troop.
struct TroopSellValue
{
    int star = 0;
    int count = 0;
};

inline void DescribeTroopSale(Columns<TroopSellValue>& column)
{
    column("Star", &TroopSellValue::star).Key();
    column("RewardCount", &TroopSellValue::count);
}

// The sheets "TroopExp" and "TowerExps": experience for the next level.
struct UnitExpRow
{
    int level = 0;
    int exp = 999999;
};

inline void DescribeUnitExp(Columns<UnitExpRow>& column)
{
    column("Level", &UnitExpRow::level).Needed().Key();
    column("Xp To Next Lv", &UnitExpRow::exp);
}

// The sheet "UnitStarExp": stars of towers, and the growth of abilities with the stars of any unit.
struct ResUnitStarExp
{
    int star = 1;
    int expToNext = 0;
    float growthRate = 0;
    int unlockStoneCount = 0;
};

inline void DescribeUnitStar(Columns<ResUnitStarExp>& column)
{
    column("Star", &ResUnitStarExp::star).Key();
    column("ExpToNext", &ResUnitStarExp::expToNext);
    column("GrowthRateModifier", &ResUnitStarExp::growthRate);
    column("UnlockStoneCount", &ResUnitStarExp::unlockStoneCount);
}

inline constexpr int TROOP_MAX_LEVEL = 99, TROOP_MAX_STAR = 5;
inline constexpr const char* kDefaultTroopIndex = "0"; // the usual soldiers, led by heroes without a troop

// The troop's soldiers become available. Those without a drawn ability get the first one of their kind.
inline void Join(proto::TroopInfo& troop)
{
    troop.unlock = true;
    if (troop.abilityId < 1) troop.abilityId = 1;
}

// ---- the bond between a troop and its hero

inline bool RaisesTacitCap(std::string_view item) { return item.find("Max") != std::string_view::npos; }

// Points until the bond, or its maximum with `isCap`, can't rise any more.
inline int RoomForTacit(const proto::TroopInfo& troop, bool isCap, int highest)
{
    return isCap ? highest - troop.tacitMaxValue : troop.tacitMaxValue - troop.tacitValue;
}

// The maximum is stored for each hero.
inline void AddTacit(proto::TroopInfo& troop, bool isCap, int points, int highest)
{
    points = std::min(points, RoomForTacit(troop, isCap, highest));
    if (!isCap) {
        troop.tacitValue += points;
        return;
    }
    troop.tacitMaxValue += points;
    auto* known = FindIn(troop.tacitInfos, std::string(troop.heroId), &proto::TroopTacitInfo::heroId);
    if (known)
        known->tacitMaxValue = troop.tacitMaxValue;
    else
        troop.tacitInfos.push_back({.heroId = std::string(troop.heroId), .tacitMaxValue = troop.tacitMaxValue});
}

} // namespace kelmor
