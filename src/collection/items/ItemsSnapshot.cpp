#include "collection/items/ItemsSnapshot.h"

#include "collection/units/Ordered.h"
#include "engine/Log.h"
#include "player/PlayerMgr.h"

namespace kelmor
{

std::vector<Thing> ItemsSnapshot::GetInventoryItems(std::string_view tag)
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    if (!player) return {};
    std::vector<Thing> things;
    for (const auto& [id, held] : player->Items()) {
        const ItemDef* item = ItemMgr::GetInfo(id);
        if (!item)
            LogError("player with invalid item id={}", id);
        else if (item->categoryUI != UIInventoryItemCategory::Hide && (tag.empty() || item->tag == tag))
            things.push_back(ItemThing(*item, held.number));
    }
    return Ordered(std::move(things), [](const Thing& thing) { return std::tuple(-thing.colorRank, Folded(thing.id)); });
}

Thing ItemsSnapshot::GetInventoryItem(std::string_view id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    const Player* player = PlayerMgr::GetLocalPlayer();
    return item ? ItemThing(*item, player ? player->ItemCount(id) : 0) : Thing{.id = std::string(id)};
}

} // namespace kelmor
