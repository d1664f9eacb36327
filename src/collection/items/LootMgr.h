#pragma once

#include "collection/items/LootRows.h"
#include "ui/Things.h"

#include <vector>

namespace kelmor
{

// The things that a loot table can drop, with their chances. For display only; the server draws the loot.
//     rewards.Show(LootMgr::GetCombatRewardsFromLoots("C1"));
//     LootMgr::GetLootDropRatio("C1", "Elixir_Small")           10000 means certain
// Tables that contain themselves are handled.
class LootMgr
{
public:
    // In the sheet's order; nested tables are replaced by their rows.
    static std::vector<const LootRow*> GetPossibleLootItems(std::string_view table);
    static std::vector<const LootRow*> GetPossibleLootItemsWithoutNest(std::string_view table); // without repeated names
    static std::vector<const LootRow*> RowsOf(std::string_view table);                          // the table's own rows
    static int GetLootTotalWeight(std::string_view table);
    static int GetLootDropRatio(std::string_view table, std::string_view drop);

    // Things for lists, with their chances.
    static std::vector<Thing> GetCombatRewardsFromLoots(std::string_view table, bool withoutCounts = false);
    // Adds another table's things without counts. Things that are already in the list aren't repeated.
    static void AddPossible(std::vector<Thing>& loots, std::string_view table);
};

} // namespace kelmor
