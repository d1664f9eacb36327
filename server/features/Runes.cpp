#include "server/features/Runes.h"

#include "collection/heroes/HeroRows.h"
#include "collection/runes/RunePower.h"
#include "collection/runes/RuneRows.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Random.h"
#include "server/Sheet.h"

#include <algorithm>

// Runes: on and off, better, sold, bound to a hero for good, and the sets that are kept for later.
namespace kelmor::practice
{

namespace
{

const ServerSheet<RuneStatsDef> stats{"RuneStatsDef", &DescribeRuneStat};
// The number by which attributes refer to a stat.
struct StatSerial
{
    std::string name;
    int serial = 0;
};
const ServerSheet<StatSerial> serials{"HeroStatsInfo", [](Columns<StatSerial>& column) {
                                          column("Stats Name", &StatSerial::name);
                                          column("Serial Number", &StatSerial::serial).Key();
                                      }};
// What a new rune can be. The stars of "RuneGen" are the server's secret; "RuneMainStat" defines the main attributes of each
// slot.
struct Recipe
{
    std::string id;
    std::vector<std::string> sets, slots; // one of them each
    int minStar = 1, maxStar = 1;
};
const ServerSheet<Recipe> recipes{"RuneGen", [](Columns<Recipe>& column) {
                                      column("Template Id", &Recipe::id).Key();
                                      column("Set", &Recipe::sets, ';');
                                      column("Slot", &Recipe::slots, ';');
                                      column("Min Star", &Recipe::minStar);
                                      column("Max Star", &Recipe::maxStar);
                                  }};
struct MainStat
{
    std::string slot, stat;
};
const ServerSheet<MainStat> mainStats{"RuneMainStat",
                                      [](Columns<MainStat>& column) {
                                          column("Slot", &MainStat::slot).Needed().Key();
                                          column("ID", &MainStat::stat).Needed();
                                      },
                                      {.repeated = Repeated::Collect}};
const ServerSheet<ResRuneStatRoll> rolls{"RuneStatRoll", &DescribeRuneStatRoll, {.repeated = Repeated::Collect}};
const ServerSetting<bool> kMayRoll{"EnableRuneRoll", false}, kMayExpand{"RuneSlotExpandEnable", false};
const ServerSetting<int> kRollLeast{"RuneRollStepMin", 2}, kRollMost{"RuneRollStepMax", 18},
    kRollGold{"RuneRollGoldCost", 500000}, kRollGems{"RuneRollGemCost", 5000}, kRollGoldTickets{"RuneRollGoldTicketCost", 1},
    kRollGemTickets{"RuneRollGemTicketCost", 1};
const ServerSetting<std::string> kGoldTicket{"RuneGoldRollTicketName", "GoldRollTicket"},
    kGemTicket{"RuneGemRollTicketName", "GemRollTicket"};
const ServerSetting<int> kExpandLimit{"RuneSlotExpandLimit", 10}, kExpandCount{"RuneSlotExpandCount", 50},
    kExpandPrice{"RuneSlotExpandPrice", 1000};
const ServerSheet<RuneSetDef> sets{"RuneSetDef", &DescribeRuneSet};
const ServerSheet<RuneHeroPower> weights{"HeroRunePower", &DescribeRuneHeroPower};
const ServerSheet<HeroDef> defs{"HeroDef", &DescribeHero};
const ServerSheet<RuneBonusAttach> attaches{"RuneBonusAttach", &DescribeRuneBonusAttach};
const ServerSheet<RuneStarCap> caps{"RuneStarCap", &DescribeRuneStarCap};
const ServerSheet<RuneRankPrice> upgrades{"RuneUpgradeCost", &DescribeRuneUpgradeCost},
    sales{"RuneSellStarBase", &DescribeRuneSellValue};
const ServerSetting<int> kBagSize{"RuneBagSize", 0}, kFreePresets{"RunePresetFreeCount", 5},
    kMostPresets{"RunePresetMaxCount", 10}, kGemUnlockScale{"GemUnlockScale", 100}, kBindQty{"RuneBindMainQty", 4},
    kUnbindCost{"RuneUnbindCost", 450000}, kRebindCost{"NewRunePresetLoadCostBase", 1};
const ServerSetting<std::string> kUnbindTicket{"RuneUnbindTicketName", "RuneUnbindTicket"},
    kRebindTicket{"RuneLoadItemTicket", "BindRuneLoadTicket"};
const ServerSheet<RuneRemoveCost> removals{"RuneRemoveCost", &DescribeRuneRemoveCost};

constexpr std::size_t kRunesOfAHero = RUNE_SLOT_RIGHT_LOWER;

using Runes = std::vector<Rune>;
struct Place
{
    Runes* runes = nullptr;
    std::size_t index = 0;
    MemHero* wearer = nullptr;
    explicit operator bool() const { return runes != nullptr; }
    Rune& operator*() const { return (*runes)[index]; }
    Rune* operator->() const { return &**this; }
};

Place PlaceIn(Runes& runes, int id, MemHero* wearer = nullptr)
{
    const auto rune = std::ranges::find(runes, id, &Rune::id);
    if (rune == runes.end()) return {};
    return {&runes, static_cast<std::size_t>(rune - runes.begin()), wearer};
}

// Finds a rune in the bag or on a hero.
Place FindOwn(Player& player, int id)
{
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    if (const Place inBag = PlaceIn(data.runes, id)) return inBag;
    for (MsgHeroInfo& hero : data.heroInfo)
        if (const Place worn = PlaceIn(hero.heroInfo.Make().runes, id, &hero.heroInfo.Make())) return worn;
    return {};
}

Place Find(Player& player, int id)
{
    const Place place = FindOwn(player, id);
    if (!place) player.Refuse(SYSTEM);
    return place;
}

Rune Take(const Place& place)
{
    Rune rune = std::move(*place);
    place.runes->erase(place.runes->begin() + static_cast<std::ptrdiff_t>(place.index));
    return rune;
}

const Handler<MSG_HERO_CHANGE_RUNE_REQ> wear = [](Player& player, const MsgHeroChangeRuneReq& request) {
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    auto* found = FindIn(data.heroInfo, [&](const MsgHeroInfo& hero) { return hero.heroInfo->id == request.hero; });
    if (!found) return player.Refuse(HERO_NOT_FOUND);
    Runes& worn = found->heroInfo.Make().runes;
    if (request.location == RUNE_SLOT_NONE) {
        const Place place = PlaceIn(worn, request.id);
        const bool fits = RunesFit(static_cast<int>(data.runes.size()), RuneBagOf(player), 1, request.isReplace);
        if (!place || !fits) return player.Refuse(SYSTEM);
        const int cost = request.isReplace ? 0 : removals.Get(place->star).cost;
        if (!player.Take({{.thing = GameGoldCurrency, .count = cost}})) return player.Refuse(NOT_ENOUGH_GOLD);
        data.runes.push_back(Take(place));
        return;
    }
    const Place place = PlaceIn(data.runes, request.id);
    if (!place || place->slot != request.location || Contains(worn, place->slot, &Rune::slot)) return player.Refuse(SYSTEM);
    const bool isOthers = !place->soulBind.Get().empty() && place->soulBind != request.hero;
    if (isOthers && !player.Take({{.thing = GameItem, .count = kRebindCost, .key = kRebindTicket.Get()}}))
        return player.Refuse(NOT_ENOUGH_ITEM);
    Rune rune = Take(place);
    if (isOthers) rune.soulBind = request.hero;
    const RuneSetDef& set = sets.Get(rune.setSerial);
    const int stars = rune.star;
    worn.push_back(std::move(rune));
    const auto ofSet = std::ranges::count(worn, set.setSerialNo, &Rune::setSerial);
    Did(player, {.kind = GAME_EVENT_TYPE_EQUIPRUNE, .id = set.set, .level = stars, .won = ofSet >= set.bonusRequire});
};

std::string StatId(const RuneAttr& attribute)
{
    return serials.Get(attribute.attrSerial).name + (attribute.isPercent ? "_%" : "");
}

RuneAttr Attribute(int index, const RuneStatsDef& stat, int qty)
{
    const auto* row = FindIn(serials.Rows(), stat.keyName, &StatSerial::name);
    return {.index = index, .attrSerial = row->serial, .qty = qty, .isPercent = stat.isPercent};
}

// A rank makes the main attribute stronger; some also unlock another or, if that was there from birth, make one of the others
// stronger.
const Handler<MSG_RUNE_POWER_UP_REQ> powerUp = [](Player& player, const MsgRunePowerUpReq& request) {
    const Place rune = Find(player, request.id);
    if (!rune) return;
    const int next = rune->colorRank + 1;
    if (next > caps.Get(rune->star).rankCap) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameGoldCurrency, .count = upgrades.Get(next).Of(rune->star)}}))
        return player.Refuse(NOT_ENOUGH_GOLD);
    rune->colorRank = next;
    for (RuneAttr& attribute : rune->attrs)
        if (attribute.index == 0) {
            const RuneStatsDef& stat = stats.Get(rune->star, StatId(attribute));
            attribute.qty += next == RUNE_MAX_COLORRANK ? stat.ultimateGrowth : stat.growth;
        }
    if (const auto* bonus = FindIn(attaches.Rows(), next, &RuneBonusAttach::colorRank)) {
        if (rune->attach < bonus->attach) {
            rune->attach = bonus->attach;
        } else if (const int grown = ServerRandom(1, rune->attach + 1); grown < static_cast<int>(rune->attrs.size())) {
            RuneAttr& attribute = rune->attrs[static_cast<std::size_t>(grown)];
            const RuneStatsDef& stat = stats.Get(rune->star, StatId(attribute));
            attribute.qty += ServerRandom(stat.bonusMin, stat.bonusMax + 1);
        }
    }
    player.Send<MSG_RUNE_POWER_UP_RSP>({.id = rune->id, .rune = *rune});
    Did(player, {.kind = GAME_EVENT_TYPE_UPGRADERUNE, .level = next});
};

