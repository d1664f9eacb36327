#include "collection/items/GameDialogInventoryCraft.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/items/ItemDialogs.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "player/PlayerData.h"
#include "player/Price.h"
#include "ui/RankColor.h"

namespace kelmor
{

const Feature items = [](Game& game) {
    game.things.Add(proto::GameItem, {.look = &LookOfItem, .explain = &ExplainItem});
    s_frameColor = [](int rank) {
        const ItemFrameRank* row = ItemMgr::GetItemFrameInfo(rank);
        return row ? &row->color : nullptr;
    };
    Tips::Add<UIPopLootItemPanel>();
    SetItemFaces([](std::string_view item) {
        const ItemDef* def = ItemMgr::GetInfo(item);
        return def ? ItemFace{Text(def->name), def->icon} : ItemFace();
    });
    game.screens.Add<GameScreenInventory>("Inventory",
                                          {.prefab = "Game/screen_inventory", .indoors = true, .place = "treasury"});
    game.nodes.Add(ContextNodeType::ItemManage, {.passby = &ItemsSnapshot::Instance});
    game.dialogs.Add<UIInventorySellConfirmPopPanel>("InventoryItemSell", {.prefab = "Game/dialog_itemsell"}).sample = [] {
        if (auto detail = ItemsSnapshot::GetInventoryItemDetail("Elixir_Medium")) {
            detail->thing.count = detail->forSale = 12;
            Show(UIInventoryItemSellInfo{std::move(*detail)});
        }
    };
    game.dialogs
        .Add<GameDialogInventoryItemInfo>("InventoryInfo",
                                          {.priority = 90, .prefab = "Game/dialog_inventoryinfo", .ofScreen = true})
        .sample = [] { ShowItemInfo("Blade_2"); };
    game.dialogs.Add<GameDialogInventoryCraft>("InventoryCraft", {.prefab = "Game/dialog_inventorycraft", .ofScreen = true})
        .sample = [] { Show(UIHeroEquipInfo{.heroId = "HC001", .itemId = "Blade_3", .slot = 1}); };
    game.starts.Add("ItemMgr", &ItemMgr::Init);
    game.playerData.At(LoadStep::Items, [](Player&, proto::MsgPlayerDataRsp&) { ItemsSnapshot::Instance().Renew(); });
};

} // namespace kelmor
