#pragma once

#include "config/SheetColumns.h"
#include "proto/event.pb.h"

#include <algorithm>
#include <string>
#include <vector>

// The sheets "CrusaderTier" and "CrusaderInfo", which client and server share.
namespace kelmor
{

struct CrusaderTierDef
{
    int tier = 0;
    int cost = 9999; // gems, unless the run is free
};
inline void DescribeCrusaderTier(Columns<CrusaderTierDef>& column)
{
    column("Tier", &CrusaderTierDef::tier).Key();
    column("Cost", &CrusaderTierDef::cost);
}

struct CrusaderRoundDef
{
    int tier = 0, round = 0;
    std::string abGroupId;
    std::string lootTable, lootFirstTime; // the chest's contents; the second table applies once for each tier
    bool isLootHero = false;
};
inline void DescribeCrusaderRound(Columns<CrusaderRoundDef>& column)
{
    column("Tier", &CrusaderRoundDef::tier).Key();
    column("Round", &CrusaderRoundDef::round).Key();
    column("ab group id", &CrusaderRoundDef::abGroupId).TestGroup();
    column("Loot Table", &CrusaderRoundDef::lootTable);
    column("Loot First Time Table", &CrusaderRoundDef::lootFirstTime);
    column("Loot Hero", &CrusaderRoundDef::isLootHero);
}

// The last round of a tier; 0 if there is no such tier.
int LastRound(const auto& rounds, int tier)
{
    int last = 0;
    for (const CrusaderRoundDef& row : rounds)
        if (row.tier == tier) last = std::max(last, row.round);
    return last;
}

// The highest tier that the player has reached the end of. A complete run counts before its last chest has been opened.
int ClearedTier(const proto::Crusader& run, const auto& rounds)
{
    const bool isComplete = run.chestToOpen.Has() && run.level > LastRound(rounds, run.tier);
    return std::max<int>(run.clearTier, isComplete ? run.tier : 0);
}

} // namespace kelmor
