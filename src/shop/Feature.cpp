#include "battle/Battle.h"
#include "battle/Modes.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Sources.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "engine/Text.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "player/PlayerData.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "shop/GameScreenStore.h"
#include "shop/SpecialItemBuy.h"

namespace kelmor
{

using namespace proto;

namespace
{
constexpr std::string_view kLink = "STORE_LINK_";

std::vector<ItemPlace> PlacesOf(std::string_view item)
{
    std::vector<ItemPlace> places;
    const ItemDef* def = ItemMgr::GetInfo(item);
    for (const std::string& store : def ? def->storeList : std::vector<std::string>())
        if (const ResStoreInfo* row = StoreMgr::GetResStoreInfo(store))
            places.push_back({.link = std::string(kLink) + store,
                              .icon = row->dockedIcon,
                              .description = Text("STORE/TITLE_" + ToUpper(store)),
                              .linkable = !row->IsTimeMerchant() || StoreMgr::Instance().IsMerchantWork(store)});
    return places;
}

bool GoToStore(const std::string& link)
{
    if (!link.starts_with(kLink)) return false;
    SwitchIn(ContextNodeType::Store, {key::Store = link.substr(kLink.size()), key::BI = "HeroRelicFrom"});
    return true;
}

void ShowSample()
{
    StoreMgr::Instance().HandleStoreUpdateRsp(nullptr, NONE);
    SwitchIn(ContextNodeType::Store, {key::IgnoreIdle = true, key::Store = StoreMgr::NORMAL_MERCHANT_NAME});
}
UIStoreItemInfo SampleItem()
{
    return StoreMgr::ToUIItem({.goods = GameThingInfo{.thing = GameItem, .count = 10, .key = "Elixir_Small"},
                               .currency = GameGoldCurrency,
                               .price = 500},
                              0);
}
} // namespace

const Feature shop = [](Game& game) {
    game.screens.Add<GameScreenStore>("Store", {.prefab = "Game/screen_store", .indoors = true, .place = "emporium"}).sample =
        &ShowSample;
    game.dialogs.Add<GameDialogStoreConfirmation>("StoreConfirmation", {.prefab = "Game/dialog_storeconfirmation"}).sample =
        [] { Show(UIStoreConfirmationInfo{SampleItem()}); };
    game.dialogs.Add<GameDialogSpecialItemBuy>("SpecialItemBuy", {.prefab = "Game/dialog_specialitembuy"}).sample = [] {
        Show(UISpecialItemBuyInfo{
            .item = SampleItem().thing, .singlePrice = {GameGemCurrency, 2}, .maxBuyCount = 7, .title = "STORE/BUY"});
    };
    game.nodes.Add(ContextNodeType::Store, {.passby = &StoreMgr::Enter});
    game.answers.On(MSG_STORE_UPDATE_RSP, &StoreMgr::HandleStoreUpdateRsp, Errors::Mine);
    game.answers.On(MSG_STORE_REFRESH_RSP, &StoreMgr::HandleStoreRefreshRsp, Errors::Mine);
    game.answers.On(MSG_STORE_BUY_RSP, &StoreMgr::HandleStoreBuyRsp);
    game.answers.On(MSG_SPECIAL_ITEM_BUY_RSP, [](const MsgSpecialItemBuy& bought) {
        ShowGains({.things = {ThingOf(GameItem, bought.count, bought.itemId)},
                   .title = "STORE/BUY_RES_SUCCESS_TITLE",
                   .descTitle = "STORE/BUY_RES_SUCCESS_DESC"});
    });
    // A merchant has been met on the road.
    game.answers.On(MSG_CAMPAIGN_RAID_RSP, [](const MsgCampaignRaidRsp& swept) {
        if (swept.isCampaignMerchantArrived) StoreMgr::Instance().AskFor("CampaignTriggerMerchant");
    });
    game.answers.On(MSG_COMBAT_END_RSP, [](const MsgCombatEndRsp& ended) {
        if (ended.merchantNotice) StoreMgr::Instance().AskFor(Battle::Current().mode->merchant);
    });
    game.starts.Add("StoreMgr", &StoreMgr::Init);
    game.playerData.At(LoadStep::Merchants, [](Player&, MsgPlayerDataRsp& data) { StoreMgr::Instance().Learn(data.timeMerchant); });
    game.sources.Add({.places = &PlacesOf, .go = &GoToStore});
    CityFeatures::Of(BUILDING_SHOP) = {
        .unlocked =
            [] {
                StoreMgr::Instance().AskFor("ScheduledMerchant1");
                StoreMgr::Instance().AskFor("ScheduledMerchant2");
            },
        .enter = [](const BuildingVisit& visit) { SwitchIn(ContextNodeType::Store, {key::BI = visit.context}); },
        .placed = [](BuildingCtrl&) { StoreMgr::Instance().ParkMerchants(); }};
};

} // namespace kelmor
