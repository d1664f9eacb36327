#pragma once

#include "collection/items/ItemKinds.h"
#include "engine/Singleton.h"
#include "player/Player.h"
#include "player/Price.h"

#include <map>
#include <optional>
#include <vector>

namespace kelmor
{

// An item in a list: what else is known of it is worked out for those that are seen.
struct UIInventoryItemInfo
{
    const ItemDef* item = nullptr;
    int quantity = 0;
    int rune = 0; // instead, behind all items
    std::string Key() const { return item ? item->id : std::to_string(rune); }
};

// Everything that panels and dialogs show of one.
struct UIInventoryItemDetail
{
    Thing thing; // its count: how many the player has
    std::string tag;
    Text longDescription;
    Price price;                    // of one; an amount of 0: it can't be sold
    bool isCraftable = false;       // there is a recipe
    bool canDirectCrafable = false; // with what lies in the bag, without making anything before
    std::string shardItemId;        // what it is made of,
    int shardReqCount = 0;          // and how many of these

    const std::string& Id() const { return thing.id; }
    int Quantity() const { return thing.count; }
};

// What lies in the local player's bag, and what can be done with it.
//     panel->Show(ItemsSnapshot::GetInventoryItems("XP"));
//     if (ItemsSnapshot::SellInventoryItem("Potion", 3)) ...
class ItemsSnapshot : public Singleton<ItemsSnapshot>
{
    PLAIN_COMPONENT(ItemsSnapshot)
public:
    // ---- lists: stones first, then the plainest
    // All of one tag; without a tag whatever is shown in the bag. The id of a wildcard stands for it alone. Of the stones that
    // only one people takes, those that this hero takes.
    static std::vector<Thing> GetInventoryItems(std::string_view tag = {}, std::string_view hero = {});
    static std::vector<Thing> GetInventoryItemList(const std::vector<std::string>& ids); // those that the player has
    static Thing GetInventoryItem(std::string_view id);                                  // count 0: the player has none
    // Kept in order, whatever changes. Hide: of all categories.
    const std::vector<UIInventoryItemInfo>& Listed(UIInventoryItemCategory category = UIInventoryItemCategory::Hide);
    inline static Event<std::string_view> onInventoryItemChanged;
    void Renew() { m_lists.clear(); } // the player has been loaded anew

    // ---- one of them
    static std::optional<UIInventoryItemDetail> GetInventoryItemDetail(std::string_view id);
    static std::vector<Thing> GetitemUseBy(std::string_view id);      // the heroes whose next rank still asks for it
    static int CanCraft(std::string_view id, bool countsOwn = false); // also of what has to be made before
    static int CanDirectCraft(std::string_view id, bool countsOwn = false);

    // ---- deeds: done here first, then told to the server. False: it can't be done, and nothing has changed.
    static bool SellInventoryItem(const std::string& id, int count);
    static bool CraftInventoryItem(const std::string& id);

    void Close(); // leaves the bag

protected:
    void Created() override;

private:
    void ItemChanged(std::string_view id, Player::ItemEvent);
    std::map<UIInventoryItemCategory, std::vector<UIInventoryItemInfo>> m_lists;
};
using IInventoryInfoProvider = ItemsSnapshot;

} // namespace kelmor
