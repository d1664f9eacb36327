#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

#include <array>

// The rune sheets. A rune's attribute is worth `step` of its stat, for the rune's stars, times `qty`.
namespace kelmor
{

inline constexpr int RUNE_MAX_ATTACH = 3, RUNE_MAX_STAR = 5, RUNE_MAX_COLORRANK = 13;

// Whether a bag that holds so many of at most so many takes others in, while some leave it. An exchange always fits, also
// into one that was overfull before.
constexpr bool RunesFit(int held, int most, int come, int leave = 0) { return come <= leave || held + come - leave <= most; }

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

// The sheet "RuneStarCap": how high a rune of so many stars can rise.
struct RuneStarCap
{
    int star = 0, rankCap = 1;
};
inline void DescribeRuneStarCap(Columns<RuneStarCap>& column)
{
    column("Star", &RuneStarCap::star).Key();
    column("Rank Cap", &RuneStarCap::rankCap);
}

// The sheet "RuneBonusAttach": with which rank the first, second and third further attribute comes.
struct RuneBonusAttach
{
    int attach = 0, colorRank = RUNE_MAX_COLORRANK;
};
inline void DescribeRuneBonusAttach(Columns<RuneBonusAttach>& column)
{
    column("Bonus Attach", &RuneBonusAttach::attach).Key();
    column("Color Rank", &RuneBonusAttach::colorRank);
}

// Gold for a rank, by the rune's stars: "RuneUpgradeCost" says what it takes, "RuneSellStarBase" what it brings.
struct RuneRankPrice
{
    int colorRank = 0;
    std::string group;
    std::array<int, RUNE_MAX_STAR> gold{};

    int Of(int star) const { return star >= 1 && star <= RUNE_MAX_STAR ? gold[static_cast<std::size_t>(star) - 1] : 0; }
};
inline void DescribeRuneRankPrice(Columns<RuneRankPrice>& column, const char* what)
{
    column("Color Rank", &RuneRankPrice::colorRank).Key();
    column("ab group id", &RuneRankPrice::group).TestGroup();
    for (int star = 1; star <= RUNE_MAX_STAR; ++star)
        column->gold[static_cast<std::size_t>(star) - 1] = column.Get<int>((std::to_string(star) + what).c_str(), 0);
}
inline void DescribeRuneUpgradeCost(Columns<RuneRankPrice>& column) { DescribeRuneRankPrice(column, " Star Upgrade"); }
inline void DescribeRuneSellValue(Columns<RuneRankPrice>& column) { DescribeRuneRankPrice(column, " Star Sell Value"); }

// The sheet "RuneRemoveCost": gold for taking a rune off.
struct RuneRemoveCost
{
    int star = 0, cost = 0;
    std::string group;
};
inline void DescribeRuneRemoveCost(Columns<RuneRemoveCost>& column)
{
    column("Star", &RuneRemoveCost::star).Key();
    column("ab group id", &RuneRemoveCost::group).TestGroup();
    column("Cost", &RuneRemoveCost::cost);
}

// The sheet "RuneLoc": how a rank looks.
struct RuneLoc
{
    int colorRank = 0, frameRank = 0;
    std::string textColor = "FFFFFF";
};
inline void DescribeRuneLoc(Columns<RuneLoc>& column)
{
    column("Color Rank", &RuneLoc::colorRank).Key();
    column("Frame Rank", &RuneLoc::frameRank);
    column("Color", &RuneLoc::textColor);
}

// The sheet "RuneGen": what a reward that names it can be.
struct RuneGenTemplate
{
    std::string id;
    std::vector<std::string> sets, slots; // one of them each
    std::string locTag;
};
inline void DescribeRuneGen(Columns<RuneGenTemplate>& column)
{
    column("Template Id", &RuneGenTemplate::id).Key();
    column("Set", &RuneGenTemplate::sets, ';');
    column("Slot", &RuneGenTemplate::slots, ';');
    column("LocTag", &RuneGenTemplate::locTag);
}

// The sheet "RuneStatRoll", tab "StatRoll": what a stat can become when it is rolled anew.
struct ResRuneStatRoll
{
    std::string rollId;      // a hero's stat
    std::string canRollStat; // a rune's, with "_%" for a percentage
    int statMax = 6;         // steps that gems may add
};
inline void DescribeRuneStatRoll(Columns<ResRuneStatRoll>& column)
{
    column("Id", &ResRuneStatRoll::rollId).Needed().Key();
    column("RollStats", &ResRuneStatRoll::canRollStat);
    column("StepMax", &ResRuneStatRoll::statMax);
}

} // namespace kelmor
