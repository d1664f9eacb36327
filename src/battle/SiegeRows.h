#pragma once

#include "config/SheetThings.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "proto/pvp.pb.h"

#include <algorithm>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// The citadel and the fortresses that raiders come for, as the game, its battles and the practice server read them.
namespace kelmor
{

struct SiegeBuildingInfo
{
    proto::SiegeBuildingType type{};
    int level = 0;
    int attackHeroes = 0;       // highest number of attackers at a time
    int heroes = 0, towers = 0; // highest number of guards
    int goldCost = 0, gemCost = 0, obsidianCost = 0;
    int obsidianRate = 0;                            // seconds for each piece, with all guards; 0: it digs none
    int obsidianCapacity = 0;                        // of the citadel: of all that the player can hold
    std::string viewDesc, towerDesc, towerFightDesc; // how it helps the citadel: seen from outside, by its owner, in the fight
    std::string defaultAbility;
};
inline void DescribeSiegeBuilding(Columns<SiegeBuildingInfo>& column)
{
    column("Type", &SiegeBuildingInfo::type, Match::Contains).Key();
    column("Level", &SiegeBuildingInfo::level).Key();
    column("Attack Heroes", &SiegeBuildingInfo::attackHeroes);
    column("Heroes", &SiegeBuildingInfo::heroes);
    column("Towers", &SiegeBuildingInfo::towers);
    column("Gold Cost", &SiegeBuildingInfo::goldCost);
    column("Gem Cost", &SiegeBuildingInfo::gemCost);
    column("Obsidian Cost", &SiegeBuildingInfo::obsidianCost);
    column("Obsidian Rate", &SiegeBuildingInfo::obsidianRate);
    column("Obsidian Capacity", &SiegeBuildingInfo::obsidianCapacity);
    column("View Buff Desc", &SiegeBuildingInfo::viewDesc);
    column("Tower Buff Desc", &SiegeBuildingInfo::towerDesc);
    column("Tower Buff Fight Desc", &SiegeBuildingInfo::towerFightDesc);
    column("Default Ability", &SiegeBuildingInfo::defaultAbility);
}

struct SiegeTiersInfo
{
    int rankMax = 0, rankMin = 0, ratingMin = 0; // from the best to the last rank; 0: no lower limit
    std::vector<SheetThing> itemRewards;
};
// The best tier for this rank and rating; null if there is none.
template <class Tiers>
const SiegeTiersInfo* FindSiegeTier(const Tiers& tiers, int rank, int rating)
{
    for (const SiegeTiersInfo& tier : tiers)
        if ((tier.rankMin < 1 || rank <= tier.rankMin) && rating >= tier.ratingMin) return &tier;
    return nullptr;
}
inline void DescribeSiegeTier(Columns<SiegeTiersInfo>& column)
{
    column("Rank Max", &SiegeTiersInfo::rankMax);
    column("Rank Min", &SiegeTiersInfo::rankMin);
    column("Rating Min", &SiegeTiersInfo::ratingMin);
    column.Numbered(1, 3, &SiegeTiersInfo::itemRewards, &DescribeReward);
}

inline int GuardsOf(const proto::SiegeBuilding& building)
{
    const proto::DefenderInfo& guards = *building.defender;
    return static_cast<int>(guards.heros.size()) + (guards.tower.Has() && !guards.tower->type.empty() ? 1 : 0);
}

// Seconds for each piece of obsidian with the current guards; 0: no production.
inline int GetResourceRate(const proto::SiegeBuilding& building, const SiegeBuildingInfo& row)
{
    const int guards = GuardsOf(building), room = row.heroes + row.towers;
    if (row.obsidianRate < 1 || guards < 1) return 0;
    return guards >= room ? row.obsidianRate : std::max(row.obsidianRate * room / guards, row.obsidianRate + 1);
}

// The amount stored there. `now`: ms since 1970.
inline int GetResourceAmount(const proto::SiegeBuilding& building, const SiegeBuildingInfo& row, std::int64_t now)
{
    const int rate = GetResourceRate(building, row);
    if (rate < 1 || building.produceTime < 1) return 0;
    const std::int64_t dug = (now - building.produceTime) / 1000 / rate; // below 0 while the clocks differ
    return static_cast<int>(std::clamp<std::int64_t>(dug, 0, row.obsidianCapacity));
}

// The citadel is open when a fortress that was guarded has fallen, or none is.
inline bool IsCitadelOpen(const proto::SiegeAttack& raid)
{
    bool isGuarded = false;
    for (const proto::SiegeBuilding& building : raid.opponentBuildings) {
        if (building.type == proto::SIEGE_BUILDING_CITADEL || building.defender->heros.empty()) continue;
        if (std::ranges::find(raid.capturedBuildings, building.type) != raid.capturedBuildings.end()) return true;
        isGuarded = true;
    }
    return !isGuarded;
}

// Each rating in the list, such as "700;900;1000", has a loot table. Returns the highest that `rating` reaches, else the
// lowest; 0 if the list is empty.
inline int LootRatingFor(std::string_view ratings, int rating)
{
    std::set<int> sorted;
    for (const std::string& least : Split(ratings, ';')) sorted.insert(Parse<int>(least).value_or(0));
    int best = 0;
    for (const int least : sorted)
        if (least > 0 && (best == 0 || least <= rating)) best = least;
    return best;
}

} // namespace kelmor