const Handler<MSG_FAVORITE_RUNE_REQ> like = [](Player& player, const MsgFavoriteRuneReq& request) {
    if (request.favorite && !Find(player, Parse<int>(request.runeId.Get()).value_or(0))) return;
    auto& runes = player.Change<MSG_FAVORITE_RUNE_RSP>().runes.Make().runes;
    std::erase(runes, request.runeId.Get());
    if (request.favorite) runes.push_back(request.runeId);
    player.Send<MSG_FAVORITE_RUNE_RSP>(player.Get<MSG_FAVORITE_RUNE_RSP>());
};

// ---- bound for good

const Handler<MSG_RUNE_SOUL_BIND_REQ> bind = [](Player& player, const MsgRuneSoulBindReq& request) {
    const Place rune = Find(player, request.runeId);
    if (!rune) return;
    const bool mayBe = rune->star == RUNE_MAX_STAR && rune->colorRank == RUNE_MAX_COLORRANK && rune->soulBind.Get().empty();
    if (!mayBe || !rune.wearer || rune.wearer->id != request.heroId) return player.Refuse(SYSTEM);
    rune->soulBind = request.heroId;
    const int lucky = ServerRandom(1, rune->attach + 1); // of the others one grows, too
    for (RuneAttr& attribute : rune->attrs) {
        if (attribute.index != 0 && attribute.index != lucky) continue;
        const int more = attribute.index == 0 ? static_cast<int>(kBindQty) : ServerRandom(1, kBindQty + 1);
        attribute.qty += more;
        rune->bindQtys.push_back({.index = attribute.index, .qty = more});
    }
    player.Send<MSG_RUNE_SOUL_BIND_RSP>({.runeId = rune->id, .result = true, .rune = *rune, .heroId = request.heroId});
};

