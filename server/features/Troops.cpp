#include "server/features/Troops.h"

#include "collection/heroes/HeroRows.h"
#include "collection/items/ItemRows.h"
#include "collection/units/Ladder.h"
#include "collection/units/ProgressRows.h"
#include "engine/Find.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Random.h"
#include "server/Sheet.h"
#include "server/World.h"
#include "server/features/Heroes.h"

// Development and assignment of troops. The client has already applied most changes; the server checks them with the same
// rules.
namespace kelmor::practice
{

namespace
{

const ServerSheet<TroopOverrideData> kinds{"TroopUpgradeDef", &DescribeTroop};
const ServerSheet<TroopStarInfo> stars{"TroopStarInfo", &DescribeTroopStar};
const ServerSheet<TroopSellValue> sales{"TroopSellValue", &DescribeTroopSale, {.repeated = Repeated::First}};
const ServerSheet<UnitExpRow> levels{"TroopExp", &DescribeUnitExp};
const ServerSheet<ResAbilityRoll> rolls{"AbilityRoll", &DescribeAbilityRoll, {.tab = "Roll", .repeated = Repeated::Collect}};
const ServerSheet<HeroDef> heroes{"HeroDef", &DescribeHero};
const ServerSheet<ItemDef> items{"ItemDef", &DescribeItem};
const ServerSetting<int> kUsualTacit{"DefaultTroopTacitValue", 50}, kUsualTacitCap{"DefaultTroopTacitMaxValue", 50},
    kHighestTacit{"TroopTacitMaxValue", 150}, kFoodPerStar{"TroopUnassignResourceCount", 5},
    kRollPrice{"TroopRollPrice", 20000};
const ServerSetting<bool> kHasTacit{"EnableTroopTacitSystem", false};
const ServerSetting<std::string> kWildcard{"WildCardTroopStone", ""}, kCatalyst{"Troop Catalyst Item", "TroopCatalyst"},
    kUsualType{"DefaultTroopType", "Atlantean"};

const Ladder ladder{[](int level) {
    const UnitExpRow* row = levels.Find(level);
    return row ? row->exp : 0;
}};

std::vector<TroopInfo>& Owned(Player& player) { return player.Change<MSG_PLAYER_DATA_RSP>().troops; }

// Null after refusing the request if there is no such troop.
TroopInfo* Find(Player& player, std::string_view index)
{
    auto* troop = FindIn(Owned(player), index, [](const TroopInfo& one) { return one.index.Get(); });
    if (troop) return troop;
    player.Refuse(TROOP_NOT_FOUND);
    return nullptr;
}
TroopInfo* FindSummoned(Player& player, std::string_view index)
{
    TroopInfo* troop = Find(player, index);
    if (!troop || troop->unlock) return troop;
    player.Refuse(TROOP_TYPE_LOCKED);
    return nullptr;
}

GameThingInfo Items(std::string_view item, int count) { return {.thing = GameItem, .count = count, .key = item}; }

// The highest number that the player's troops have ever had. Numbers aren't used again, because teams and defences keep them.
int HighestNumber(Player& player)
{
    int highest = player.World().Get<TroopNumbers>(player.Id()).last;
    for (const TroopInfo& troop : player.Get<MSG_PLAYER_DATA_RSP>().troops)
        highest = std::max(highest, Parse<int>(std::string(troop.index)).value_or(0));
    return highest;
}

TroopInfo& Add(Player& player, const TroopOverrideData& kind)
{
    return Owned(player).emplace_back(TroopInfo{.type = kind.Name,
                                                .star = kind.DefaultStarRating,
                                                .level = 1,
                                                .colorRank = 1,
                                                .index = std::to_string(HighestNumber(player) + 1),
                                                .unlock = false});
}

// Adds a locked troop for each kind without any, so that stones can summon it. Returns those added.
std::vector<TroopInfo> AddMissingKinds(Player& player)
{
    std::vector<TroopInfo> added;
    for (const TroopOverrideData& kind : kinds.Rows())
        if (kind.Name != kUsualType.Get() &&
            !FindIn(player.Get<MSG_PLAYER_DATA_RSP>().troops, [&](const TroopInfo& one) { return one.type == kind.Name; }))
            added.push_back(Add(player, kind));
    return added;
}
const BeforeEntry missingKinds{[](Player& player) {
    AddMissingKinds(player);
    for (TroopInfo& troop : Owned(player)) // accounts of earlier versions have troops without an ability
        if (troop.unlock && troop.index != kDefaultTroopIndex) Join(troop);
}};

// ---- growth

const Handler<MSG_TROOP_SUMMON_REQ> summon = [](Player& player, const MsgTroopSummonReq& request) {
    TroopInfo* troop = Find(player, request.index);
    if (!troop) return;
    const int needed = stars.Get(troop->star).unlockCost;
    if (troop->unlock || troop->stoneValue < needed) return player.Refuse(TROOP_TYPE_LOCKED);
    Join(*troop);
    troop->stoneValue -= needed;
    player.Send<MSG_TROOP_SUMMON_RSP>({.result = true, .newTroop = *troop});
};

const Handler<MSG_TROOP_IMPROVE_STAR_REQ> improveStar = [](Player& player, const MsgTroopImproveStarReq& request) {
    TroopInfo* troop = FindSummoned(player, request.troopId);
    if (!troop) return;
    const int needed = stars.Get(troop->star + 1).cost;
    if (troop->star >= TROOP_MAX_STAR || needed < 1 || troop->stoneValue < needed) return player.Refuse(TROOP_FEE_NOT_DEFINE);
    ++troop->star;
    troop->stoneValue -= needed;
};

const Handler<MSG_TROOP_UPGRADE_REQ> drink = [](Player& player, const MsgTroopUpgradeReq& request) {
    TroopInfo* troop = FindSummoned(player, request.index);
    if (!troop) return;
    const int count = request.itemCount;
    const ItemDef& item = items.Get(request.itemId);
    if (!item.IsExpItem() || item.exp < 1 || count < 1) return player.Refuse(TROOP_EXP_ITEM_NOT_CORRECT);
    if (!player.Take({Items(item.id, count)})) return player.Refuse(NOT_ENOUGH_ITEM);
    const auto gain = static_cast<int>(std::min<std::int64_t>(std::int64_t{item.exp} * count, 1'000'000'000));
    const int highest = std::min<int>(player.Get<MSG_PLAYER_DATA_RSP>().level, TROOP_MAX_LEVEL);
    const Height now = ladder.Climb({troop->level, troop->exp}, gain, highest, Ladder::OneShort);
    const bool isHigher = now.step > troop->level;
    troop->level = now.step;
    troop->exp = now.exp;
    player.Send<MSG_TROOP_UPGRADE_RSP>({.index = troop->index, .levelup = isHigher, .lv = troop->level, .exp = troop->exp});
};

const Handler<MSG_TROOP_TACIT_UPGRADE_REQ> bond = [](Player& player, const MsgTroopTacitUpgradeReq& request) {
    TroopInfo* troop = FindSummoned(player, request.troopId);
    if (!troop) return;
    const int count = request.itemCount;
    const ItemDef& item = items.Get(request.itemId);
    const bool isCap = RaisesTacitCap(item.id);
    if (!item.IsTroopTacitItem() || item.exp < 1 || count < 1 || troop->heroId.empty() ||
        RoomForTacit(*troop, isCap, kHighestTacit) <= (count - 1) * std::int64_t{item.exp})
        return player.Refuse(TROOP_EXP_CHECK_FAIL);
    if (!player.Take({Items(item.id, count)})) return player.Refuse(NOT_ENOUGH_ITEM);
    AddTacit(*troop, isCap, item.exp * count, kHighestTacit);
    player.Send(MSG_TROOP_TACIT_UPGRADE_RSP);
};

// ---- another basic ability

const Handler<MSG_TROOP_ABILITY_ROLL_REQ> roll = [](Player& player, const MsgTroopAbilityRollReq& request) {
    TroopInfo* troop = FindSummoned(player, request.troopId);
    if (!troop) return;
    auto options = rolls.FindAll(kinds.Get(troop->type).LevelAbility);
    std::erase_if(options, [now = LevelAbilityOf(*troop)](const ResAbilityRoll* one) { return one->abilityRoll == now; });
    int sum = 0;
    for (const ResAbilityRoll* option : options) sum += std::max(option->rollWeight, 0);
    if (sum < 1 || !troop->levelAbilityRoll.empty()) return player.Refuse(TROOP_ABILITY_ROLL_FAILED);
    if (!player.Take({Items(kCatalyst.Get(), 1)}) && !player.Take({{.thing = GameGoldCurrency, .count = kRollPrice}}))
        return player.Refuse(TROOP_CATALYST_NOT_OWNED);
    int drawn = ServerRandom(0, sum);
    const auto* chosen =
        FindIn(options, [&](const ResAbilityRoll* option) { return (drawn -= std::max(option->rollWeight, 0)) < 0; });
    troop->levelAbilityRoll = (*chosen)->abilityRoll;
    player.Send<MSG_TROOP_ABILITY_ROLL_RSP>({.troopId = troop->index, .abilityRolled = troop->levelAbilityRoll});
};

const Handler<MSG_TROOP_ABILITY_ROLL_CHOOSE_REQ> choose = [](Player& player, const MsgTroopAbilityRollChooseReq& request) {
    TroopInfo* troop = FindSummoned(player, request.troopId);
    if (!troop) return;
    const std::string now = LevelAbilityOf(*troop);
    if (troop->levelAbilityRoll.empty() || (request.abilityChoose != troop->levelAbilityRoll && request.abilityChoose != now))
        return player.Refuse(TROOP_ABILITY_ROLL_FAILED);
    troop->levelAbility = request.abilityChoose;
    troop->levelAbilityRoll.Clear();
    player.Send(MSG_TROOP_ABILITY_ROLL_CHOOSE_RSP);
};

// ---- assignment to heroes

const Handler<MSG_TROOP_BINDIN_HERO_REQ> bind = [](Player& player, const MsgTroopBindinHeroReq& request) {
    TroopInfo* troop = FindSummoned(player, request.troopIndex);
    if (!troop) return;
    MemHero* known = FindHero(player, request.heroId);
    if (!known || troop->index == kDefaultTroopIndex) return player.Refuse(HERO_NOT_FOUND);
    MemHero& hero = *known;
    const bool isHis = troop->heroId == hero.id;
    if (request.assign == isHis) return player.Refuse(TROOP_UNASSIGN_FAIL);
    if (request.assign && (!troop->heroId.empty() || kinds.Get(troop->type).type != heroes.Get(hero.id).type))
        return player.Refuse(TROOP_ALREADY_ASSIGN);

    MsgTroopBindinHeroRsp answer;
    auto* before = FindIn(Owned(player), hero.id, [](const TroopInfo& one) { return one.heroId; });
    if (before) {
        const int food = before->freeUnassign ? 0 : kFoodPerStar * before->star;
        if (!player.Take({{.thing = GameFoodCurrency, .count = food}})) return player.Refuse(NOT_ENOUGH_FOOD);
        before->heroId.Clear();
        before->tacitValue.Clear();
        before->tacitMaxValue.Clear();
        answer.troopInfo.push_back(*before);
    }
    hero.troopId = 0;
    if (request.assign) {
        const auto* bond = FindIn(troop->tacitInfos, hero.id, &TroopTacitInfo::heroId);
        troop->heroId = hero.id;
        troop->tacitValue = kUsualTacit.Get();
        troop->tacitMaxValue = bond ? bond->tacitMaxValue : kUsualTacitCap.Get();
        hero.troopId = Parse<int>(std::string(troop->index)).value_or(0);
        answer.troopInfo.push_back(*troop);
    }
    answer.memHero = {hero};
    player.Send<MSG_TROOP_BINDIN_HERO_RSP>(std::move(answer));
};

const Handler<MSG_FAVORITE_TROOP_REQ> love = [](Player& player, const MsgFavoriteTroopReq& request) {
    if (request.favorite && !FindSummoned(player, request.troopId)) return player.Refuse(SYSTEM);
    auto& loved = player.Change<MSG_FAVORITE_TROOP_RSP>().troop.Make().troopId;
    std::erase(loved, std::string(request.troopId));
    if (request.favorite) loved.emplace_back(request.troopId);
    player.Send<MSG_FAVORITE_TROOP_RSP>(player.Get<MSG_FAVORITE_TROOP_RSP>());
};

// ---- letting them go

std::vector<GameThingInfo> Sell(Player& player, const std::vector<std::string>& indices)
{
    std::vector<GameThingInfo> rewards;
    const auto& loved = player.Get<MSG_FAVORITE_TROOP_RSP>().troop->troopId;
    for (const std::string& index : indices) {
        const TroopInfo* troop = FindSummoned(player, index);
        if (!troop) return {};
        if (!troop->heroId.empty() || index == kDefaultTroopIndex || Contains(loved, index) ||
            std::ranges::count(indices, index) > 1) {
            player.Refuse(TROOP_SELL_FAILED);
            return {};
        }
        rewards.push_back(Items("Stone_" + std::string(troop->type), sales.Get(troop->star).count + troop->stoneValue));
    }
    player.World().Change<TroopNumbers>(player.Id()).last = HighestNumber(player);
    std::erase_if(Owned(player), [&](const TroopInfo& troop) { return Contains(indices, std::string(troop.index)); });
    player.Give(rewards);
    if (auto added = AddMissingKinds(player); !added.empty()) player.Send<MSG_TROOP_UPDATE_RSP>({.updates = std::move(added)});
    return rewards;
}

const Handler<MSG_SELL_TROOP_REQ> sell = [](Player& player, const MsgSellTroopReq& request) {
    if (const auto rewards = Sell(player, {std::string(request.sellIndex)}); !rewards.empty())
        player.Send<MSG_SELL_TROOP_RSP>({.sellIndex = request.sellIndex, .rewards = rewards.front()});
};
const Handler<MSG_SELL_MULTI_TROOP_REQ> sellMany = [](Player& player, const MsgSellMultiTroopReq& request) {
    if (auto rewards = Sell(player, request.sellIndex); !rewards.empty())
        player.Send<MSG_SELL_MULTI_TROOP_RSP>({.sellIndex = request.sellIndex, .rewards = std::move(rewards)});
};

const Handler<MSG_TROOP_UPDATE_REQ> everybody = [](Player& player) {
    player.Send<MSG_TROOP_UPDATE_RSP>({.updates = Owned(player)});
};

} // namespace

std::string LevelAbilityOf(const TroopInfo& troop)
{
    return troop.levelAbility.empty() ? kinds.Get(troop.type).LevelAbility : std::string(troop.levelAbility);
}

const TroopInfo& Enlist(Player& player, const TroopOverrideData& kind)
{
    auto* locked = FindIn(Owned(player), [&](const TroopInfo& one) { return one.type == kind.Name && !one.unlock; });
    TroopInfo& troop = locked ? *locked : Add(player, kind);
    Join(troop);
    return troop;
}

const TroopInfo* RaiseStar(Player& player, std::string_view index, int count)
{
    auto* troop = FindIn(Owned(player), index, [](const TroopInfo& one) { return one.index.Get(); });
    if (!troop) return nullptr;
    troop->star = std::min(troop->star + count, TROOP_MAX_STAR);
    return troop;
}

void GrowCloser(Player& player, std::vector<ResultHero>& winners)
{
    std::vector<TroopInfo> closer;
    for (ResultHero& winner : winners) {
        auto* troop = FindIn(Owned(player), winner.hero->id, [](const TroopInfo& one) { return one.heroId; });
        if (!kHasTacit || !troop) continue;
        winner.lastTacit = troop->tacitValue;
        if (RoomForTacit(*troop, false, kHighestTacit) < 1) continue;
        AddTacit(*troop, false, 1, kHighestTacit);
        closer.push_back(*troop);
    }
    if (!closer.empty()) player.Send<MSG_TROOP_UPDATE_RSP>({.updates = std::move(closer)});
}

void GiveStones(Player& player, const MsgUseWildcardStoneReq& request)
{
    TroopInfo* troop = Find(player, request.heroDefId);
    if (!troop) return;
    const ItemDef& item = items.Get(request.item);
    const bool isItsOwn = item.IsStone() && item.HeroId() == troop->type,
               isWildcard = !item.id.empty() && item.id == kWildcard.Get();
    const int count = request.count,
              needed = troop->unlock ? stars.Get(troop->star + 1).cost : stars.Get(troop->star).unlockCost;
    if (!(isItsOwn || (isWildcard && troop->unlock)) || count < 1 || count > needed - troop->stoneValue)
        return player.Refuse(TROOP_EXP_CHECK_FAIL);
    if (!player.Take({Items(item.id, count)})) return player.Refuse(NOT_ENOUGH_ITEM);
    troop->stoneValue += count;
}

} // namespace kelmor::practice
