#include "collection/awakening/AwakeningRows.h"
#include "collection/heroes/HeroRows.h"
#include "collection/items/ItemRows.h"
#include "collection/units/CommanderRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/Record.h"
#include "proto/practice.pb.h"
#include "proto/shop.pb.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Random.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "server/World.h"
#include "server/features/Heroes.h"
#include "server/features/Merchants.h"
#include "server/features/Runes.h"
#include "shop/StoreRows.h"

#include <map>

// The goods and prices of stores, and merchants. Goods are only changed when the client requests a store, never by a purchase,
// so that the player gets what was shown.
namespace kelmor::practice
{

namespace
{
// One of the rows with the same slot is on sale. `thing` can also refer to the player's needs: "Piece" is equipment that a hero
// needs for the next rank, "LaterPiece" for the rank after that. The five best heroes come first. Their price is a multiple of
// the selling price.
struct GoodsRow
{
    std::string store, thing, currency;
    int slot = 0, amount = 1, price = 0, weight = 1, chapter = 0;
    Requirement requirement = NoRequirement;
    int least = 0; // value that the requirement asks for
};
const ServerSheet<GoodsRow> goodsRows{"StoreGoods",
                                      [](Columns<GoodsRow>& column) {
                                          column("Store", &GoodsRow::store).Key();
                                          column("Slot", &GoodsRow::slot);
                                          column("Thing", &GoodsRow::thing);
                                          column("Amount", &GoodsRow::amount);
                                          column("Currency", &GoodsRow::currency);
                                          column("Price", &GoodsRow::price);
                                          column("Weight", &GoodsRow::weight);
                                          column("Chapter", &GoodsRow::chapter);
                                          column("Requirement", &GoodsRow::requirement);
                                          column("Least", &GoodsRow::least);
                                      },
                                      {.repeated = Repeated::Collect}};
const ServerSheet<ResStoreInfo> stores{"StoreInfo", &DescribeStore};
const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSheet<HeroColorNeeds> ranks{"HeroColorDef", &DescribeColorNeeds<HeroColorNeeds>};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSheet<ResAwakening> awakenings{"Awakening", &DescribeAwakening};
const ServerSetting<std::string> kRefreshCosts{"StoreManualRefreshCost", ""}, kEventCurrency{"DefaultEventCurrency", ""};

std::int64_t OwnSecond(const Player& player) { return timesOfDay::On(DaysOf(player), Now()); } // by the player's clock

int ChapterOf(const Player& player)
{
    int chapter = 1;
    for (const CampaignRecord& node : player.Get<MSG_PLAYER_DATA_RSP>().campaignHistory)
        if (const std::string name(node.name); node.score > 0 && name.starts_with('C')) // "C12_E3"
            chapter = std::max(chapter, Parse<int>(name.substr(1, name.find('_') - 1)).value_or(1));
    return chapter;
}

// The equipment that the `most` best heroes need for the rank after `ahead` others, without what the player already has.
std::vector<std::string> MissingPieces(const Player& player, int ahead, std::size_t most)
{
    std::vector<MemHero> best;
    for (const MsgHeroInfo& hero : player.Get<MSG_PLAYER_DATA_RSP>().heroInfo)
        if (hero.heroInfo->state == HERO_STATE_READY) best.push_back(*hero.heroInfo);
    std::ranges::stable_sort(best, std::greater(), &PowerOf);
    if (best.size() > most) best.resize(most);
    std::vector<std::string> missing; // one entry for each hero that lacks it
    std::map<std::string, int> needed;
    for (const MemHero& hero : best)
        for (const std::string& piece : ranks.Get(heroes.Get(hero.id).heroColorPromotionID, hero.colorRank + ahead).items) {
            const bool isWorn = ahead == 0 && Contains(hero.ingredients, piece, &HeroIngredient::item);
            if (!isWorn && !player.Has({{.thing = GameItem, .count = ++needed[piece], .key = piece}})) missing.push_back(piece);
        }
    return missing;
}

struct Draw
{
    const Player& player;
    int seed;
    int drawn = 0;
    std::vector<std::string> pieces;

