#pragma once

#include "config/SheetColumns.h"
#include "proto/shared.pb.h"

#include <array>

// Rows of the rune sheets. The value of an attribute is its `qty` times the stat's `step` for the rune's stars.
namespace kelmor
{

inline constexpr int RUNE_MAX_ATTACH = 3, RUNE_MAX_STAR = 5, RUNE_MAX_COLORRANK = 13;

// Whether `come` runes fit into a bag with `held` of at most `most` runes, while `leave` runes are taken out. An exchange
// always fits, even if the bag is too full already.
constexpr bool RunesFit(int held, int most, int come, int leave = 0) { return come <= leave || held + come - leave <= most; }

// The sheet "RuneStatsDef"; its tabs are "StatsDefStar1" to "StatsDefStar5".
struct RuneStatsDef
{
    int star = 0;
    std::string id;      // a hero's stat, followed by "_%" for a percentage
    std::string keyName; // without "_%"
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

// The sheet "RuneSetDef": the bonus for wearing several runes of a set.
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

// The sheet "HeroRunePower": the value of a stat for heroes of each specialisation.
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

// The sheet "RuneStarCap": the highest rank of runes with this number of stars.
struct RuneStarCap
{
    int star = 0, rankCap = 1;
};
inline void DescribeRuneStarCap(Columns<RuneStarCap>& column)
{
    column("Star", &RuneStarCap::star).Key();
    column("Rank Cap", &RuneStarCap::rankCap);
}

// The sheet "RuneBonusAttach": the ranks at which the first, second and third additional attributes are added.
struct RuneBonusAttach
{
    int attach = 0, colorRank = RUNE_MAX_COLORRANK;
};
inline void DescribeRuneBonusAttach(Columns<RuneBonusAttach>& column)
{
    column("Bonus Attach", &RuneBonusAttach::attach).Key();
    column("Color Rank", &RuneBonusAttach::colorRank);
}

// Gold by rank and stars: the upgrade's cost in the sheet "RuneUpgradeCost", the selling price in "RuneSellStarBase".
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

// The sheet "RuneLoc": the look of a rank.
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

// The sheet "RuneGen": the possible runes of a reward.
struct RuneGenTemplate
{
    std::string id;
    std::vector<std::string> sets, slots; // one of each is drawn
    std::string locTag;
};
inline void DescribeRuneGen(Columns<RuneGenTemplate>& column)
{
    column("Template Id", &RuneGenTemplate::id).Key();
    column("Set", &RuneGenTemplate::sets, ';');
    column("Slot", &RuneGenTemplate::slots, ';');
    column("LocTag", &RuneGenTemplate::locTag);
}

// The sheet "RuneStatRoll", tab "StatRoll": the possible results when a stat is rolled again.
struct ResRuneStatRoll
{
    std::string rollId;      // a hero's stat
    std::string canRollStat; // a rune's stat, with "_%" for a percentage
    int statMax = 6;         // steps that gems may add
};
inline void DescribeRuneStatRoll(Columns<ResRuneStatRoll>& column)
{
    column("Id", &ResRuneStatRoll::rollId).Needed().Key();
    column("RollStats", &ResRuneStatRoll::canRollStat);
    column("StepMax", &ResRuneStatRoll::statMax);
}

} // namespace kelmor