const Handler<MSG_RUNE_SOUL_UNBIND_REQ> unbind = [](Player& player, const MsgRuneSoulUnbindReq& request) {
    const Place rune = Find(player, request.runeId);
    if (!rune) return;
    if (rune->soulBind.Get().empty()) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameItem, .count = 1, .key = kUnbindTicket.Get()}}) &&
        !player.Take({{.thing = GameGoldCurrency, .count = kUnbindCost}}))
        return player.Refuse(NOT_ENOUGH_GOLD);
    for (const BindQty& bound : rune->bindQtys)
        for (RuneAttr& attribute : rune->attrs)
            if (attribute.index == bound.index) attribute.qty -= bound.qty;
    rune->bindQtys.clear();
    rune->soulBind = {};
    player.Send<MSG_RUNE_SOUL_UNBIND_RSP>({.runeId = rune->id, .result = true, .rune = *rune, .heroId = request.heroId});
};

// Proposes a new value for an attribute, which the player can accept or reject.
const Handler<MSG_RUNE_STAT_ROLL_REQ> roll = [](Player& player, const MsgRuneStatRollReq& request) {
    const Place rune = Find(player, request.runeId);
    if (!rune) return;
    if (request.isConfirm) {
        auto* now = FindIn(rune->attrs, rune->rollTemp->index, &RuneAttr::index);
        if (!rune->rollTemp.Has() || !now) return player.Refuse(RUNE_ROLL_STAT_FAILED);
        if (!request.needReroll) *now = rune->rollTemp;
        rune->rollTemp = {};
        player.Send<MSG_RUNE_STAT_ROLL_RSP>({.rune = *rune, .result = true, .heroId = request.heroId});
        return;
    }
    // Uses the original attribute, because improvements by binding are lost when the rune is released.
    const auto* born = FindIn(rune->initialAttribute, request.stateIndex, &RuneAttr::index);
    const auto ways = born ? rolls.FindAll(serials.Get(born->attrSerial).name) : std::vector<const ResRuneStatRoll*>();
    if (!kMayRoll || rune->soulBind.Get().empty() || request.stateIndex < 1 || request.stateIndex > rune->attach ||
        Contains(rune->bindQtys, request.stateIndex, &BindQty::index) || ways.empty())
        return player.Refuse(RUNE_ROLL_STAT_FAILED);
    const bool useGem = request.useGem;
    const GameThingInfo cost = request.useTicket ? GameThingInfo{.thing = GameItem,
                                                                 .count = useGem ? kRollGemTickets : kRollGoldTickets,
                                                                 .key = useGem ? kGemTicket.Get() : kGoldTicket.Get()}
                                                 : GameThingInfo{.thing = useGem ? GameGemCurrency : GameGoldCurrency,
                                                                 .count = useGem ? kRollGems : kRollGold};
    if (!player.Take({cost})) return player.Refuse(useGem ? PLAYER_GEM_CURRENCY_NOT_ENOUGH : NOT_ENOUGH_GOLD);
    const ResRuneStatRoll& way = *ways[static_cast<std::size_t>(ServerRandom(0, static_cast<int>(ways.size())))];
    const int most = useGem ? std::min<int>(born->qty + way.statMax, kRollMost) : int(born->qty);
    rune->rollTemp = Attribute(request.stateIndex, stats.Get(rune->star, way.canRollStat), ServerRandom(kRollLeast, most + 1));
    player.Send<MSG_RUNE_STAT_ROLL_RSP>(
        {.rune = *rune, .result = false, .index = request.stateIndex, .heroId = request.heroId});
};

