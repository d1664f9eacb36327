#include "collection/items/ItemsSnapshot.h"

#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/Promotion.h"
#include "collection/units/HeroCards.h"
#include "collection/units/Ordered.h"
#include "config/Session.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "net/Send.h"
#include "player/Player.h"
#include "proto/collection.pb.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

namespace
{
// The position of each item in the sorted list, by its index in the sheet.
struct Order
{
    std::vector<int> places;
    Order()
    {
        std::vector<const ItemDef*> items;
        for (const ItemDef& item : ItemMgr::All()) items.push_back(&item);
        items = Ordered(std::move(items),
                        [](const ItemDef* item) { return std::tuple(!item->IsStone(), item->colorRank, Folded(item->id)); });
        places.resize(items.size());
        int place = 0;
        for (const ItemDef* item : items) places[static_cast<std::size_t>(item - ItemMgr::All().data())] = place++;
    }
    int Of(const ItemDef& item) const { return places[static_cast<std::size_t>(&item - ItemMgr::All().data())]; }
};
Session<Order> s_order;

int PlaceOf(const UIInventoryItemInfo& row) { return s_order->Of(*row.item); }

// A city theme isn't listed if it is the only one, because there is nothing to choose.
bool IsOnlyTheme(const ItemDef& item)
{
    const auto isTheme = [](const auto& held) {
        const ItemDef* def = ItemMgr::GetInfo(held.first);
        return def && def->IsTheme() && held.second.number > 0;
    };
    return item.IsTheme() && std::ranges::count_if(Me().Items(), isTheme) < 2;
}

bool IsListed(const ItemDef& item, UIInventoryItemCategory category)
{
    return item.categoryUI != UIInventoryItemCategory::Hide &&
           (category == UIInventoryItemCategory::Hide || item.categoryUI == category) && !IsOnlyTheme(item);
}

// A scroll is useless if the hero already has its awakening. Other awakenings of the hero don't matter.
bool IsUsedScroll(const ItemDef& item)
{
    const ResAwakening* row = item.IsScroll() ? FindAwakening(&ResAwakening::awakeningScroll, item.id) : nullptr;
    const auto hero = row ? Me().Get<HeroMgr>().Find(row->heroId) : nullptr;
    return hero && Contains(hero->info.awakening->awakenings, row->awakeningType);
}

bool IsTakenBy(const ItemDef& stone, std::string_view hero)
{
    const HeroDef* def = HeroMgr::GetDef(hero);
    const HeroProprietaryStoneInfo* row = HeroMgr::GetHeroProStoneInfo(stone.id);
    return def && row && !row->raceId.empty() && row->raceId == def->Race;
}

const ItemDef* Known(std::string_view id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item) LogError("player with invalid item id={}", id);
    return item;
}
} // namespace

// ---- lists

void ItemsSnapshot::Created() { On(Player::OnPlayerItemChanged, &ItemsSnapshot::ItemChanged); }

const std::vector<UIInventoryItemInfo>& ItemsSnapshot::Listed(UIInventoryItemCategory category)
{
    const auto [list, isNew] = m_lists.try_emplace(category);
    if (!isNew) return list->second;
    for (const auto& [id, held] : Me().Items())
        if (const ItemDef* item = Known(id); item && held.number > 0 && IsListed(*item, category) && !IsUsedScroll(*item))
            list->second.push_back({item, held.number});
    std::ranges::sort(list->second, {}, &PlaceOf);
    return list->second;
}

std::vector<UIInventoryItemInfo> ItemsSnapshot::Held() const
{
    std::vector<UIInventoryItemInfo> rows;
    for (const auto& [id, held] : Me().Items())
        if (const ItemDef* item = held.number > 0 ? ItemMgr::GetInfo(id) : nullptr) rows.push_back({item, held.number});
    std::ranges::sort(rows, {}, &PlaceOf);
    return rows;
}

void ItemsSnapshot::ItemChanged(std::string_view id, Player::ItemEvent)
{
    if (id.empty()) return;
    const ItemDef* item = ItemMgr::GetInfo(id); // else it is a rune
    const int count = item && !IsUsedScroll(*item) ? Me().ItemCount(id) : 0;
    if (item && item->IsTheme()) m_lists.clear(); // the others may come or go with it
    for (auto& [category, rows] : m_lists) {
        if (!item || !IsListed(*item, category)) continue;
        const auto place = std::ranges::lower_bound(rows, s_order->Of(*item), {}, &PlaceOf);
        const bool isThere = place != rows.end() && place->item == item;
        if (count > 0 && isThere)
            place->quantity = count;
        else if (count > 0)
            rows.insert(place, {item, count});
        else if (isThere)
            rows.erase(place);
    }
    onInventoryItemChanged(id);
}

