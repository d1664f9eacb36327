#pragma once

#include "config/SheetColumns.h"

// The rune sheets. A rune's attribute is worth `step` of its stat, for the rune's stars, times `qty`.
namespace kelmor
{

inline constexpr int RUNE_MAX_ATTACH = 3, RUNE_MAX_STAR = 5, RUNE_MAX_COLORRANK = 13;

// The sheet "RuneStatsDef"; its tabs are "StatsDefStar1" to "StatsDefStar5".
struct RuneStatsDef
{
    int star = 0;
    std::string id;      // of a hero's stat, with "_%" behind it for a percentage
    std::string keyName; // without
    bool isPercent = false;
    int baseValue = 0, growth = 0, ultimateGrowth = 0, bonusMin = 0, bonusMax = 0;
    float step = 0;
};

inline void DescribeRuneStat(Columns<RuneStatsDef>& column)
{
    column("ID", &RuneStatsDef::id).Needed();
    column.Category(&RuneStatsDef::keyName);
    column->star = column->keyName.empty() ? 0 : column->keyName.back() - '0';
    column.Key(column->star);
    column.Key(column->id);
    column->isPercent = column->id.find("_%") != std::string::npos;
    column->keyName = ReplaceAll(column->id, "_%", "");
    column("Base Value", &RuneStatsDef::baseValue);
    column("Growth", &RuneStatsDef::growth);
    column("Ultimate Level Growth", &RuneStatsDef::ultimateGrowth);
    column("Bonus Min", &RuneStatsDef::bonusMin);
    column("Bonus Max", &RuneStatsDef::bonusMax);
    column("Step", &RuneStatsDef::step);
}

// The sheet "RuneSetDef": so many of one kind bring something more.
struct RuneSetDef
{
    std::string set;
    int setSerialNo = 0;
    int bonusRequire = 7;
    std::string setBonus; // a stat, or an ability
    float bonus = 0;
    bool isAbility = false;
    std::string iconStr, name, shortDesc, longDesc;
};

inline void DescribeRuneSet(Columns<RuneSetDef>& column)
{
    column("Rune Set", &RuneSetDef::set).Needed();
    column("Serial Number", &RuneSetDef::setSerialNo).Key();
    column("Set Bonus Require", &RuneSetDef::bonusRequire);
    column("Set Bonus", &RuneSetDef::setBonus);
    column("Set Qty", &RuneSetDef::bonus);
    column("IsAbility", &RuneSetDef::isAbility);
    column("Icon Str", &RuneSetDef::iconStr);
    column("LocTagName", &RuneSetDef::name);
    column("LocTagShortDesc", &RuneSetDef::shortDesc);
    column("LocTagLongDesc", &RuneSetDef::longDesc);
}

// The sheet "HeroRunePower": how much a stat is worth to heroes of each specialisation.
struct RuneHeroPower
{
    static constexpr const char* kSpecializations[] = {"Physical Tank", "Magical Tank",      "Physical Dps",
                                                       "Magical Dps",   "Physical Balanced", "Magical Balanced"};
    std::string stateId;
    std::vector<float> heroPower; // by specialisation

    float Of(std::string_view specialization) const
    {
        for (std::size_t i = 0; i < heroPower.size(); ++i)
            if (specialization == kSpecializations[i]) return heroPower[i];
        return 1;
    }
};

inline void DescribeRuneHeroPower(Columns<RuneHeroPower>& column)
{
    column("State Id", &RuneHeroPower::stateId).Key();
    for (const char* specialization : RuneHeroPower::kSpecializations)
        column->heroPower.push_back(column.Get<float>(specialization, 1));
}

} // namespace kelmor
