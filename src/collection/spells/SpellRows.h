#pragma once

#include "config/SheetColumns.h"

#include <cmath>

// The spell sheets: what each spell book casts, what brewing it costs, and how strong it can become.
namespace kelmor
{

// The sheet "SpellInfo".
struct ResSpellInfo
{
    std::string id; // of the spell book, which is an item
    std::string name, desc, icon, spellFrame;
    int rank = -1;        // below 0: that of the item; see GetSpellRank
    int brewTime = 0;     // seconds
    std::string currency; // a resource, "Gem", or an item
    int brewPrice = 0;    // at level 0
    int BrewPriceGrowPerLevel = 0;
    int completePrice = 0; // gems to finish a whole brewing at once
    std::string spellAbility;
    float cd = 0;                                 // seconds
    float fov = 30;                               // of the camera while it is cast
    std::string spellFx = "RGX_ENV_SpellPending"; // over the city's brewery

    int GetBrewPrice(int level) const { return level < 0 ? brewPrice : brewPrice + level * BrewPriceGrowPerLevel; }
    // Of a brewing that still takes so many seconds: its share, rounded up.
    int GetCompletePrice(int secondsLeft) const
    {
        if (brewTime <= 0 || secondsLeft <= 0) return 0;
        const float share = static_cast<float>(secondsLeft) / static_cast<float>(brewTime);
        return static_cast<int>(std::ceil(share * static_cast<float>(completePrice)));
    }
};

inline void DescribeSpell(Columns<ResSpellInfo>& column)
{
    column("SpellBookId", &ResSpellInfo::id).Key().Needed();
    column("SpellName", &ResSpellInfo::name);
    column("SpellDesc", &ResSpellInfo::desc);
    column("SpellIcon", &ResSpellInfo::icon);
    column("SpellFrame", &ResSpellInfo::spellFrame);
    column("Rank", &ResSpellInfo::rank);
    column("BrewTime", &ResSpellInfo::brewTime);
    column("BrewCurrency", &ResSpellInfo::currency);
    column("BrewPrice", &ResSpellInfo::brewPrice);
    column("BrewPriceGrowPerLevel", &ResSpellInfo::BrewPriceGrowPerLevel);
    column("CompletePrice", &ResSpellInfo::completePrice);
    column("SpellAbility", &ResSpellInfo::spellAbility);
    column("CD", &ResSpellInfo::cd);
    column("CameraFOV", &ResSpellInfo::fov);
    column("SpellFX", &ResSpellInfo::spellFx);
}

// The sheet "SpellGrowthInfo".
struct ResSpellGrowthInfo
{
    std::string spellBookId;
    int maxLevel = 0;
};

inline void DescribeSpellGrowth(Columns<ResSpellGrowthInfo>& column)
{
    column("SpellBookId", &ResSpellGrowthInfo::spellBookId).Key().Needed();
    column("MaxLevel", &ResSpellGrowthInfo::maxLevel);
}

} // namespace kelmor