    std::size_t Next(std::size_t below)
    {
        return std::min(below - 1, static_cast<std::size_t>(Chance(seed, ++drawn) * static_cast<float>(below)));
    }
    // Equipment for the wanted rank, or for the one after it if nothing else is missing.
    std::optional<std::string> NextPiece(int ahead)
    {
        constexpr std::size_t kTeam = 5, kAll = 100;
        for (const auto& [rank, most] : {std::pair{ahead, kTeam}, {ahead, kAll}, {ahead + 1, kTeam}, {ahead + 1, kAll}}) {
            std::vector<std::string> missing = MissingPieces(player, rank, most);
            for (const std::string& piece : pieces)
                if (const auto known = std::ranges::find(missing, piece); known != missing.end()) missing.erase(known);
            if (!missing.empty()) return pieces.emplace_back(missing[Next(missing.size())]);
        }
        return {};
    }
    std::optional<StoreGoods> Make(const GoodsRow& row)
    {
        StoreGoods goods{.currency = GlobalConfig::ParseContainEnum<GameThing>(row.currency), .price = row.price};
        if (row.requirement != NoRequirement)
            goods.requirement = RequirementInfo{.type = row.requirement, .intParams = {row.least}};
        const int ahead = row.thing == "Piece" ? 0 : row.thing == "LaterPiece" ? 1 : -1;
        if (ahead >= 0) {
            const auto piece = NextPiece(ahead);
            if (!piece) return {};
            goods.goods = GameThingInfo{.thing = GameItem, .count = 1, .key = *piece};
            goods.price = row.price * items.Get(*piece).value;
        } else if (const auto thing = GlobalConfig::ParseContainEnum<GameThing>(row.thing); thing != GameNone) {
            goods.goods = GameThingInfo{.thing = thing, .count = row.amount};
        } else {
            const GameThing kind = heroes.Find(row.thing) ? GameHero : items.Find(row.thing) ? GameItem : GameTroop;
            goods.goods = GameThingInfo{.thing = kind, .count = row.amount, .key = row.thing};
        }
        return goods;
    }
};

// False for the stones of a hero who has all stars, for the shards of an awakening that the hero already has, and for letters
// that the player's runes don't need.
bool IsOfUse(const Player& player, const std::string& thing)
{
    constexpr std::string_view kStone = "Stone_";
    const MemHero* owner = thing.starts_with(kStone) ? FindHero(player, thing.substr(kStone.size())) : nullptr;
    if (owner && owner->star >= HERO_MAX_STAR) return false;
    const ResAwakening* awakening = FindIn(awakenings.Rows(), thing, &ResAwakening::awakeninScrollShard);
    const MemHero* hero = awakening ? FindHero(player, awakening->heroId) : nullptr;
    return !(hero && Contains(hero->awakening->awakenings, awakening->awakeningType)) && !LacksBoundRuneFor(player, thing);
}

std::vector<StoreGoods> DrawGoods(const Player& player, const std::string& store, int seed)
{
    std::map<int, std::vector<const GoodsRow*>> slots;
    const int chapter = ChapterOf(player);
    for (const GoodsRow* row : goodsRows.FindAll(store))
        if (row->chapter <= chapter && IsOfUse(player, row->thing)) slots[row->slot].push_back(row);
    std::vector<StoreGoods> goods;
    Draw draw{player, seed, 0, {}};
    for (const auto& [slot, rows] : slots) {
        int total = 0;
        for (const GoodsRow* row : rows) total += row->weight;
        auto left = static_cast<int>(draw.Next(static_cast<std::size_t>(std::max(total, 1))));
        for (const GoodsRow* row : rows)
            if ((left -= row->weight) < 0) {
                auto ware = draw.Make(*row);
                const auto* instead = ware ? nullptr : FindIn(rows, [](const GoodsRow* other) { return other->weight == 0; });
                if (instead) ware = draw.Make(**instead);
                if (ware) goods.push_back(std::move(*ware));
                break;
            }
    }
    return goods;
}

Store& Kept(Player& player, const std::string& name)
{
    auto& all = player.World().Change<PlayerStores>(player.Id()).stores;
    auto* known = FindIn(all, name, &Store::name);
    return known ? *known : all.emplace_back(Store{.name = name});
}

// The store's current state, with new goods if they are due.
Store& Current(Player& player, const ResStoreInfo& row)
{
    Store& store = Kept(player, row.storeName);
    const std::int64_t own = OwnSecond(player), ahead = own - Now();
    if (row.IsTriggerMerchant()) {
        if (store.autoRefreshTime == 0) store.merchantSlot = -1;
        return store;
    }
    const auto& times = row.IsTimeMerchant() ? row.arriveTime : row.autoRefreshTime;
    const std::int64_t begun = timesOfDay::Last(times, own);
    const std::int64_t since = begun == timesOfDay::kNever ? 1000 : (begun - ahead) * 1000;
    if (!DaysOf(player).IsToday(store.manualRefreshTime / 1000)) store.manualRefreshTimes = 0;
    if (store.autoRefreshTime < since || store.goods.empty()) {
        store.autoRefreshTime = since;
        store.goods = DrawGoods(player, row.storeName, static_cast<int>(since / 1000));
        if (store.watchAdState == REWARDED) store.watchAdState = NOT_WATCHED;
    }
    return store;
}

const Handler<MSG_STORE_UPDATE_REQ> update = [](Player& player, const MsgStoreUpdateReq& request) {
    const ResStoreInfo* row = stores.Find(request.name);
    if (!row) return player.Refuse(INCOMPLETE_CONFIG);
    player.Send<MSG_STORE_UPDATE_RSP>({.store = Current(player, *row)});
};

// Goods that differ from the present ones, of which some may be sold. None if the store has no others.
std::optional<std::vector<StoreGoods>> OtherGoods(const Player& player, const Store& store, int seed)
{
    const std::string present = Write(Store{.goods = store.goods});
    constexpr int kTries = 20;
    for (int i = 0; i < kTries; ++i) {
        Store other{.goods = DrawGoods(player, std::string(store.name), seed + i)};
        if (Write(other) != present) return std::move(other.goods);
    }
    return {};
}

const Handler<MSG_STORE_REFRESH_REQ> refresh = [](Player& player, const MsgStoreRefreshReq& request) {
    const ResStoreInfo* row = stores.Find(request.name);
    const auto costs = Split(kRefreshCosts.Get(), ';');
    if (!row || !row->manualRefreshable || costs.empty()) return player.Refuse(INCOMPLETE_CONFIG);
    Store& store = Current(player, *row);
    const auto place = std::min(static_cast<std::size_t>(int(store.manualRefreshTimes)), costs.size() - 1);
    const int seed = Now() + store.manualRefreshTimes + 1;
    auto goods = OtherGoods(player, store, seed);
    if (!goods) return player.Refuse(STORE_EVENT_CAN_NOT_REFRESH);
    if (!player.Take({{.thing = GameGemCurrency, .count = Parse<int>(costs[place]).value_or(0)}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    store.manualRefreshTimes += 1;
    store.manualRefreshTime = NowMilliseconds();
    store.goods = std::move(*goods);
    player.Send<MSG_STORE_REFRESH_RSP>({.store = store});
};

bool MayBuy(const Player& player, const StoreGoods& goods)
{
    if (!goods.requirement.Has() || goods.requirement->intParams.empty()) return true;
    const int least = goods.requirement->intParams.front();
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    switch (goods.requirement->type) {
    case MiniBossPiontReach:
        return player.World().Get<Dares>(player.Id()).miniPoints >= least;
    case PvpRatingReach:
        return data.rating >= least;
    case SiegeRatingReach:
        return data.siegeInfo->rating >= least;
    default:
        return true;
    }
}

// An event's own money is an item.
GameThingInfo PriceOf(const StoreGoods& goods)
{
    if (goods.currency == GameEventCurrency) return {.thing = GameItem, .count = goods.price, .key = kEventCurrency.Get()};
    return {.thing = goods.currency, .count = goods.price};
}

const Handler<MSG_STORE_BUY_REQ> buy = [](Player& player, const MsgStoreBuyReq& request) {
    const ResStoreInfo* row = stores.Find(request.name);
    if (!row) return player.Refuse(INCOMPLETE_CONFIG);
    Store& store = Kept(player, row->storeName);
    const auto place = static_cast<std::size_t>(std::max<int>(request.goodsIndex, 0));
    const bool isGone = row->IsTimeMerchant() && store.autoRefreshTime / 1000 + row->keepTime <= Now();
    if (isGone) return player.Refuse(STORE_EVENT_NOT_AVAILABLE);
    if (place >= store.goods.size()) return player.Refuse(STORE_GOODS_NOT_FOUND);
    if (store.goods[place].sold) return player.Refuse(STORE_GOODS_BEEN_SOLD);
    const StoreGoods goods = store.goods[place];
    const bool isFree = row->adsBuy && store.watchAdState == WATCHED;
    if (!MayBuy(player, goods) || (!isFree && !player.Has({PriceOf(goods)}))) return player.Refuse(NOT_ENOUGH_ITEM);
    player.Send<MSG_STORE_BUY_RSP>({.name = request.name, .goodsIndex = request.goodsIndex});
    player.Give({*goods.goods}); // throws if it can't be given; then nothing is paid
    if (isFree)
        store.watchAdState = REWARDED;
    else
        player.Take({PriceOf(goods)});
    store.goods[place].sold = true;
};

// After a video, one ware is free. The next video counts when the goods have changed.
const Handler<MSG_WATCH_AD_REQ> watched = [](Player& player, const MsgWatchAdReq& request) {
    const ResStoreInfo* row = stores.Find(request.store);
    if (!row || !row->adsBuy) return player.Refuse(INCOMPLETE_CONFIG);
    Store& store = Current(player, *row);
    if (store.watchAdState == WATCHED || store.watchAdState == REWARDED) return player.Refuse(WATCH_AD_TIME_NOT_COOLDOWN);
    store.watchAdState = WATCHED;
    player.Send<MSG_WATCH_AD_RSP>({.store = store});
};

// Items for awakenings and offices can be bought directly on the hero's screen.
const ServerSheet<ResCommander> soloOffices{"SoloCommanderInfo", &DescribeCommander},
    teamOffices{"TeamCommanderInfo", &DescribeCommander};

std::optional<GameThingInfo> ShardPriceOf(const std::string& item)
{
    for (const ResAwakening& row : awakenings.Rows())
        if (row.awakeninScrollShard == item) return GameThingInfo{.thing = row.buyShardCurrency, .count = row.buyShardPrice};
    for (const auto* offices : {&soloOffices, &teamOffices})
        for (const ResCommander& row : offices->Rows())
            if (row.itemId == item) return GameThingInfo{.thing = row.buyShardCurrency, .count = row.buyShardPrice};
    return {};
}

const Handler<MSG_SPECIAL_ITEM_BUY_REQ> special = [](Player& player, const MsgSpecialItemBuy& request) {
    auto price = ShardPriceOf(request.itemId);
    const int count = request.count;
    if (!price || price->count < 1 || count < 1 || count > 1000) return player.Refuse(INCOMPLETE_CONFIG);
    price->count = price->count * count;
    if (!player.Take({*price})) return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    player.Send<MSG_SPECIAL_ITEM_BUY_RSP>({.itemId = request.itemId, .count = count});
    player.Give({{.thing = GameItem, .count = count, .key = request.itemId}});
};

// ---- merchants

const InPlayerData merchants{[](Player& player, MsgPlayerDataRsp& data) {
    for (const ResStoreInfo& row : stores.Rows())
        if (row.IsTimeMerchant()) data.timeMerchant.push_back(Current(player, row));
}};

constexpr const char* kTrader = "CampaignTriggerMerchant";

// The landing places are counted from 0. Null: there is nothing to sell.
const Store* Land(Player& player, const std::string& merchant, int place)
{
    std::vector<StoreGoods> goods = stores.Find(merchant) ? DrawGoods(player, merchant, Now()) : std::vector<StoreGoods>();
    if (goods.empty()) return nullptr;
    Store& store = Kept(player, merchant);
    store.autoRefreshTime = NowMilliseconds();
    store.merchantSlot = place;
    store.goods = std::move(goods);
    return &store;
}

// A trader met on the campaign's map, who comes to the city for ten minutes.
const Visitor trader{Visitor::Trader, [](Player& player, const ResCampaignInfo&) {
                         // Many sweeps in one request can call the trader several times, but it lands only once.
                         if (Kept(player, kTrader).autoRefreshTime == NowMilliseconds()) return true;
                         const Store* store = Land(player, kTrader, 0);
                         if (store) player.Send<MSG_STORE_UPDATE_RSP>({.store = *store});
                         return store != nullptr;
                     }};
} // namespace

bool Follow(Player& player, const std::string& merchant)
{
    constexpr int kHour = 3600;
    for (const ResStoreInfo& row : stores.Rows()) {
        if (!row.IsTriggerMerchant() || row.storeName == kTrader) continue;
        const int rests = row.storeName == merchant ? row.triggerCD * kHour : row.keepTime;
        if (Kept(player, row.storeName).autoRefreshTime / 1000 + rests > Now()) return false;
    }
    const ResStoreInfo* own = stores.Find(merchant);
    return own && ServerRandom(0, 100) < own->triggerChance && Land(player, merchant, 1);
}

} // namespace kelmor::practice
