#pragma once

#include "config/SheetColumns.h"
#include "engine/Numbers.h"
#include "proto/shared.pb.h"

#include <cmath>

// Rows of the spell sheets: each spell book's spell, the cost of brewing it and its highest level.
namespace kelmor
{

// The sheet "SpellInfo".
struct ResSpellInfo
{
    std::string id; // id of the spell book, which is an item
    std::string name, desc, icon, spellFrame;
    int rank = -1;        // negative: the item's rank; see GetSpellRank
    int brewTime = 0;     // seconds
    std::string currency; // see BrewCost
    int brewPrice = 0;    // at level 0
    int BrewPriceGrowPerLevel = 0;
    int completePrice = 0; // gems to skip the whole brewing time
    std::string spellAbility;
    float cd = 0;                                 // seconds
    float fov = 30;                               // the camera's field of view while it is cast
    std::string spellFx = "RGX_ENV_SpellPending"; // effect over the city's brewery

    int GetBrewPrice(int level) const { return level < 0 ? brewPrice : brewPrice + level * BrewPriceGrowPerLevel; }
    // Gems to skip the remaining seconds: the same share of the price, rounded up.
    int GetCompletePrice(int secondsLeft) const
    {
        if (brewTime <= 0 || secondsLeft <= 0) return 0;
        const float share = static_cast<float>(secondsLeft) / static_cast<float>(brewTime);
        return static_cast<int>(std::ceil(share * static_cast<float>(completePrice)));
    }
};

// The price of a brew at the player's level. The sheet names an item or a resource, such as "GoldCurrency" or
// "GameGoldCurrency". Empty or unknown: gold.
inline proto::GameThingInfo BrewCost(const ResSpellInfo& spell, int level, bool isItem)
{
    const int amount = spell.GetBrewPrice(level);
    if (isItem) return {.thing = proto::GameItem, .count = amount, .key = spell.currency};
    std::string_view name = spell.currency;
    for (const std::string_view front : {"Game", "Res"})
        if (name.starts_with(front)) name.remove_prefix(front.size());
    const auto resource = Parse<proto::GameThing>("Game" + std::string(name));
    return {.thing = resource.value_or(proto::GameGoldCurrency), .count = amount};
}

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
