#pragma once

#include "config/SheetColumns.h"
#include "engine/Color.h"
#include "proto/collection.pb.h"

// Rows of the sheets about the progress of towers, troops and spells. Texts are keys.
namespace kelmor
{

// The sheet "TowerCost".
struct ResTowerFee
{
    int lv = 0;
    int deploy = 0, repair = 0;
};

inline void DescribeTowerFee(Columns<ResTowerFee>& column)
{
    column("Level", &ResTowerFee::lv).Key();
    column("Deploy Cost", &ResTowerFee::deploy);
    column("Maintain Cost", &ResTowerFee::repair);
}

// The sheets "TowerGens" and "TroopGen": a reward that is one of several towers or troops.
struct ResTroopGen
{
    std::string id, icon, locTag;
    int star = 1;
};
struct ResTowerGen
{
    std::string id, icon, locTag;
    int star = 1;
    std::vector<std::string> towers;
};

template <class Row>
void DescribeGenerator(Columns<Row>& column)
{
    column("Id", &Row::id).Needed().Key();
    column("StoreIcon", &Row::icon);
    column("LocTag", &Row::locTag);
    column("Star Rating", &Row::star);
    if constexpr (requires { &Row::towers; }) column("Type", &Row::towers, ';');
}

// The sheet "TowerRank": the colour rank for a star.
struct ResTowerRank
{
    int star = 0;
    int colorRank = 1;
};

inline void DescribeTowerRank(Columns<ResTowerRank>& column)
{
    column("Star Rating", &ResTowerRank::star).Key();
    column("Hidden Color Rank", &ResTowerRank::colorRank);
}

// The sheet "TowerRankExp", also used for troops.
struct ResTowerRankExp
{
    int colorRank = 1;
    int expToNext = 0;
};

inline void DescribeTowerRankExp(Columns<ResTowerRankExp>& column)
{
    column("Color Rank", &ResTowerRankExp::colorRank).Key();
    column("ExpToNext", &ResTowerRankExp::expToNext);
}

// The sheet "UnitColorInfo": the look of a tower's or spell's colour rank.
struct ResUnitColorInfo
{
    int Id = 0;
    std::string Icon, Desc, Frame;
    Color FrameColor = kWhite;
};

inline void DescribeUnitColor(Columns<ResUnitColorInfo>& column)
{
    column("Identifier", &ResUnitColorInfo::Id).Key();
    column("Icon", &ResUnitColorInfo::Icon);
    column("LocTagDesc", &ResUnitColorInfo::Desc);
    column("Frame", &ResUnitColorInfo::Frame);
    column("FrameColor", &ResUnitColorInfo::FrameColor);
}

// The sheet "UnitLevelExp".
struct ResUnitLevelExp
{
    int level = 1;
    int expToNext = 0;
};

inline void DescribeUnitLevel(Columns<ResUnitLevelExp>& column)
{
    column("Level", &ResUnitLevelExp::level).Key();
    column("ExpToNext", &ResUnitLevelExp::expToNext);
}

// The sheet "UnitPowerUps": the items that upgrade units of a kind.
struct ResUnitPowerUps
{
    proto::SpellUnitType type{};
    std::vector<std::string> starRatingPowerUps, levelPowerUps;
};

inline void DescribePowerUps(Columns<ResUnitPowerUps>& column)
{
    column("Type", &ResUnitPowerUps::type).Needed().Key();
    column("StarRatingPowerUps", &ResUnitPowerUps::starRatingPowerUps, ';');
    column("LevelPowerUps", &ResUnitPowerUps::levelPowerUps, ';');
}

// The sheet "UnitLock": modes in which units of a kind can't be used, and the requirements to unlock them.
struct ResUnitLock
{
    proto::SpellUnitType type{};
    std::vector<proto::BattleMode> battles, defense; // locked in attack, and in defence
    std::string battleTip, levelTip, nodeTip, noItemTip;
    std::string node; // a campaign node that must be finished
    int levelReq = 0; // the player's level
    bool soilderColor = false, inForging = false, showCombatText = false;
};

inline void DescribeUnitLock(Columns<ResUnitLock>& column)
{
    // Unknown names are ignored.
    const auto modes = [&](std::string_view heading) {
        std::vector<proto::BattleMode> known;
        for (const std::string& name : Split(column.Get<std::string>(heading), ';'))
            if (const auto mode = Parse<proto::BattleMode>(name)) known.push_back(*mode);
        return known;
    };
    column("UnitType", &ResUnitLock::type).Needed().Key();
    column->battles = modes("BattleMode");
    column->defense = modes("DefenseMode");
    column("BattleModeTip", &ResUnitLock::battleTip);
    column("RequireLvTip", &ResUnitLock::levelTip);
    column("RequireNodeTip", &ResUnitLock::nodeTip);
    column("RequireNode", &ResUnitLock::node);
    column("RequireLv", &ResUnitLock::levelReq);
    column("NoItemTip", &ResUnitLock::noItemTip);
    column.Flag("SoilderColor", &ResUnitLock::soilderColor);
    column.Flag("InForging", &ResUnitLock::inForging);
    column.Flag("ShowCombatText", &ResUnitLock::showCombatText);
}

// The sheet "AbilityRoll": abilities that can replace a troop's basic ability.
struct ResAbilityRoll
{
    std::string abilityOriginal, abilityRoll;
    int rollWeight = 0;
};

inline void DescribeAbilityRoll(Columns<ResAbilityRoll>& column)
{
    column("AbilityOriginal", &ResAbilityRoll::abilityOriginal).Needed().Key();
    column("AbilityRoll", &ResAbilityRoll::abilityRoll);
    column("RollWeight", &ResAbilityRoll::rollWeight);
}

} // namespace kelmor