// ---- more room

const Handler<MSG_SLOT_EXPAND_REQ> expand = [](Player& player) {
    const int times = kExpandCount > 0 ? player.Get<MSG_PLAYER_DATA_RSP>().runeSlotAdded / kExpandCount : 0;
    if (!kMayExpand || times >= kExpandLimit) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameGemCurrency, .count = kExpandPrice * (times + 1)}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
    data.runeSlotAdded += kExpandCount;
    player.Send<MSG_SLOT_EXPAND_RSP>({.slotExpandCount = data.runeSlotAdded, .gmValue = data.gemCurrency});
};

// ---- kept for later

const Handler<MSG_SAVE_PRESET_RUNE_REQ> savePreset = [](Player& player, const MsgSavePresetRuneReq& request) {
    const RunePreset& preset = *request.presetRune;
    DataRunePreset& all = player.Change<MSG_PLAYER_DATA_RSP>().runePresetData.Make();
    if (preset.index < 1 || preset.index > std::max<int>(kFreePresets, all.totalIndex) || preset.runeId.size() > kRunesOfAHero)
        return player.Refuse(SYSTEM);
    std::erase_if(all.runePresets, [&](const RunePreset& other) { return other.index == preset.index; });
    all.runePresets.push_back(preset);
    player.Send<MSG_SAVE_PRESET_RUNE_RSP>({.presetRune = preset});
};