std::vector<Thing> ItemsSnapshot::GetInventoryItems(std::string_view tag, std::string_view hero)
{
    const bool isOne = tag.find("Wildcard") != tag.npos && tag != "Wildcard";
    const std::string_view kind = isOne ? "Wildcard" : tag;
    std::vector<Thing> things;
    for (const UIInventoryItemInfo& row : Instance().Listed()) {
        const ItemDef& item = *row.item;
        const bool isWanted =
            kind.empty() || (item.tag == kind && (!isOne || item.id == tag)) ||
            (item.IsProprietaryWildcard() && item.tag.find(kind) != std::string::npos && IsTakenBy(item, hero));
        if (isWanted) things.push_back(ItemThing(item, row.quantity));
    }
    return things;
}

std::vector<Thing> ItemsSnapshot::GetInventoryItemList(const std::vector<std::string>& ids)
{
    std::vector<Thing> things;
    for (const UIInventoryItemInfo& row : Instance().Listed())
        if (Contains(ids, row.item->id)) things.push_back(ItemThing(*row.item, row.quantity));
    return things;
}

Thing ItemsSnapshot::GetInventoryItem(std::string_view id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    return item ? ItemThing(*item, Me().ItemCount(id)) : Thing{.id = std::string(id)};
}

// ---- one of them

std::optional<UIInventoryItemDetail> ItemsSnapshot::GetInventoryItemDetail(std::string_view id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item) return {};
    UIInventoryItemDetail detail{.thing = GetInventoryItem(id),
                                 .tag = item->tag,
                                 .longDescription =
                                     Text(item->locLongDesc.empty() ? item->locShortDesc : item->locLongDesc,
                                          {std::to_string(item->heroRank), std::to_string(item->craftedHeroRank)}),
                                 .price = {item->SellsFor(), item->value},
                                 .forSale = item->ForSale(Me().ItemCount(id)),
                                 .isCraftable = item->IsCraftable(),
                                 .shardItemId = item->shard,
                                 .shardReqCount = item->shardReq};
    detail.canDirectCrafable = detail.isCraftable && CanDirectCraft(id) > 0;
    return detail;
}

std::vector<Thing> ItemsSnapshot::GetitemUseBy(std::string_view id)
{
    std::vector<Thing> heroes;
    for (const HeroMgr::Entry& hero : Me().Get<HeroMgr>().ReadyHeroes()) {
        if (!IsItemCanApplyCurrentHero(id, 0, *hero)) continue;
        Thing& thing = heroes.emplace_back(ThingOf(GameHero, 1, hero->info.id));
        thing.frameColor = FrameColorOf(hero->info);
        thing.heroStar = hero->info.star;
    }
    return heroes;
}

int ItemsSnapshot::CanCraft(std::string_view id, bool countsOwn)
{
    // Follows the components to the last one. Stops if recipes form a circle.
    std::vector<const ItemDef*> recipes;
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item) return 0;
    while (item && !Contains(recipes, item)) {
        recipes.push_back(item);
        item = item->IsCraftable() ? ItemMgr::GetInfo(item->shard) : nullptr;
    }
    int count = 0;
    for (std::size_t i = recipes.size(); i-- > 0;) {
        if (i + 1 < recipes.size()) count /= recipes[i]->shardReq;
        if (i > 0 || countsOwn) count += Price{GameItem, 1, recipes[i]->id}.Held();
    }
    return count;
}

int ItemsSnapshot::CanDirectCraft(std::string_view id, bool countsOwn)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item) return 0;
    const int own = countsOwn ? Price{GameItem, 1, item->id}.Held() : 0;
    return own + (item->IsCraftable() ? Price{GameItem, 1, item->shard}.Held() / item->shardReq : 0);
}

// ---- deeds

bool ItemsSnapshot::SellInventoryItem(const std::string& id, int count)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item || count < 1 || count > item->ForSale(Me().ItemCount(id)) || !Spend({GameItem, count, id})) return false;
    const ResourceType currency = item->SellsFor() == GameGoldCurrency ? ResGoldCurrency : ResRelicCoinCurrency;
    Me().AddResource(currency, count * item->value);
    Send<MSG_ITEM_SELL_REQ>({.id = id, .count = count, .fromTocChest = false}, Ahead);
    return true;
}

bool ItemsSnapshot::CraftInventoryItem(const std::string& id)
{
    const ItemDef* item = ItemMgr::GetInfo(id);
    if (!item || !item->IsCraftable() || !Spend({GameItem, item->shardReq, item->shard})) return false;
    Me().ModItem(id, 1);
    Send<MSG_ITEM_COMBINE_REQ>({.combine = id}, Ahead);
    return true;
}

void ItemsSnapshot::Close() { SwitchBack("screen_inventory_btn_back"); }

} // namespace kelmor
