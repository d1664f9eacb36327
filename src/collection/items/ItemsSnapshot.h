#pragma once

#include "collection/items/ItemKinds.h"

#include <vector>

// What lies in the local player's bag, as lists show it.
//     panel->Show(ItemsSnapshot::GetInventoryItems("XP"));
namespace kelmor
{

struct ItemsSnapshot
{
    // All of one tag, best first; without a tag whatever is shown in the bag.
    static std::vector<Thing> GetInventoryItems(std::string_view tag = {});
    static Thing GetInventoryItem(std::string_view id); // count 0: the player has none
};

} // namespace kelmor
