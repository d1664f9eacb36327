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

// An item in a list. Further details are calculated only for visible items.
struct UIInventoryItemInfo
{
    const ItemDef* item = nullptr;
    int quantity = 0;
    int rune = 0; // id of a rune instead of an item; runes are listed last
    std::string Key() const { return item ? item->id : std::to_string(rune); }
};

// An item with all details, for panels and dialogs.
struct UIInventoryItemDetail
{
    Thing thing; // `count` is the number that the player has
    std::string tag;
    Text longDescription;
    Price price;                    // selling price of one; amount 0: can't be sold
    int forSale = 0;                // number that can be sold
    bool isCraftable = false;       // whether there is a recipe
    bool canDirectCrafable = false; // whether all parts are in the bag
    std::string shardItemId;        // the part of which it is made
    int shardReqCount = 0;          // number of parts

    const std::string& Id() const { return thing.id; }
    int Quantity() const { return thing.count; }
};

// The items in the local player's bag, and what can be done with them.
//     panel->Show(ItemsSnapshot::GetInventoryItems("XP"));
//     if (ItemsSnapshot::SellInventoryItem("Potion", 3)) ...
class ItemsSnapshot : public Singleton<ItemsSnapshot>
{
    PLAIN_COMPONENT(ItemsSnapshot)
public:
    // ---- lists. Stones come first, then items by rising rank.
    // All items with this tag; without a tag, all that are shown in the bag. For the id of a wildcard, only this item. Stones
    // for a single race are only listed if `hero` can use them.
    static std::vector<Thing> GetInventoryItems(std::string_view tag = {}, std::string_view hero = {});
    static std::vector<Thing> GetInventoryItemList(const std::vector<std::string>& ids); // those of them that the player has
    static Thing GetInventoryItem(std::string_view id);                                  // count 0 if the player has none
    // The list is kept sorted when items change. Hide: all categories.
    const std::vector<UIInventoryItemInfo>& Listed(UIInventoryItemCategory category = UIInventoryItemCategory::Hide);
    std::vector<UIInventoryItemInfo> Held() const; // sorted in the same way, with those that the bag hides
    inline static Event<std::string_view> onInventoryItemChanged;
    void Renew() { m_lists.clear(); } // call when the player's data has been loaded again

    // ---- a single item
    static std::optional<UIInventoryItemDetail> GetInventoryItemDetail(std::string_view id);
    static std::vector<Thing> GetitemUseBy(std::string_view id); // the heroes that still need it for their next rank
    // Number that can be made, also if parts have to be made first.
    static int CanCraft(std::string_view id, bool countsOwn = false);
    static int CanDirectCraft(std::string_view id, bool countsOwn = false);

    // ---- changes. They are applied at once and then sent to the server. False if the change isn't possible.
    static bool SellInventoryItem(const std::string& id, int count);
    static bool CraftInventoryItem(const std::string& id);

    void Close(); // closes the screen

protected:
    void Created() override;

private:
    void ItemChanged(std::string_view id, Player::ItemEvent);
    std::map<UIInventoryItemCategory, std::vector<UIInventoryItemInfo>> m_lists;
};
using IInventoryInfoProvider = ItemsSnapshot;

} // namespace kelmor
