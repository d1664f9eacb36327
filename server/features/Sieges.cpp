#include "battle/SiegeRows.h"
#include "collection/troops/TroopIds.h"
#include "engine/Find.h"
#include "engine/Numbers.h"
#include "engine/Random.h"
#include "engine/Text.h"
#include "proto/battle.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Fights.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/People.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

// Sieges: production, guards and raids. Stores, shields and raids are calculated from the clock at each request. Players raid
// only their own rivals, and are raided only by these.
namespace kelmor::practice
{

namespace
{

const ServerSheet<SiegeBuildingInfo> rows{"SiegeBuilding", &DescribeSiegeBuilding};
const ServerSheet<SiegeTiersInfo> tiers{"SiegeTiers", &DescribeSiegeTier, {.repeated = Repeated::Collect}};
const ServerSetting<bool> kEnabled{"SiegeEnable", false};
const ServerSetting<int> kLevel{"SiegeUnlockLevel", 0}, kRefreshCost{"SiegeRefreshCost", 0}, kRaidTime{"SiegeRaidTime", 1800},
    kFortressRisk{"SiegeFortressTotalLootRate", 0}, kCitadelRisk{"SiegeCitadelLootRate", 0};
const ServerSetting<std::string> kNode{"SiegeUnlockNode", ""};
const ServerSetting<std::string> kScene{"Siege Scene", ""}, kLoot{"SiegeVictoryLootPrefix", ""},
    kLootRatings{"SiegeVictoryLootSuffix", ""};

constexpr int kFirstRating = 800, kWhole = 10'000;
constexpr std::size_t kOffered = 5, kKept = 20;
constexpr std::int64_t kHour = 3'600'000, kWarning = 300'000; // ms

const MsgPlayerDataRsp& DataOf(const Player& player) { return player.Get<MSG_PLAYER_DATA_RSP>(); }
const SiegeInfo& CityOf(const Player& player) { return *DataOf(player).siegeInfo; }
SiegeInfo& ChangeCity(Player& player) { return player.Change<MSG_PLAYER_DATA_RSP>().siegeInfo.Make(); }
bool HasCity(const Player& player) { return !CityOf(player).buildings.empty(); }

const SiegeBuilding* Find(const std::vector<SiegeBuilding>& buildings, SiegeBuildingType type)
{
    return FindIn(buildings, type, &SiegeBuilding::type);
}
SiegeBuilding* FindOwn(Player& player, SiegeBuildingType type)
{
    return const_cast<SiegeBuilding*>(Find(ChangeCity(player).buildings, type));
}
const SiegeBuildingInfo& RowOf(const SiegeBuilding& building) { return rows.Get(building.type, building.level); }
int StoreOf(const SiegeBuilding& building) { return GetResourceAmount(building, RowOf(building), NowMilliseconds()); }

// Sets the start of production so that the present guards would have produced this amount.
void SetStore(SiegeBuilding& building, int amount)
{
    building.produceTime = NowMilliseconds() - std::int64_t{amount} * 1000 * GetResourceRate(building, RowOf(building));
}

int HeldBy(const Player& player)
{
    const auto& held = DataOf(player).resources;
    return held.size() > ResSiegeCurrency ? held[ResSiegeCurrency] : 0;
}
int RoomOf(const Player& player)
{
    const SiegeBuilding* citadel = Find(CityOf(player).buildings, SIEGE_BUILDING_CITADEL);
    return citadel ? std::max(RowOf(*citadel).obsidianCapacity - HeldBy(player), 0) : 0;
}

// Leaves out the history, for which there is a separate request.
SiegeInfo Told(const Player& player)
{
    SiegeInfo info = CityOf(player);
    info.attackHistory.clear();
    info.defendHistory.clear();
    return info;
}
void Tell(Player& player)
{
    if (HasCity(player)) player.Send<MSG_SIEGE_INFO_RSP>({.info = Told(player)});
}

// ---- when a player gets access

void Open(Player& player)
{
    if (!kEnabled || DataOf(player).level < kLevel || HasCity(player) || !IsPlayed(player)) return;
    if (!HasWon(player, kNode.Get())) return;
    SiegeInfo& city = ChangeCity(player);
    city.rating = kFirstRating;
    city.buildings = {{.type = SIEGE_BUILDING_CITADEL, .level = 1}, {.type = SIEGE_BUILDING_FORTRESS1, .level = 1}};
    PostFrom("Aldo", player, {.title = "MAIL/SIEGE_OPENS", .text = "MAIL/SIEGE_OPENS_TEXT"});
}
const BeforeEntry early{&Open}; // for players who had reached the node before
const Counter opens{[](Player& player, const Happening& deed) {
    const bool isStep = deed.kind == GAME_EVENT_TYPE_PLAYERLEVEL || deed.kind == GAME_EVENT_TYPE_CAMPAIGN;
    if (!isStep || HasCity(player)) return;
    Open(player);
    Tell(player);
}};

// ---- the player's own city

const Handler<MSG_SIEGE_INFO_REQ> info = [](Player& player) {
    if (!HasCity(player)) return player.Refuse(SIEGE_CANNOT_SIEGE);
    Tell(player);
};

const Handler<MSG_SIEGE_BUILD_REQ> build = [](Player& player, const MsgSiegeBuildReq& request) {
    const auto& buildings = CityOf(player).buildings;
    const SiegeBuilding* known = Find(buildings, request.type);
    const bool mayBegin = request.type > SIEGE_BUILDING_CITADEL && Find(buildings, SiegeBuildingType(request.type - 1));
    if (!known && !mayBegin) return player.Refuse(SIEGE_BUILDING_INVALID);
    const SiegeBuildingInfo* next = rows.Find(request.type, known ? known->level + 1 : 1);
    if (!next) return player.Refuse(SIEGE_BUILD_LEVEL_MAX);
    if (!player.Take({{.thing = GameGoldCurrency, .count = next->goldCost},
                      {.thing = GameGemCurrency, .count = next->gemCost},
                      {.thing = GameSiegeCurrency, .count = next->obsidianCost}}))
        return player.Refuse(NOT_ENOUGH_SIEGE_CURRENCY);
    SiegeBuilding* building = FindOwn(player, request.type);
    if (!building)
        building = &ChangeCity(player).buildings.emplace_back(SiegeBuilding{.type = request.type, .level = 1});
    else {
        const int store = StoreOf(*building);
        building->level = next->level;
        SetStore(*building, store);
    }
    player.Send<MSG_SIEGE_BUILD_RSP>({.building = *building});
};

// Moves a building's obsidian to the citadel, as far as there is room. Returns the amount.
int Gather(Player& player, SiegeBuilding& building)
{
    const int store = StoreOf(building), taken = std::min(store, RoomOf(player));
    SetStore(building, store - taken);
    if (taken > 0) {
        SiegeInfo& city = ChangeCity(player);
        city.totalSiegeCurrency += taken;
        player.Surprise({{.thing = GameSiegeCurrency, .count = taken}}); // the client doesn't count it itself
    }
    return taken;
}

const Handler<MSG_SIEGE_GATHER_REQ> gather = [](Player& player, const MsgSiegeGatherReq& request) {
    if (request.buildings.size() > CityOf(player).buildings.size()) return player.Refuse(SYSTEM);
    if (RoomOf(player) < 1) return player.Refuse(SIEGE_CURRENCY_FULLED);
    MsgSiegeGatherRsp& answer = player.Send<MSG_SIEGE_GATHER_RSP>({});
    for (const SiegeBuildingType type : request.buildings) {
        SiegeBuilding* building = type == SIEGE_BUILDING_CITADEL ? nullptr : FindOwn(player, type);
        if (!building) continue;
        Gather(player, *building);
        answer.buildings.push_back(*building);
    }
};

// A hero, a tower or special soldiers can guard only one building.
ErrorCode Check(const Player& player, SiegeBuildingType type, const DefenderInfo& guards, const SiegeBuildingInfo& row)
{
    const bool hasTower = guards.tower.Has() && !guards.tower->type.empty(), hasTroop = FindTroop(player, guards.defTroop);
    const std::size_t most = static_cast<std::size_t>(std::max(row.heroes, 0));
    if (guards.heros.size() > most) return SIEGE_BUILDING_HERO_OVER_LIMIT;
    if (hasTower && row.towers < 1) return SIEGE_BUILDING_TOWER_OVER_LIMIT;
    if (!MayDefend(player, guards, most)) return SYSTEM;
    for (const SiegeBuilding& other : CityOf(player).buildings) {
        if (other.type == type) continue;
        const DefenderInfo& there = *other.defender;
        for (const ProxyDefHero& hero : there.heros)
            if (Contains(guards.heros, hero.id, &ProxyDefHero::id)) return SIEGE_HERO_USED_ALREADY;
        if (hasTroop && guards.defTroop != "0" && there.defTroop == guards.defTroop) return SIEGE_TROOP_USED_ALREADY;
        if (hasTower && there.tower->type == guards.tower->type && there.tower->donatedOwner == guards.tower->donatedOwner)
            return SIEGE_TOWER_USED_ALREADY;
    }
    return NONE;
}

const Handler<MSG_SIEGE_SAVE_DEFENDER_TEAM_REQ> guard = [](Player& player, const MsgSiegeSaveDefenderTeamReq& request) {
    const SiegeBuilding* known = Find(CityOf(player).buildings, request.building);
    if (!known) return player.Refuse(SIEGE_BUILDING_INVALID);
    if (const ErrorCode trouble = Check(player, request.building, *request.defender, RowOf(*known)); trouble != NONE)
        return player.Refuse(trouble);
    SiegeBuilding& building = *FindOwn(player, request.building);
    if (request.defender->heros.empty()) Gather(player, building); // an empty building produces nothing
    const int store = StoreOf(building);
    building.defender = request.defender;
    SetStore(building, store);
    SiegeInfo& city = ChangeCity(player);
    city.power = 0;
    for (const SiegeBuilding& one : city.buildings) city.power += PowerOf(DefendersOf(player, *one.defender));
    player.Send<MSG_SIEGE_SAVE_DEFENDER_TEAM_RSP>({.building = request.building, .defender = building.defender});
    Tell(player); // since when it digs
};

// ---- the cities of others

struct OtherCity
{
    std::vector<SiegeBuilding> buildings;
    std::vector<MemHero> heroes;
    int power = 0, loot = 0;
};

// The rival's own heroes, and then those of the player's other rivals.
std::vector<MemHero> ArmyOf(Player& player, const Player& rival)
{
    std::vector<MemHero> army;
    const auto join = [&](const Player& one) {
        for (const MsgHeroInfo& hero : DataOf(one).heroInfo)
            if (!Contains(army, hero.heroInfo->id, &MemHero::id)) army.push_back(hero.heroInfo);
    };
    join(rival);
    for (const Player* other : Rivals(player)) join(*other);
    return army;
}

// The rival's city grows with the player's own. Its stores change every hour.
OtherCity CityOfRival(Player& player, const Player& rival)
{
    constexpr std::array<std::pair<int, int>, 4> kCells{{{2, 0}, {1, 0}, {3, 0}, {2, 1}}}; // rows and columns
    OtherCity city;
    const std::vector<MemHero> army = ArmyOf(player, rival);
    const int hour = Now() / 3600, whose = NumberOf(rival);
    std::vector<SiegeBuildingType> types{SIEGE_BUILDING_FORTRESS1, SIEGE_BUILDING_FORTRESS2, SIEGE_BUILDING_FORTRESS3,
                                         SIEGE_BUILDING_FORTRESS4};
    types.resize(std::clamp<std::size_t>(CityOf(player).buildings.size(), 3, 5) - 1);
    types.push_back(SIEGE_BUILDING_CITADEL); // guarded by the heroes that are left
    for (const SiegeBuildingType type : types) {
        const SiegeBuilding* own = Find(CityOf(player).buildings, type);
        SiegeBuilding building{.type = type, .level = own ? own->level : 1};
        const SiegeBuildingInfo& row = RowOf(building);
        DefenderInfo& guards = building.defender.Make();
        for (int i = 0; i < row.heroes && city.heroes.size() < army.size(); ++i) {
            const MemHero& hero = army[city.heroes.size()];
            const auto [line, column] = kCells.at(static_cast<std::size_t>(i));
            guards.heros.push_back({.id = hero.id, .row = line, .column = column});
            building.defenderPower += PowerOf(hero);
            city.heroes.push_back(hero);
        }
        const float full = 0.5f + Chance(hour, whose, type) / 2;
        building.resource = static_cast<int>(full * static_cast<float>(row.obsidianCapacity));
        building.lootRes = static_cast<int>(std::int64_t{building.resource} *
                                            (type == SIEGE_BUILDING_CITADEL ? kCitadelRisk : kFortressRisk) / kWhole);
        city.power += building.defenderPower;
        city.loot += building.lootRes;
        city.buildings.push_back(std::move(building));
    }
    std::ranges::sort(city.buildings, {}, [](const SiegeBuilding& one) { return static_cast<int>(one.type); });
    return city;
}

// Raises the rating of a rival to what its strength is worth beside the player's.
void CatchUp(Player& rival, const Player& player)
{
    const int least = std::max(std::max<int>(CityOf(player).rating, kFirstRating) + (PercentOf(rival, player) - 97) * 8, 600);
    if (CityOf(rival).rating < least) ChangeCity(rival).rating = least;
}

// A rival gets its rating when the player first meets it. From then on it changes by raids, and catches up once the week is
// paid: a rival that the player has overtaken stays behind until then.
std::vector<Player*> RivalsOf(Player& player)
{
    std::vector<Player*> rivals = Rivals(player);
    for (Player* rival : rivals)
        if (CityOf(*rival).rating < 1) CatchUp(*rival, player);
    return rivals;
}

int FoodFor(const Player& player, const Player& rival) { return std::clamp(10 + (PercentOf(rival, player) - 88), 10, 30); }

bool IsRaiding(const Player& player)
{
    const SiegeInfo& city = CityOf(player);
    return city.attack.Has() && city.attack->state == SIEGE_ATTACK_INPROCESS;
}

// While a player is being raided, the raider sees the city as it was at the start: these guards fight, and this is paid.
OtherCity CitySeenBy(Player& player, const Player& rival)
{
    if (!IsRaiding(player) || CityOf(player).attack->opponentId != rival.Id()) return CityOfRival(player, rival);
    const SiegeAttack& raid = *CityOf(player).attack;
    OtherCity city{.buildings = raid.opponentBuildings, .heroes = raid.opponentHeroes};
    for (const SiegeBuilding& building : city.buildings) {
        city.power += building.defenderPower;
        city.loot += building.lootRes;
    }
    return city;
}

SiegeOpponentInfo CardOf(Player& player, const Player& rival)
{
    const MsgPlayerDataRsp& data = DataOf(rival);
    OtherCity city = CitySeenBy(player, rival);
    SiegeOpponentInfo card{.userId = rival.Id(),
                           .name = data.name,
                           .level = data.level,
                           .rating = CityOf(rival).rating,
                           .cost = FoodFor(player, rival),
                           .power = city.power,
                           .portrait = data.portrait,
                           .buildings = std::move(city.buildings),
                           .portraitFrame = data.portraitFrame,
                           .resource = city.loot};
    if (!data.allianceName.empty()) card.allianceName = data.allianceName;
    for (const MemHero& hero : city.heroes) card.heros.push_back(InfoOf(hero));
    return card;
}

// Fills the list of opponents. Rivals with a shield and those that the player has just seen come last.
void Offer(Player& player, const std::vector<std::string>& seen = {})
{
    std::vector<Player*> free = RivalsOf(player);
    std::vector<std::string>& offered = ChangeCity(player).opponents;
    // An account that was copied from another server names people who don't exist here.
    std::erase_if(offered, [&](const std::string& id) { return !Contains(free, id, &Player::Id); });
    std::erase_if(free, [&](const Player* rival) { return Contains(offered, rival->Id()); });
    const int now = Now();
    std::ranges::stable_sort(free, {}, [&](const Player* rival) {
        const bool isLater = CityOf(*rival).shieldTime > NowMilliseconds() || Contains(seen, rival->Id());
        return (isLater ? 1 : 0) + Chance(now, NumberOf(*rival));
    });
    for (const Player* rival : free)
        if (offered.size() < kOffered) offered.push_back(rival->Id());
}

// Includes the opponent of a running raid, who may not be on offer: revenge is possible on any raider.
void TellOpponents(Player& player)
{
    std::vector<std::string> ids = CityOf(player).opponents;
    if (IsRaiding(player) && !Contains(ids, CityOf(player).attack->opponentId))
        ids.insert(ids.begin(), CityOf(player).attack->opponentId);
    MsgSiegeOpponentListRsp answer;
    for (const std::string& id : ids)
        if (const Player* other = player.Other(id)) answer.opponents.push_back(CardOf(player, *other));
    player.Send<MSG_SIEGE_OPPONENT_LIST_RSP>(std::move(answer));
}

const Handler<MSG_SIEGE_OPPONENT_LIST_REQ> opponents = [](Player& player, const MsgSiegeOpponentListReq& request) {
    if (!HasCity(player)) return player.Refuse(SIEGE_CANNOT_SIEGE);
    std::vector<std::string> seen;
    if (request.refresh) {
        if (!player.Take({{.thing = GameGoldCurrency, .count = kRefreshCost}})) return player.Refuse(NOT_ENOUGH_GOLD);
        seen = std::exchange(ChangeCity(player).opponents, {});
    }
    Offer(player, seen);
    TellOpponents(player);
};

// ---- a raid

BattleInfoPlayer CitySideOf(const Player& player, int power, int change)
{
    BattleInfoPlayer side = SideOf(player, power, change);
    side.rating = CityOf(player).rating;
    return side;
}
CombatEndSiegePlayerData EndOf(const Player& player, int change)
{
    const MsgPlayerDataRsp& data = DataOf(player);
    return {.name = data.name,
            .level = data.level,
            .portrait = data.portrait,
            .portraitFrame = data.portraitFrame,
            .orgRating = CityOf(player).rating,
            .ratingOffset = change};
}
void Remember(std::vector<SiegeBattleHistory>& list, SiegeBattleHistory raid)
{
    list.insert(list.begin(), std::move(raid));
    if (list.size() > kKept) list.resize(kKept);
}
SiegeBattleHistory* FindRaid(Player& player, std::int64_t battleId)
{
    for (SiegeBattleHistory& raid : ChangeCity(player).defendHistory)
        for (const SingleSiegeBattle& fight : raid.battles)
            if (fight.common->battleId == battleId) return &raid;
    return nullptr;
}
void ChangeRating(Player& player, int change)
{
    SiegeInfo& city = ChangeCity(player);
    city.rating = std::max(city.rating + change, 0);
}

// The running raid's entry in the history has the same end time. Null if there is none yet.
SiegeBattleHistory* EntryOf(Player& player)
{
    SiegeInfo& city = ChangeCity(player);
    const bool isKnown = !city.attackHistory.empty() && city.attackHistory[0].endTime == city.attack->endTime;
    return isKnown ? &city.attackHistory[0] : nullptr;
}

void EndRaid(Player& player, bool isWon)
{
    SiegeInfo& city = ChangeCity(player);
    SiegeAttack& raid = city.attack.Make();
    Player* other = player.Other(raid.opponentId);
    const int change = isWon ? raid.ratingWinGain.Get() : -raid.ratingLoseLost,
              theirs = isWon ? -raid.ratingWinLost : raid.ratingLoseGain.Get();
    if (SiegeBattleHistory* entry = EntryOf(player)) {
        entry->endTime = NowMilliseconds();
        entry->result = isWon ? CombatResult_Victory : CombatResult_Defeat;
        entry->lootRes = raid.lootRes;
        entry->attacker.Make().ratingChange = change;
        entry->defender.Make().ratingChange = theirs;
    }
    raid.state = isWon ? SIEGE_ATTACK_END : SIEGE_ATTACK_FAILED;
    if (other) {
        ChangeRating(*other, theirs);
        ChangeCity(*other).shieldTime = NowMilliseconds() + 4 * kHour;
    }
    ChangeRating(player, change);
}

const Handler<MSG_SIEGE_ATTACK_REQ> attack = [](Player& player, const MsgSiegeAttackReq& request) {
    if (!HasCity(player)) return player.Refuse(SIEGE_CANNOT_SIEGE);
    if (IsRaiding(player)) {
        if (NowMilliseconds() < CityOf(player).attack->endTime) return player.Refuse(SIEGE_ATTACK_IN_PROCESS);
        EndRaid(player, false);
    }
    Player* other = player.Other(request.opponentId);
    SiegeBattleHistory* avenged = nullptr;
    if (request.revengeBattleId.Has() && request.revengeBattleId > 0) {
        avenged = FindRaid(player, request.revengeBattleId);
        if (!avenged || avenged->opponentId != request.opponentId) return player.Refuse(SIEGE_BATTLE_HISTORY_NOT_FOUND);
        if (avenged->hasBeenRevenged) return player.Refuse(SIEGE_CANT_REVENGE_TWICE);
    } else if (!Contains(CityOf(player).opponents, request.opponentId))
        return player.Refuse(SIEGE_OPPONENT_NOT_FOUND);
    if (!other) return player.Refuse(SIEGE_OPPONENT_NOT_FOUND);
    if (!player.Take({{.thing = GameFoodCurrency, .count = FoodFor(player, *other)}})) return player.Refuse(NOT_ENOUGH_FOOD);
    if (avenged) avenged->hasBeenRevenged = true;
    // The opponent of the last raid stays on the list with the result until the next raid starts.
    if (CityOf(player).attack.Has() && CityOf(player).attack->opponentId != other->Id())
        std::erase(ChangeCity(player).opponents, CityOf(player).attack->opponentId);
    OtherCity city = CityOfRival(player, *other);
    const int harder = std::clamp(PercentOf(*other, player) - 100, -12, 12);
    ChangeCity(player).attack = SiegeAttack{.opponentId = other->Id(),
                                            .ratingWinGain = 18 + harder,
                                            .ratingWinLost = 18 + harder,
                                            .ratingLoseLost = 10 - harder / 2,
                                            .ratingLoseGain = 10 - harder / 2,
                                            .state = SIEGE_ATTACK_INPROCESS,
                                            .endTime = NowMilliseconds() + std::int64_t{kRaidTime} * 1000,
                                            .lootRes = 0,
                                            .opponentBuildings = std::move(city.buildings),
                                            .opponentHeroes = std::move(city.heroes),
                                            .revengeBattleId = request.revengeBattleId};
    player.Send<MSG_SIEGE_ATTACK_RSP>({.attack = CityOf(player).attack});
    TellOpponents(player); // the city may have changed since the client saw it
};

const Handler<MSG_SIEGE_REVENGE_REQ> revenge = [](Player& player, const MsgSiegeRevengeReq& request) {
    const SiegeBattleHistory* raid = FindRaid(player, request.battleId);
    const Player* other = raid ? player.Other(raid->opponentId) : nullptr;
    if (!other) return player.Refuse(SIEGE_BATTLE_HISTORY_NOT_FOUND);
    if (raid->hasBeenRevenged) return player.Refuse(SIEGE_CANT_REVENGE_TWICE);
    player.Send<MSG_SIEGE_REVENGE_RSP>({.opponent = CardOf(player, *other)});
};

const Handler<MSG_SIEGE_RETREAT_REQ> retreat = [](Player& player) {
    if (!IsRaiding(player)) return player.Refuse(SIEGE_ATTACK_NOT_START);
    const SiegeAttack raid = *CityOf(player).attack;
    const Player* other = player.Other(raid.opponentId);
    MsgSiegeRetreatRsp answer{.siegeSelf = EndOf(player, -raid.ratingLoseLost), .lootRes = raid.lootRes};
    if (other) answer.siegeOpponent = EndOf(*other, raid.ratingLoseGain);
    EndRaid(player, false);
    player.Send<MSG_SIEGE_RETREAT_RSP>(std::move(answer));
    Tell(player);
};

// ---- its fights

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    if (!IsRaiding(player) || NowMilliseconds() >= CityOf(player).attack->endTime) return SIEGE_ATTACK_NOT_START;
    const SiegeAttack& raid = *CityOf(player).attack;
    const SiegeBuilding* building = Find(raid.opponentBuildings, request.siegeOpponentBuilding);
    if (raid.opponentId != request.siegeOpponentId) return SIEGE_OPPONENT_NOT_FOUND;
    if (!building || building->defender->heros.empty()) return SIEGE_BUILDING_INVALID;
    if (Contains(raid.capturedBuildings, building->type)) return SIEGE_BUILDING_DESTROYED;
    if (building->type == SIEGE_BUILDING_CITADEL && !IsCitadelOpen(raid)) return SIEGE_ATTACK_FORTRESS_FIRST;
    if (static_cast<int>(battle.playerHeroes.size()) > RowOf(*building).attackHeroes) return SIEGE_ATTACK_HERO_OVER_LIMIT;
    for (MemHero& hero : battle.playerHeroes) {
        if (Contains(raid.usedHeroes, hero.id)) return SIEGE_HERO_USED_ALREADY;
        if (Contains(raid.usedTroops, TroopIdOf(hero))) hero.troopId = {}; // the usual soldiers come instead
    }
    for (const ProxyDefHero& guard : building->defender->heros) {
        const auto* hero = FindIn(raid.opponentHeroes, guard.id, &MemHero::id);
        if (!hero) continue;
        battle.configuredHeros.push_back(
            {.memHero = *hero, .row = guard.row, .column = guard.column, .enableProfession = true});
    }
    battle.scene = kScene.Get();
    battle.opponentUserId = raid.opponentId;
    return NONE;
}

// The random loot for a conquered city, better for owners with a higher rating.
std::vector<GameThingInfo> VictoryLoot(int rating, std::int64_t battleId)
{
    const int best = LootRatingFor(kLootRatings.Get(), rating);
    Loot loot(static_cast<std::uint64_t>(battleId));
    if (best > 0) loot.Roll(kLoot.Get() + std::to_string(best));
    return loot.things;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq&, MsgCombatEndRsp& answer)
{
    for (const BattleHero& guard : battle.configuredHeros) answer.enemyHeroes.push_back(guard.memHero);
    const SiegeBuildingType type = player.Get<MSG_COMBAT_INIT_REQ>().siegeOpponentBuilding;
    const Player* other = player.Other(battle.opponentUserId);
    answer.siegeBuilding = type;
    SiegeInfo& city = ChangeCity(player);
    if (!IsRaiding(player) || !other) return; // the raid has ended meanwhile, and the player knows it
    SiegeAttack& raid = city.attack.Make();
    const bool isWon = answer.result == CombatResult_Victory, isOver = isWon && type == SIEGE_BUILDING_CITADEL;
    int ours = 0;
    for (const MemHero& hero : battle.playerHeroes) {
        ours += PowerOf(hero);
        raid.usedHeroes.push_back(hero.id);
        if (hero.troopId > 0) raid.usedTroops.push_back(TroopIdOf(hero));
    }
    auto* building = FindIn(raid.opponentBuildings, type, &SiegeBuilding::type);
    if (!building) return;
    building->battleId = battle.battleId;
    building->attackerPower = ours;
    building->battleResult = answer.result;
    if (isWon) {
        // Nothing is lost if there was room at all, as with mana and runes.
        const int loot = raid.lootRes > 0 || RoomOf(player) > 0 ? building->lootRes.Get() : 0;
        building->lootRes = 0;
        raid.capturedBuildings.push_back(type);
        raid.lootRes += loot;
        city.totalSiegeCurrency += loot;
        if (loot > 0) answer.rewards = {{.thing = GameSiegeCurrency, .count = loot}};
    }
    answer.siegeSelf = EndOf(player, isOver ? raid.ratingWinGain.Get() : 0);
    answer.siegeOpponent = EndOf(*other, isOver ? -raid.ratingWinLost : 0);
    answer.siegeLootRes = raid.lootRes;

    if (!EntryOf(player))
        Remember(city.attackHistory, {.opponentId = other->Id(),
                                      .attacker = CitySideOf(player, ours, 0),
                                      .defender = CitySideOf(*other, 0, 0),
                                      .hasBeenRevenged = false,
                                      .endTime = raid.endTime,
                                      .result = CombatResult_Defeat});
    SiegeBattleHistory& entry = *EntryOf(player);
    entry.defender.Make().power = entry.defender->power + building->defenderPower;
    entry.battles.push_back({.common = CommonBattleHistory{.battleId = battle.battleId,
                                                           .mode = BATTLE_MODE_CITY_SIEGE,
                                                           .result = answer.result,
                                                           .score = answer.score,
                                                           .endTime = NowMilliseconds()},
                             .building = type,
                             .hasReported = false,
                             .attackerPower = ours,
                             .defenderPower = building->defenderPower});
    if (isOver) {
        for (GameThingInfo& thing : VictoryLoot(CityOf(*other).rating, battle.battleId))
            answer.rewards.push_back(std::move(thing));
        EndRaid(player, true);
        Did(player, {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "siege", .won = true});
    }
    player.Send<MSG_SIEGE_ATTACK_RSP>({.attack = city.attack}); // the heroes that are left, and the buildings that still stand
}

const BattleKind fights{{.mode = BATTLE_MODE_CITY_SIEGE, .team = BattleTeam_Siege, .begin = &Begin, .end = &End}};

// ---- raids on the player's city

// A part of it. What was dug is gone, what the citadel holds is taken.
int Plunder(Player& player, SiegeBuilding& building)
{
    if (building.type != SIEGE_BUILDING_CITADEL) {
        const int store = StoreOf(building), taken = static_cast<int>(std::int64_t{store} * kFortressRisk / kWhole);
        SetStore(building, store - taken);
        return taken;
    }
    const int taken = static_cast<int>(std::int64_t{HeldBy(player)} * kCitadelRisk / kWhole);
    return taken > 0 && player.Take({{.thing = GameSiegeCurrency, .count = taken}}) ? taken : 0;
}

// The rival attacks two fortresses at most, then the citadel, until a defeat. Each hero fights once.
void RaidOn(Player& player, const Occasion& now)
{
    std::vector<SiegeBuildingType> aims;
    for (const SiegeBuilding& building : CityOf(player).buildings)
        if (building.type != SIEGE_BUILDING_CITADEL && !building.defender->heros.empty() && aims.size() < 2)
            aims.push_back(building.type);
    const SiegeBuilding* citadel = Find(CityOf(player).buildings, SIEGE_BUILDING_CITADEL);
    if (citadel && !citadel->defender->heros.empty()) aims.push_back(SIEGE_BUILDING_CITADEL);
    const std::vector<Player*> rivals = RivalsOf(player);
    if (aims.empty() || rivals.empty()) return;
    const auto chosen = static_cast<std::size_t>(Chance(now.number, NumberOf(player), 1) * static_cast<float>(rivals.size()));
    Player& rival = *rivals[chosen % rivals.size()];
    std::vector<MemHero> army = ArmyOf(player, rival);
    SiegeBattleHistory raid{.opponentId = rival.Id(),
                            .attacker = CitySideOf(rival, 0, 0),
                            .defender = CitySideOf(player, CityOf(player).power, 0),
                            .hasBeenRevenged = false,
                            .revengeId = rival.Id()};
    std::vector<SiegeBuilding> standing;
    for (const SiegeBuilding& building : CityOf(player).buildings)
        if (!building.defender->heros.empty()) standing.push_back(building);
    bool isWon = false;
    for (const SiegeBuildingType type : aims) {
        isWon = false; // also if this fight can't take place
        SiegeBuilding& building = *FindOwn(player, type);
        const std::size_t count = std::min<std::size_t>(army.size(), static_cast<std::size_t>(RowOf(building).attackHeroes));
        MsgCombatInitRsp battle{.mode = BATTLE_MODE_CITY_SIEGE,
                                .opponentUserId = player.Id(),
                                .playerHeroes = {army.begin(), army.begin() + static_cast<std::ptrdiff_t>(count)},
                                .scene = kScene.Get(),
                                .configuredHeros = DefendersOf(player, *building.defender),
                                .opponentCmdHeroId = building.defender->teamCmdHeroId};
        army.erase(army.begin(), army.begin() + static_cast<std::ptrdiff_t>(count));
        const int theirs = PowerOf(battle.playerHeroes), ours = PowerOf(battle.configuredHeros);
        if (battle.playerHeroes.empty() || battle.configuredHeros.empty()) break;
        const auto end =
            FightOut(player, std::move(battle), type == SIEGE_BUILDING_CITADEL ? standing : std::vector<SiegeBuilding>());
        if (!end) break;
        isWon = end->result == CombatResult_Victory; // for the raider
        raid.attacker.Make().power = raid.attacker->power + theirs;
        raid.battles.push_back({.common = CommonBattleHistory{.battleId = end->battleId,
                                                              .mode = BATTLE_MODE_CITY_SIEGE,
                                                              .result = end->result,
                                                              .score = end->score,
                                                              .endTime = NowMilliseconds()},
                                .building = type,
                                .hasReported = false,
                                .attackerPower = theirs,
                                .defenderPower = ours});
        if (!isWon) break;
        std::erase_if(standing, [&](const SiegeBuilding& one) { return one.type == type; });
        raid.lootRes += Plunder(player, building);
    }
    if (raid.battles.empty()) return;
    const int change = isWon ? -12 : 12;
    raid.result = isWon ? CombatResult_Victory : CombatResult_Defeat;
    raid.endTime = NowMilliseconds();
    raid.attacker.Make().ratingChange = -change;
    raid.defender.Make().ratingChange = change;
    ChangeRating(rival, -change);
    ChangeRating(player, change);
    SiegeInfo& city = ChangeCity(player);
    Remember(city.defendHistory, std::move(raid));
    city.attacked = SiegeAttacked{.opponentId = rival.Id(), .endTime = NowMilliseconds() + kWarning};
    city.shieldTime = NowMilliseconds() + kHour;
    player.World().Change<SiegeGuest>(player.Id()).isUnseen = true;
    player.TellLater(MSG_SIEGE_INFO_REQ);
}

void Raid(World& world, const Occasion& now)
{
    for (Player* player : PlayersOf(world)) {
        const bool isReady = HasCity(*player) && CityOf(*player).shieldTime <= NowMilliseconds();
        if (isReady && !world.Get<SiegeGuest>(player->Id()).isUnseen) RaidOn(*player, now);
    }
}
const InCalendar raids{"SiegeRaid", {.begin = &Raid}};

const Handler<MSG_SIEGE_HISTORY_REQ> history = [](Player& player) {
    if (player.World().Get<SiegeGuest>(player.Id()).isUnseen) player.World().Change<SiegeGuest>(player.Id()).isUnseen = false;
    const SiegeInfo& city = CityOf(player);
    MsgSiegeHistoryRsp answer{.attackHistory = city.attackHistory, .defendHistory = city.defendHistory};
    if (IsRaiding(player) && EntryOf(player)) answer.attackHistory.erase(answer.attackHistory.begin()); // it has no result yet
    player.Send<MSG_SIEGE_HISTORY_RSP>(std::move(answer));
};

// ---- rankings

int ValueOf(const Player& player, SiegeLeaderBoardType type)
{
    const SiegeInfo& city = CityOf(player);
    if (IsPlayed(player)) return type == SIEGE_LB_RATING ? city.rating : city.totalSiegeCurrency.Get();
    const int rating = FindResident(player) ? DataOf(player).rating.Get() : city.rating;
    return type == SIEGE_LB_RATING ? rating : rating * 4;
}

std::vector<const Player*> Ranking(Player& player, SiegeLeaderBoardType type)
{
    std::vector<const Player*> people;
    for (const Player* rival : RivalsOf(player)) people.push_back(rival);
    for (const Player* one : player.World().Everybody())
        if (!IsPlayed(*one) || HasCity(*one)) people.push_back(one);
    std::ranges::stable_sort(people, std::greater(), [&](const Player* one) { return ValueOf(*one, type); });
    return people;
}

const Handler<MSG_SIEGE_LEADER_BOARD_REQ> board = [](Player& player, const MsgSiegeLeaderBoardReq& request) {
    const SiegeLeaderBoardType type = request.type;
    const std::vector<const Player*> people = Ranking(player, type);
    MsgSiegeLeaderBoardRsp answer{.rank = RankIn(people, player),
                                  .rating = CityOf(player).rating,
                                  .resource = CityOf(player).totalSiegeCurrency.Get(),
                                  .type = type};
    for (const Player* one : people) {
        const MsgPlayerDataRsp& data = DataOf(*one);
        answer.siegeLeaderBoard.push_back({.userId = one->Id(),
                                           .name = data.name,
                                           .level = data.level,
                                           .rating = ValueOf(*one, type),
                                           .rank = static_cast<int>(answer.siegeLeaderBoard.size()) + 1,
                                           .icon = data.portrait,
                                           .frameIcon = data.portraitFrame});
        if (!data.allianceName.empty()) answer.siegeLeaderBoard.back().allianceName = data.allianceName;
    }
    player.Send<MSG_SIEGE_LEADER_BOARD_RSP>(std::move(answer));
};

void Reward(World& world, const Occasion& today)
{
    const int weeks = static_cast<int>(Unpaid(world, today).size());
    for (Player* player : PlayersOf(world)) {
        if (!HasCity(*player)) continue;
        const int rank = RankIn(Ranking(*player, SIEGE_LB_RATING), *player), rating = CityOf(*player).rating;
        const SiegeTiersInfo* tier = FindSiegeTier(tiers, rank, rating);
        for (Player* rival : RivalsOf(*player)) CatchUp(*rival, *player);
        if (!tier) continue;
        std::vector<GameThingInfo> things = InfosOf(tier->itemRewards);
        for (GameThingInfo& thing : things) thing.count = thing.count * weeks;
        Post(*player, {.title = "MAIL/SIEGE_REWARD", .text = "MAIL/SIEGE_REWARD_TEXT", .attachments = std::move(things)});
    }
}
const InCalendar rewards{"SiegeRewards", {.begin = &Reward}};

} // namespace

} // namespace kelmor::practice
