#include "shop/StoreMgr.h"

#include "collection/abilities/AbilityLocalizationParser.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/items/ItemDef.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/items/Received.h"
#include "collection/runes/UIRunePopInfoPanel.h"
#include "collection/towers/TowerMgr.h"
#include "collection/units/ProgressTables.h"
#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "core/Refuse.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "modes/city/ManorMgr.h"
#include "modes/city/life/Airships.h"
#include "platform/Services.h"
#include "platform/Sound.h"
#include "player/Lock.h"
#include "player/PayWhile.h"
#include "player/Player.h"
#include "proto/system.pb.h"
#include "shop/PremiumShopMgr.h"
#include "ui/GameUI.h"
#include "ui/Prompts.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <array>

namespace kelmor
{

using namespace proto;

namespace
{
SheetTable<ResStoreInfo> s_stores{"StoreInfo", &DescribeStore};
const Setting<std::string> kRefreshCosts{"StoreManualRefreshCost", ""};
const Setting<int> kCheckEvery{"ScheduleMerchantUpdateInterval", 5}; // seconds
const Lock kOpen{.nodeIfSet = "StoreUnlock"};
const Setting<bool> kMysteryMerchant{"EnableMysteryMerchant", false};
const Setting<std::string> kVideoPlacement{"OstrelAdId", "rewardedVideo"};

constexpr std::array kVisitors{"CampaignTriggerMerchant", "PvPTriggerMerchant", "RoLTriggerMerchant"}; // after battles
constexpr std::array kScheduled{"ScheduledMerchant1", "ScheduledMerchant2"};
constexpr const char* kScheduledDock = "ShipSlot3";
constexpr double kLate = 30; // seconds until a merchant who should be there is asked for again

// The time in the player's time zone, in seconds since 1970.
std::int64_t UserSecond(std::int64_t milliseconds) { return timesOfDay::On(UserDays(), milliseconds / 1000); }
std::int64_t UserSecond() { return UserSecond(KUtility::NowMilliSec()); }

bool IsNextFree(const Store& store)
{
    const ResStoreInfo* row = s_stores.Find(store.name);
    return row && row->adsBuy && store.watchAdState == WATCHED;
}

} // namespace

void StoreMgr::Init() { s_stores.Load(); }

const ResStoreInfo* StoreMgr::GetResStoreInfo(std::string_view store) { return s_stores.Find(store); }

void StoreMgr::Created()
{
    On(ManorMgr::Instance().onManorEntered, &StoreMgr::CityEntered);
    Repeat(0, kCheckEvery, &StoreMgr::CheckMerchants);
    OnHappened(GAME_EVENT_TYPE_CAMPAIGN).Add(&ListenForWishes);
}
void StoreMgr::CityEntered(const MsgManorEnterRsp& city) { Learn(city.timeMerchant); }

const Store* StoreMgr::Find(std::string_view store) const
{
    const auto found = m_stores.find(store);
    return found != m_stores.end() ? &found->second : nullptr;
}

// ---- the way in

Passby StoreMgr::Enter(NodeParameters& parameters)
{
    std::string name = parameters.Get(key::Store);
    if (name.empty()) name = NORMAL_MERCHANT_NAME;
    const ResStoreInfo* row = GetResStoreInfo(name);
    if (!row) {
        LogError("Can't find store from design sheets");
        return {};
    }
    if (row->buildingType == BUILDING_SHOP && !kOpen.IsOpen()) {
        kOpen.Explain();
        return {};
    }
    if (const ErrorCode missing = CheckRequirement(row->requirement); missing != NONE) {
        Toast(ErrorText(missing), MessageType::Error);
        return {};
    }
    StoreMgr& stores = Instance();
    if (row->IsTimeMerchant() && !stores.IsMerchantWork(name)) {
        Log("{} MERCHANT LEAVED!", name);
        Toast("STORE/MERCHANT_LEFT", MessageType::Warning);
        stores.AskFor(name);
        return {};
    }
    PlayUISound("airship_" + ToLower(name));
    stores.m_shown = name;
    stores.m_context = parameters.Get(key::BI);
    return stores;
}

const ResStoreInfo& StoreMgr::Row() const { return s_stores.Get(m_shown); }
const Store* StoreMgr::Shown() const { return Find(m_shown); }
Deadline StoreMgr::LeaveTime() const { return GetMerchantLeaveTime(m_shown); }

Deadline StoreMgr::PhaseUntil() const { return Row().useReset && s_phaseUntil ? s_phaseUntil(m_shown) : Deadline(); }

Outcome<Answer> StoreMgr::AskForGoods()
{
    if (SecondsToRefresh().value_or(1) <= 0) Send<MSG_UPDATE_REAL_TIME_REQ>();
    MsgStoreUpdateReq request{.name = m_shown};
    if (!m_context.empty()) request.context = std::exchange(m_context, "");
    return m_asking[m_shown].Join<MSG_STORE_UPDATE_REQ>(std::move(request));
}

// Seconds until the goods change; none if they stay.
std::optional<std::int64_t> StoreMgr::SecondsToRefresh() const
{
    const Store* store = Shown();
    if (!store || !Row().autoRefreshable || Row().IsTimeMerchant()) return {};
    const std::int64_t next = timesOfDay::Next(Row().autoRefreshTime, UserSecond(store->autoRefreshTime));
    return next == timesOfDay::kNever ? std::nullopt : std::optional(next - UserSecond());
}

Deadline StoreMgr::RefreshTime() const
{
    const auto left = SecondsToRefresh();
    if (!left) return {};
    return Deadline::After(static_cast<double>(*left > 0 ? *left : kCheckEvery)); // if the server is late, it's asked again
}

std::optional<Price> StoreMgr::RefreshCost() const
{
    const Costs costs = Costs::Parse(*kRefreshCosts);
    if (!Shown() || !Row().manualRefreshable || costs.amounts.empty()) return {};
    return costs.At(Shown()->manualRefreshTimes);
}

// ---- wares

std::vector<UIStoreItemInfo> StoreMgr::Items() const
{
    std::vector<UIStoreItemInfo> items;
    if (const Store* store = Shown())
        for (const StoreGoods& goods : store->goods)
            if (const int index = static_cast<int>(&goods - store->goods.data()); goods.goods->thing != GameNone)
                items.push_back(ItemAt(*store, static_cast<std::size_t>(index)));
    return items;
}

// The item, with price 0 if the next purchase is free.
UIStoreItemInfo StoreMgr::ItemAt(const Store& store, std::size_t place) const
{
    UIStoreItemInfo item = ToUIItem(store.goods[place], static_cast<int>(place));
    if (IsNextFree(store)) item.price.amount = 0;
    return item;
}

Text StoreMgr::DescriptionOf(const Thing& thing)
{
    if (const auto detail = thing.detail.Record<RuneDetail>())
        if (const auto rune = SnapshotUtility::GetRuneItemInfo(detail->rune)) return RuneDescription(*rune);
    if (const ItemDef* item = thing.thing == GameItem ? ItemMgr::GetInfo(thing.id) : nullptr) {
        if (item->IsSpell() && !item->locLongDesc.empty())
            return Text::Ready(AbilityLocalizationParser::LocalizeAbilityData(item->locLongDesc, Me().Level()));
        const Text words = item->locLongDesc.empty() ? item->locShortDesc : item->locLongDesc;
        std::string heroes;
        if (item->tag == "Equipment")
            for (const Thing& hero : ItemsSnapshot::GetitemUseBy(item->id))
                heroes += (heroes.empty() ? "" : ", ") + hero.name.Shown();
        return heroes.empty() ? words : Text("STORE/NEEDED_BY", {words.Shown(), heroes});
    }
    if (thing.thing == GameGoldCurrency || thing.thing == GameFoodCurrency || thing.thing == GameAbilityCurrency)
        return thing.name.Key() + "_DESC";
    if (thing.thing == GameTower)
        if (const auto tower = CreateTempTowerHero({.type = thing.id, .star = 1, .level = 1, .colorRank = 1}))
            if (const auto ability = CreatAbilityInfo(*tower, 0, false); ability && !ability->description.empty())
                return Text(ability->description);
    const auto tip = Things::Of(thing.thing).tip;
    Text told = tip ? tip(thing) : Text();
    if (!told.IsEmpty()) return told;
    const std::string key = "STORE/" + ToUpper(EnumName(thing.thing)) + "_DESC";
    return UIUtility::HasLocal(key) ? Text(key) : Text("STORE/ITEM_NO_DESCRIPTION");
}

UIStoreItemInfo StoreMgr::ToUIItem(const StoreGoods& goods, int index)
{
    UIStoreItemInfo item{.index = index,
                         .thing = ThingOf(*goods.goods),
                         .price = {.thing = goods.currency, .amount = goods.price},
                         .inStock = !goods.sold};
    item.description = DescriptionOf(item.thing);
    if (!goods.requirement.Has() || goods.requirement->intParams.empty()) return item;
    const int least = goods.requirement->intParams.front();
    const auto ask = [&](int reached, const char* icon) {
        item.ratingLimitValue = least;
        item.ratingLimit = reached < least;
        item.ratingIcon = icon;
    };
    switch (goods.requirement->type) {
    case SiegeRatingReach:
        ask(Me().siegeRating, "icon_rating_siege");
        break;
    case PvpRatingReach:
        ask(Me().pvpInfo.rating, "icon_rating_pvp");
        break;
    case MiniBossPiontReach:
        ask(s_miniBossPoints ? s_miniBossPoints() : 0, "");
        item.requirement = MiniBossPiontReach;
        break;
    default:
        break;
    }
    return item;
}

// Buys exactly what the player has seen. The server sells the goods that are now in this slot, so the data must be up to date.
Process StoreMgr::Buy(UIStoreItemInfo item)
{
    const std::string name = m_shown;
    if (m_asking[name].IsBusy() || SecondsToRefresh().value_or(1) <= 0) co_await AskForGoods();
    while (!m_deed.Latest().IsDone())
        co_await m_deed.Latest(); // an earlier purchase can change the price and what is affordable
    const Store* store = Find(name);
    const auto place = static_cast<std::size_t>(item.index);
    const UIStoreItemInfo now = store && place < store->goods.size() ? ItemAt(*store, place) : UIStoreItemInfo();
    const bool isSame = now.thing.Key() == item.thing.Key() && now.thing.count == item.thing.count;
    if (isSame && !now.inStock) co_return; // bought by an earlier tap
    if (!isSame || !now.IsForSale() || now.price.thing != item.price.thing || now.price.amount != item.price.amount) {
        Toast("STORE/ITEM_CHANGED", MessageType::Warning);
        co_return;
    }
    if (!Afford(item.price)) co_return;
    const Answer answer = co_await m_deed.Call<MSG_STORE_BUY_REQ>({.name = name, .goodsIndex = item.index});
    // Requests the present goods.
    if (!answer && !answer.isBusy) co_await m_asking[name].Join<MSG_STORE_UPDATE_REQ>({.name = name});
}

void StoreMgr::HandleStoreBuyRsp(const MsgStoreBuyRsp& answer)
{
    const auto store = m_stores.find(std::string(answer.name));
    const auto place = static_cast<std::size_t>(std::max<int>(answer.goodsIndex, 0));
    if (store != m_stores.end() && place < store->second.goods.size()) {
        StoreGoods& goods = store->second.goods[place];
        goods.sold = true;
        const bool wasFree = IsNextFree(store->second);
        if (wasFree) store->second.watchAdState = REWARDED;
        PremiumShopMgr::Instance().Welcome({*goods.goods});
        if (m_shown == store->first) {
            const UIStoreItemInfo item = ToUIItem(goods, answer.goodsIndex);
            onItemSold(item.index);
            if (wasFree) onStoreUpdate(); // the others have a price again
            const GameThing bought = item.thing.thing;
            if (bought != GameHero && bought != GameTroop) { // these are presented
                Toast(Text("STORE/ITEM_PURCHASED_MSG", {item.thing.name.Shown(), std::to_string(item.thing.count)}),
                      MessageType::Success);
                PlayUISound("get_items");
            }
        }
    }
    if (answer.towerBuy.Has()) ShowTowerBuyResult(*answer.towerBuy);
}

// A tower that the player already has gets the better star, or experience for its rank. Applied at once, so that the next
// update from the server doesn't announce the rank again.
void StoreMgr::ShowTowerBuyResult(const TowerBuyResult& bought)
{
    using enum ReceivedThings::TowerOutcome;
    TowerMgr& towers = Me().Get<TowerMgr>();
    ReceivedThings::TowerUpdate update{.outcome = TOWER_NEW};
    int star = bought.star;
    if (const auto own = towers.Find(bought.type)) {
        TowerBlueprint tower = own->info;
        if (star > tower.star) {
            update.outcome = TOWER_STAR_UP;
            tower.star = star;
        } else {
            star = tower.star;
            const int most = TowerRankExpToNext(tower.colorRank);
            update = {.outcome = TOWER_RANK_EXP, .oldExp = tower.colorRankExp, .oldExpMax = most, .oldRank = tower.colorRank};
            if (bought.colorRankExp.Has()) tower.colorRankExp = bought.colorRankExp;
            if (bought.colorRank.Has()) tower.colorRank = bought.colorRank;
            update.addExp = tower.colorRankExp - update.oldExp + (tower.colorRank > update.oldRank ? most : 0);
        }
        towers.UpdateBlueprints({std::move(tower)});
    }
    Thing shown = ThingOf({.thing = GameTower, .count = 1, .key = bought.type, .note = std::to_string(star)});
    shown.heroStar = star;
    ReceivedThings::ChestGetNewTower(shown, update);
}

Process StoreMgr::Refresh()
{
    const std::string name = m_shown;
    const auto cost = RefreshCost();
    const auto turn = m_deed.Take();
    if (!turn || !cost) co_return;
    const Text question("STORE/REFRESH_CONFIRMATION_MSG", {std::to_string(int(Shown()->manualRefreshTimes))});
    // The goods may change by themselves, and a merchant may leave.
    const auto isCurrent = [name, changed = Shown()->autoRefreshTime] {
        const StoreMgr& stores = Instance();
        const Store* store = stores.Find(name);
        return store && store->autoRefreshTime == changed && stores.IsMerchantWork(name) &&
               stores.SecondsToRefresh().value_or(1) > 0;
    };
    if (!co_await AskToPayWhile(isCurrent, *cost, "STORE/REFRESH_TITLE", question)) co_return;
    co_await m_deed.Call<MSG_STORE_REFRESH_REQ>({.name = name});
}

// ---- a free ware after a video

bool StoreMgr::CanBuyFree() const { return Shown() && IsNextFree(*Shown()); }

bool StoreMgr::CanWatchAd() const
{
    const Store* store = Shown();
    return store && Row().adsBuy && (!store->watchAdState.Has() || store->watchAdState == NOT_WATCHED) &&
           Advertising::Current().IsReady(kVideoPlacement);
}

Process StoreMgr::WatchAd()
{
    const std::string name = m_shown;
    const auto turn = m_deed.Take();
    if (!turn || !CanWatchAd()) co_return;
    Trace("ad_start", {{"is_optional", "true"}, {"ad_type", "rewardedVideo"}, {"context_of_offer", "Revival Screen"}});
    if (co_await Advertising::Current().Show(kVideoPlacement))
        co_await m_deed.Call<MSG_WATCH_AD_REQ>({.store = name});
    else
        Toast("STORE/VIDEO_UNFINISHED", MessageType::Normal);
}

void StoreMgr::HandleWatchAdRsp(const MsgWatchAdRsp& answer)
{
    UpdateStore(*answer.store);
    PlayUISound("store_refreshed");
    std::string reward;
    for (const StoreGoods& goods : answer.store->goods) reward += fmt::format("[{}]", EnumName(goods.goods->thing));
    Trace("ad_end", {{"reward", reward}, {"ad_type", "rewardedVideo"}, {"context_of_offer", "End of run"}});
}

// ---- what the server says

void StoreMgr::HandleStoreUpdateRsp(const MsgStoreUpdateRsp* answer, ErrorCode error)
{
    if (error != NONE) Toast(ErrorText(error), MessageType::Error);
    if (answer) UpdateStore(*answer->store);
}

void StoreMgr::HandleStoreRefreshRsp(const MsgStoreRefreshRsp* answer, ErrorCode error)
{
    if (error != NONE) Toast(ErrorText(error), MessageType::Error);
    if (!answer) return;
    UpdateStore(*answer->store);
    PlayUISound("store_refreshed");
}

void StoreMgr::UpdateStore(const Store& store)
{
    const std::string name = store.name;
    const ResStoreInfo* row = GetResStoreInfo(name);
    if (!row) return;
    const bool wasThere = IsMerchantWork(name); // m_isThere may be old, because only the city's clock watches merchants leave
    m_stores[name] = store;
    const bool isThere = IsMerchantWork(name);
    if (row->IsTimeMerchant() && (std::exchange(m_isThere[name], isThere) != isThere || (isThere && !wasThere))) {
        if (isThere)
            CenterMessage({.title = "STORE/NOTICE_MERCHANT_ARRIVE",
                           .content = "STORE/" + ToUpper(name) + "_ARRIVED",
                           .icon = row->dockedIcon,
                           .isCurrent = [name] { return Instance().IsMerchantWork(name); },
                           .overPages = false});
        ShowShip(name, isThere);
        NotifyTimeMerchantUpdate();
    }
    if (m_shown == name) onStoreUpdate();
}

// ---- merchants

bool StoreMgr::IsOpen() { return kOpen.IsOpen(); }

bool StoreMgr::IsMerchantWork(std::string_view store) const
{
    const Store* known = Find(store);
    const ResStoreInfo* row = GetResStoreInfo(store);
    if (!known || !row) return false;
    if (row->IsTriggerMerchant() && known->merchantSlot.Has() && known->merchantSlot < 0) return false;
    return !row->IsTimeMerchant() || (IsOpen() && GetMerchantLeaveTime(store));
}

Deadline StoreMgr::GetMerchantLeaveTime(std::string_view store) const
{
    const Store* known = Find(store);
    const ResStoreInfo* row = GetResStoreInfo(store);
    if (!known || !row || !row->IsTimeMerchant()) return {};
    const std::int64_t end = known->autoRefreshTime / 1000 + row->keepTime;
    const std::int64_t left = end * 1000 - KUtility::NowMilliSec(); // not in whole seconds: the ship leaves as the store closes
    return Deadline::After(static_cast<double>(left) / 1000);
}

Deadline StoreMgr::ComeInTime(std::string_view merchant) const
{
    const ResStoreInfo* row = GetResStoreInfo(merchant);
    const std::int64_t next = row ? timesOfDay::Next(row->arriveTime, UserSecond()) : timesOfDay::kNever;
    return next == timesOfDay::kNever ? Deadline() : Deadline::After(static_cast<double>(next - UserSecond()));
}

// Requests merchants that should have arrived, and removes those that have left.
void StoreMgr::CheckMerchants()
{
    if (!IsOpen() || GameModes::Current() != GAMEMODE_MANOR || KUtility::InRealtimeUpdateProgress()) return;
    const auto check = [this](const std::string& name) {
        const ResStoreInfo* row = GetResStoreInfo(name);
        const Store* known = Find(name);
        if (!row || !known || IsMerchantWork(name)) return;
        const std::int64_t now = UserSecond(), due = timesOfDay::Last(row->arriveTime, now);
        if (due == timesOfDay::kNever || now - due >= row->keepTime || std::exchange(m_askedFor[name], due) == due) return;
        AskFor(name);
    };
    for (const char* merchant : kScheduled) check(merchant);
    if (const std::string mystery = kMysteryMerchant ? Me().GetMysteryMerchant() : ""; !mystery.empty()) check(mystery);
    for (auto& [name, isThere] : m_isThere)
        if (isThere && !IsMerchantWork(name)) {
            isThere = false;
            NotifyTimeMerchantUpdate();
        }
}

Process StoreMgr::AskFor(std::string merchant)
{
    Send<MSG_UPDATE_REAL_TIME_REQ>();
    const Answer answer = co_await m_asking[merchant].Join<MSG_STORE_UPDATE_REQ>({.name = merchant});
    if (answer && !IsMerchantWork(merchant)) co_await Seconds(kLate);
    if (!answer || !IsMerchantWork(merchant)) m_askedFor.erase(merchant); // again with the next look at the clock
}

void StoreMgr::Learn(const std::vector<Store>& merchants)
{
    const bool knewSome = !m_isThere.empty();
    for (const Store& merchant : merchants) {
        const std::string name = merchant.name;
        m_stores[name] = merchant;
        m_isThere[name] = IsMerchantWork(name);
    }
    if (knewSome && GameModes::Current() == GAMEMODE_MANOR) ParkMerchants();
    NotifyTimeMerchantUpdate();
}

void StoreMgr::ShowShip(const std::string& merchant, bool isThere)
{
    Ref<MerchantSelectHelper>& ship = m_ships[merchant];
    if (!isThere) {
        if (ship) ship->FlyAway();
        return;
    }
    if (GameModes::Current() != GAMEMODE_MANOR || !PutShip(merchant)) return;
    m_ships[merchant]->FlyIn();
}

bool StoreMgr::PutShip(const std::string& merchant)
{
    const ResStoreInfo* row = GetResStoreInfo(merchant);
    Ref<MerchantSelectHelper>& ship = m_ships[merchant];
    if (!row || !row->IsAirship()) return false;
    if (!ship) ship = MerchantSelectHelper::Load(row->prefab);
    if (!ship) return false;
    const Store* known = Find(merchant);
    ship->shopName = merchant;
    if (row->IsTriggerMerchant())
        ship->airShipPathId = fmt::format("ShipSlot{}", known ? int(known->merchantSlot) + 1 : 1);
    else if (ship->airShipPathId.empty())
        ship->airShipPathId = kScheduledDock;
    if (row->IsTimeMerchant()) ship->SetLeaveTime(GetMerchantLeaveTime(merchant).Remaining());
    return ship->InitPath();
}

void StoreMgr::ParkMerchants()
{
    for (const ResStoreInfo& row : s_stores)
        if (row.IsAirship() && (!row.IsTimeMerchant() || IsMerchantWork(row.storeName)) && PutShip(row.storeName))
            m_ships[row.storeName]->Park();
}

std::vector<UIAirshipListItemInfo> StoreMgr::GetAirShipList() const
{
    std::vector<UIAirshipListItemInfo> docks(3);
    const auto show = [this](UIAirshipListItemInfo& dock, const char* merchant) {
        dock = {.storeName = merchant,
                .icon = GetResStoreInfo(merchant)->dockedIcon,
                .leaves = GetMerchantLeaveTime(merchant),
                .empty = false};
    };
    for (const char* visitor : kVisitors)
        if (const int slot = IsMerchantWork(visitor) ? int(Find(visitor)->merchantSlot) : -1; slot == 0 || slot == 1)
            show(docks[static_cast<std::size_t>(slot)], visitor);
    UIAirshipListItemInfo& byTheClock = docks.back();
    for (const char* merchant : kScheduled) {
        if (!byTheClock.empty || !Find(merchant)) continue;
        if (IsMerchantWork(merchant)) {
            show(byTheClock, merchant);
        } else if (const Deadline comes = ComeInTime(merchant);
                   comes && (!byTheClock.comes || comes.Remaining() < byTheClock.comes.Remaining())) {
            byTheClock.storeName = merchant;
            byTheClock.comes = comes;
        }
    }
    return docks;
}

} // namespace kelmor
