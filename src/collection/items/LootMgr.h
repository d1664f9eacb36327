#pragma once

#include "collection/items/LootRows.h"
#include "ui/Things.h"

#include <vector>

namespace kelmor
{

// What a loot table may drop, and how likely it is. The server rolls; this only tells.
//     rewards.Show(LootMgr::GetCombatRewardsFromLoots("C1"));
//     LootMgr::GetLootDropRatio("C1", "Elixir_Small")           10000 is certain
// A table in a table keeps its own odds. One that contains itself, directly or not, ends there.
class LootMgr
{
public:
    // In the sheet's order, tables in their place.
    static std::vector<const LootRow*> GetPossibleLootItems(std::string_view table);
    static std::vector<const LootRow*> GetPossibleLootItemsWithoutNest(std::string_view table); // the first of each name
    static std::vector<const LootRow*> RowsOf(std::string_view table);                          // as they stand there
    static int GetLootTotalWeight(std::string_view table);
    static int GetLootDropRatio(std::string_view table, std::string_view drop);

    // As lists show them, each with its chance.
    static std::vector<Thing> GetCombatRewardsFromLoots(std::string_view table, bool withoutCounts = false);
    // Of several tables, without counts: what more than one of them can bring stands there once.
    static void AddPossible(std::vector<Thing>& loots, std::string_view table);
};

} // namespace kelmor
