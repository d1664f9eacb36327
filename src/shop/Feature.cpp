#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroes/HeroTables.h"
#include "collection/items/ItemDef.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/Shortage.h"
#include "collection/items/Sources.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Reveals.h"
#include "config/Configurations.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "engine/Find.h"
#include "engine/Text.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityFeatures.h"
#include "net/Answers.h"
#include "platform/KBi.h"
#include "platform/Services.h"
#include "player/Lock.h"
#include "player/Player.h"
#include "player/PlayerData.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "shop/GameScreenEmporium.h"
#include "shop/GameScreenStore.h"
#include "shop/PowerUpPackages.h"
#include "shop/PromotionDialogs.h"
#include "shop/PromotionShopMgr.h"
#include "shop/SpecialItemBuy.h"
#include "ui/Entrances.h"
#include "ui/Notices.h"
#include "ui/hud/GameUICommon.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{

using namespace proto;

namespace
{
constexpr std::string_view kLink = "STORE_LINK_";
const Setting<std::string> kAdId{"AndroidAdId", ""}; // empty: no advertising
const Setting<bool> kAdTestMode{"AdTestMode", false};

constexpr const char* kResources = "resources"; // the emporium's tab with currencies

// Currencies that the emporium doesn't sell are earned by playing.
bool IsSold(const Price& price)
{
    if (price.thing == GameItem) return PremiumShopMgr::GetPremiumPackage(price.item) || ItemMgr::GetInfo(price.item);
    return price.thing == GameGemCurrency ||
           std::ranges::any_of(PremiumShopMgr::GetPremiumPackages(), [&](const ResPremiumPackage& package) {
               return package.category == kResources && Contains(package.things, price.thing, &GameThingInfo::thing);
           });
}
void GetMore(const Price& price, const std::string& from)
{
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    if (price.thing == GameItem && PremiumShopMgr::GetPremiumPackage(price.item))
        shop.OpenShop(price.item, from);
    else if (price.thing == GameItem && ItemMgr::GetInfo(price.item))
        ShowItemInfo(price.item);
    else if (price.thing == GameGemCurrency)
        shop.OpenShop("gems", from);
    else if (IsSold(price))
        shop.OpenShop(kResources, from);
    else
        Toast("PREMIUM/EARN_IT", MessageType::Warning);
}
// Whether the store's building is unlocked in the city, and the merchant or the event is there.
bool MayEnter(const ResStoreInfo& store)
{
    if (store.storeName == "SiegeStore" && !(CityFeatures::s_canSiege && CityFeatures::s_canSiege())) return false;
    if (store.storeName == "EventStore" && !Entrances::Of("SpecialEvent").IsOn()) return false;
    const BuildingInst* building =
        store.buildingType == BUILDING_NONE ? nullptr : BuildingBehavior::Instance().GetInst(store.buildingType);
    return building && !building->IsClosed() && (store.buildingType != BUILDING_SHOP || StoreMgr::IsOpen()) &&
           (!store.IsTimeMerchant() || StoreMgr::Instance().IsMerchantWork(store.storeName)) &&
           CheckRequirement(store.requirement) == NONE;
}

std::vector<ItemPlace> PlacesOf(std::string_view item)
{
    std::vector<ItemPlace> places;
    const ItemDef* def = ItemMgr::GetInfo(item);
    for (const std::string& store : def ? def->storeList : std::vector<std::string>())
        if (const ResStoreInfo* row = StoreMgr::GetResStoreInfo(store))
            places.push_back({.link = std::string(kLink) + store,
                              .icon = row->dockedIcon,
                              .description = Text("STORE/TITLE_" + ToUpper(store)),
                              .linkable = MayEnter(*row)});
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

// The button's red dot stands for the free package, which is among the resources.
void OpenOffers(const std::string& context)
{
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    shop.OpenShop(shop.HasFreePackage() ? kResources : "packages", context);
}

void BeginAdvertising()
{
    if (!kAdId->empty()) Advertising::Current().Begin(kAdId, kAdTestMode);
}

void ShowPowerUp(const std::string& whom)
{
    PowerUpPackageMgr::Instance().Learn({{.time = KUtility::NowMilliSec(), .packageHeroId = whom}});
    PowerUpPackageMgr::Instance().Open(whom);
}
} // namespace

// Temporary offers: the bar beside the city, and its dialogs.
static void AddOffers(Game& game)
{
    GameUICommon::OnFirstArrival().Add(&PromotionShopMgr::Launch);
    const auto add = [&](const char* name, void (*sample)()) -> Dialogs::Entry& {
        Dialogs::Entry& dialog = game.dialogs.Add<GameDialogPromotionNew>(name, {.prefab = "Game/dialog_promotionnew"});
        dialog.sample = sample;
        return dialog;
    };
    add("PromotionNew", [] {
        ShowDialog("PromotionNew", UIPromotionPackagesInfo{.title = "OFFER/CART",
                                                           .packages = {"offer_cart", "offer_cart_rest"},
                                                           .end = Deadline::After(7'000)});
    });
    add("PromotionHero", [] {
        ShowDialog("PromotionHero", UIPromotionPackagesInfo{.title = "SHOP/TITLE_PROMOTION_PACKAGES",
                                                            .packages = {"skin_maren_dusk", "skin_vigga_ember"},
                                                            .end = Deadline::After(7'000)});
    });
    add("PromotionRankItem", [] { ShowPowerUp("HC001"); }).ofScreen = true;
    Dialogs::Entry& forTroop = add("TroopPowerUp", [] {
        for (const auto& troop : Me().Get<TroopOverrideMgr>().GetAll())
            if (GetTroopOverrideData(troop->info.type).DefaultStarRating > 2) return ShowPowerUp(std::string(troop->Id()));
    });
    forTroop.ofScreen = true;
    forTroop.prefab = "Game/dialog_trooppowerup"; // narrower, because there is only one package
    game.dialogs.Add<GameDialogPromotion>("Promotion", {.prefab = "Game/dialog_promotion"}).sample = [] {
        Show(UIPromotionInfo{"packages"});
    };
    game.starts.Add("RankItemPackageMgr", &PowerUpPackageMgr::Load);
    game.playerData.At(LoadStep::HeroPackages,
                       [](Player&, MsgPlayerDataRsp& data) { PowerUpPackageMgr::Instance().Learn(data.heroPowerUpRecords); });
    game.answers.On(MSG_EVENT_HERO_POWER_UP_TRIGGER,
                    [](const MsgHeroPowerUpPackageRsp& news) { PowerUpPackageMgr::Instance().Learn(news.record); });
    // Shows the package when the player gets a hero with more than two stars.
    OnGreeted.Add([](const std::string& hero) {
        const HeroDef* def = HeroMgr::GetDef(hero);
        if (def && hero != HeroMgr::kFirstHero && def->defaultStarRating > 2) PowerUpPackageMgr::Instance().Open(hero);
    });
}

void ListenForWishes()
{
    if (StoreMgr::IsOpen())
        OnMoreWanted().Add(&GetMore);
    else
        OnMoreWanted().Remove(&GetMore);
}

// What the analytics say about a purchase.
std::vector<KBi::BoughtThing> ThingsBought(const std::string& id, int quantity)
{
    if (ItemMgr::GetInfo(id)) return {{"GameItem", id, quantity}};
    if (HeroTables::GetSkinDef(id)) return {{"GameHero", id, quantity}};
    std::vector<KBi::BoughtThing> things;
    if (const ResPremiumPackage* package = PremiumShopMgr::GetPremiumPackage(id))
        for (const GameThingInfo& thing : package->things)
            things.push_back({EnumName(thing.thing), std::string(thing.key), thing.count});
    return things;
}

const Feature shop = [](Game& game) {
    KBi::Add(&ThingsBought);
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
    game.answers.On(MSG_WATCH_AD_RSP, &StoreMgr::HandleWatchAdRsp);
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
        const BattleModeRow* mode = CombatMgr::Instance().ReportedMode(); // the player may be in another battle by now
        if (mode && ended.merchantNotice) StoreMgr::Instance().AskFor(mode->merchant);
    });
    SetSold(&IsSold);
    game.starts.Add("StoreMgr", &StoreMgr::Init);
    game.starts.Add("Advertising", &BeginAdvertising);
    game.playerData.At(LoadStep::Merchants,
                       [](Player&, MsgPlayerDataRsp& data) { StoreMgr::Instance().Learn(data.timeMerchant); });
    game.sources.Add({.places = &PlacesOf, .go = &GoToStore});
    game.screens.Add<GameScreenEmporium>("Emporium", {.prefab = "Game/screen_emporium", .indoors = true, .place = "emporium"})
        .sample = [] { PremiumShopMgr::Instance().OpenShop("packages", ""); };
    game.dialogs.Add<GameDialogStorePackage>("StorePackage", {.priority = 90, .prefab = "Game/dialog_storepackage"}).sample =
        [] { PremiumShopMgr::Instance().ShowDetail("pack_first"); };
    game.dialogs.Add<GameDialogStorePremium>("StorePremium", {.place = "emporium"}).sample = [] {
        GameUI::OpenDialog("StorePremium", PremiumShopMgr::Instance());
    };
    game.nodes.Add(ContextNodeType::Emporium, {.passby = &PremiumShopMgr::Instance});
    game.answers.On(MSG_PREMIUM_SHOP_UPDATE_RSP, &PremiumShopMgr::HandlePremiumShopUpdateRsp, Errors::Mine);
    game.answers.On(MSG_PREMIUM_SHOP_BUY_RSP, &PremiumShopMgr::HandlePremiumShopBuyRsp, Errors::Mine);
    game.answers.On(MSG_MSG_PREMIUM_SHOP_FREE_BUY_RSP, &PremiumShopMgr::HandlePremiumShopFreeBuyRsp);
    OnItemShort.Add([](const ItemShortage& shortage) {
        Show(UISpecialItemBuyInfo{.item = ThingOf(GameItem, 0, shortage.item),
                                  .singlePrice = shortage.price,
                                  .maxBuyCount = shortage.missing,
                                  .title = shortage.title});
    });
    game.starts.Add("PremiumShopMgr", &PremiumShopMgr::Init);
    game.dialogs.Add<GameDialogHeroesPromo>("HeroesPromoDialog").sample = [] {
        Show(HeroPromoBaseData{.titleStr = "OFFER/CART", .iconPath = "icon_shop", .briefStr = "OFFER/CART_FREE_DESC"});
    };
    AddOffers(game);
    game.playerData.At(LoadStep::Changed, [](Player&, MsgPlayerDataRsp&) { ListenForWishes(); });
    HudButtons::Of(HudButton::Package) = {
        .press = [] { OpenOffers(""); }, .isShown = &PremiumShopMgr::IsOpen, .notice = "Emporium"};
    HudButtons::Of(HudButton::Promotion) = {
        .press = [] { OpenOffers("screen_manor_contextmenu"); }, .isShown = &PremiumShopMgr::IsOpen, .notice = "Emporium"};
    game.notices.Add(
        "Emporium", [] { return PremiumShopMgr::IsOpen() && PremiumShopMgr::Instance().HasFreePackage(); }, "Menu");
    CityFeatures::Of(BUILDING_SHOP) = {.unlocked =
                                           [] {
                                               StoreMgr::Instance().AskFor("ScheduledMerchant1");
                                               StoreMgr::Instance().AskFor("ScheduledMerchant2");
                                           },
                                       .enter =
                                           [](const BuildingVisit& visit) {
                                               if (PremiumShopMgr::IsOpen())
                                                   PremiumShopMgr::Instance().OpenShop("resources", visit.context);
                                               else
                                                   SwitchIn(ContextNodeType::Store, {key::BI = visit.context});
                                           },
                                       .placed = [](BuildingCtrl&) { StoreMgr::Instance().ParkMerchants(); }};
};

} // namespace kelmor