const Handler<MSG_UPDATE_PRESET_RUNE_NAME_REQ> namePreset = [](Player& player, const MsgUpdatePresetRuneNameReq& request) {
    auto& presets = player.Change<MSG_PLAYER_DATA_RSP>().runePresetData.Make().runePresets;
    auto* preset = FindIn(presets, request.index, &RunePreset::index);
    if (!preset) return player.Refuse(SYSTEM);
    preset->soltName = request.name;
    player.Send<MSG_UPDATE_PRESET_RUNE_NAME_RSP>({.index = request.index, .name = request.name});
};

const Handler<MSG_UNLCOK_RUNE_PRESET_REQ> unlockPreset = [](Player& player, const MsgUnlockPresetRuneReq& request) {
    DataRunePreset& all = player.Change<MSG_PLAYER_DATA_RSP>().runePresetData.Make();
    const int open = std::max<int>(kFreePresets, all.totalIndex);
    if (request.totalIndex != open || open >= kMostPresets) return player.Refuse(SYSTEM);
    if (!player.Take({{.thing = GameGemCurrency, .count = kGemUnlockScale * (open - kFreePresets + 1)}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    player.Change<MSG_PLAYER_DATA_RSP>().runePresetData.Make().totalIndex = open + 1;
    player.Send<MSG_UNLCOK_RUNE_PRESET_RSP>({.totalIndex = open + 1});
};

const Handler<MSG_LOAD_PRESET_RUNE_REQ> loadPreset = [](Player& player, const MsgLoadPresetRuneReq& request) {
    DataRunePreset& all = player.Change<MSG_PLAYER_DATA_RSP>().runePresetData.Make();
    const auto* preset = FindIn(all.runePresets, request.loadIndex, &RunePreset::index);
    if (!preset) return player.Refuse(SYSTEM);
    all.loadTwice += 1;
    player.Send<MSG_LOAD_PRESET_RUNE_RSP>({.loadTwice = all.loadTwice, .preset = *preset});
};

} // namespace

std::optional<Rune> MakeRune(std::string_view which, const std::function<int(int)>& chance)
{
    const Recipe* recipe = recipes.Find(which);
    if (!recipe) return {};
    const auto any = [&](const auto& list) -> const auto& { return list[static_cast<std::size_t>(chance(int(list.size())))]; };
    const std::string &set = any(recipe->sets), &slot = any(recipe->slots);
    Rune rune{.id = 1000 + chance(1'000'000'000),
              .setSerial = std::ranges::find(sets.Rows(), set, &RuneSetDef::set)->setSerialNo,
              .slot = Parse<RuneSlot>(slot).value_or(RUNE_SLOT_LEFT),
              .colorRank = 1,
              .star = recipe->minStar + chance(recipe->maxStar - recipe->minStar + 1)};

    const RuneStatsDef& main = stats.Get(rune.star, any(mainStats.FindAll(slot))->stat);
    rune.attrs.push_back(Attribute(0, main, main.baseValue));
    std::vector<const RuneStatsDef*> others;
    for (const RuneStatsDef& stat : stats.Rows())
        if (stat.star == rune.star && stat.id != main.id) others.push_back(&stat);
    for (int i = 1; i <= RUNE_MAX_ATTACH; ++i) {
        const RuneStatsDef* stat = any(others);
        std::erase(others, stat);
        rune.attrs.push_back(Attribute(i, *stat, stat->bonusMin + chance(stat->bonusMax - stat->bonusMin + 1)));
    }
    // One in four has an additional attribute, and the corresponding rank.
    const auto next = [&] { return attaches.Get(rune.attach + 1).colorRank; };
    while (rune.attach < RUNE_MAX_ATTACH && next() <= caps.Get(rune.star).rankCap && chance(4) == 0) {
        rune.colorRank = next();
        rune.attach += 1;
    }
    rune.attrs.front().qty += main.growth * (rune.colorRank - 1);
    rune.bornAttach = rune.attach;
    rune.initialAttribute = rune.attrs;
    return rune;
}

int RuneBagOf(const Player& player) { return kBagSize + player.Get<MSG_PLAYER_DATA_RSP>().runeSlotAdded; }

float RuneFactorOf(const MemHero& hero)
{
    const std::string specialization = defs.Get(hero.id).Specialization;
    return RuneFactor(
        hero.runes, [](const Rune& rune, const RuneAttr& attribute) { return stats.Get(rune.star, StatId(attribute)).id; },
        [](int serial) -> const RuneSetDef& { return sets.Get(serial); },
        [&](const std::string& stat) {
            const RuneHeroPower* row = weights.Find(stat);
            return row ? row->Of(specialization) : 1;
        });
}

bool LacksBoundRuneFor(const Player& player, std::string_view item)
{
    if (item != kUnbindTicket.Get() && item != kRebindTicket.Get()) return false;
    const auto hasBound = [](const Runes& runes) {
        return std::ranges::any_of(runes, [](const Rune& rune) { return !rune.soulBind.Get().empty(); });
    };
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    return !hasBound(data.runes) &&
           std::ranges::none_of(data.heroInfo, [&](const MsgHeroInfo& hero) { return hasBound(hero.heroInfo->runes); });
}

std::optional<int> TakeRune(Player& player, std::string_view id)
{
    const auto number = Parse<int>(id);
    const Place rune = number ? PlaceIn(player.Change<MSG_PLAYER_DATA_RSP>().runes, *number) : Place();
    if (!rune) return {};
    const int worth = sales.Get(rune->colorRank).Of(rune->star);
    Take(rune);
    return worth;
}

namespace
{
bool SellFromChest(Player& player, std::string_view id)
{
    std::vector<GameThingInfo>& things = player.Change<MSG_PLAYER_DATA_RSP>().crusader.Make().chestToOpen.Make().rewards;
    const auto rune = std::ranges::find_if(
        things, [&](const GameThingInfo& thing) { return thing.rune.Has() && std::to_string(thing.rune->id) == id; });
    if (rune == things.end()) return false;
    const int gold = sales.Get(rune->rune->colorRank).Of(rune->rune->star);
    things.erase(rune);
    player.Give({{.thing = GameGoldCurrency, .count = gold}});
    return true;
}
} // namespace

bool SellRunes(Player& player, const MsgSellItemReq& request)
{
    const auto& run = player.Get<MSG_PLAYER_DATA_RSP>().crusader;
    if (request.fromTocChest.Get()) return run.Has() && run->chestToOpen.Has() && SellFromChest(player, request.id);
    std::vector<std::string> ids = request.mutiSellList;
    if (ids.empty()) ids.push_back(request.id);
    const auto find = [&](const std::string& id) {
        const auto number = Parse<int>(id);
        return number ? FindOwn(player, *number) : Place();
    };
    for (const std::string& id : ids)
        if (!find(id)) return false;
    int gold = 0;
    for (const std::string& id : ids)
        if (const Place rune = find(id)) {
            gold += sales.Get(rune->colorRank).Of(rune->star);
            Take(rune);
        }
    player.Give({{.thing = GameGoldCurrency, .count = gold}});
    return true;
}

} // namespace kelmor::practice
