#include "engine/Find.h"
#include "modes/crusade/CrusaderRows.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "server/Battles.h"
#include "server/BestFights.h"
#include "server/Deeds.h"
#include "server/Entry.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

// The crusade: a series of fights against the player's rivals, as they were at the beginning of the run. Wounds remain, and
// fallen heroes aren't available until the next run.
namespace kelmor::practice
{

namespace
{

const ServerSheet<CrusaderTierDef> tiers{"CrusaderTier", &DescribeCrusaderTier};
const ServerSheet<CrusaderRoundDef> rounds{"CrusaderInfo", &DescribeCrusaderRound};
const ServerSetting<int> kRaids{"TocRaidsADay", 0};
constexpr int kFull = 10'000;         // full health
constexpr std::size_t kOpponents = 3; // in each round: five would stop every player in the third, because wounds stay

Crusader& RunOf(Player& player) { return player.Change<MSG_PLAYER_DATA_RSP>().crusader.Make(); }
void Tell(Player& player) { player.Send<MSG_CRUSADER_NTY>({.state = RunOf(player)}); }

// The first run of a day is free, and so is one after the end of a new tier.
bool IsNewDay(const Player& player, const Crusader& run) { return !DaysOf(player).IsToday(run.startTime / 1000); }
int CostOf(const Player& player, const Crusader& run, int tier)
{
    const bool isFree = IsNewDay(player, run) || run.freeSelect > 0 || ClearedTier(run, rounds) > run.clearTier;
    return isFree ? 0 : tiers.Get(tier).cost;
}

// Rivals from the weakest on. Each tier starts with the opponents from the middle of the previous one.
std::vector<CrusaderLevel> Opponents(Player& player, int tier)
{
    std::vector<Player*> rivals = Rivals(player);
    std::ranges::stable_sort(rivals, {}, [](const Player* rival) { return TeamPowerOf(*rival); });
    std::vector<CrusaderLevel> levels;
    const int last = LastRound(rounds, tier);
    for (int round = 1; round <= last && !rivals.empty(); ++round) {
        const auto place = std::min(static_cast<std::size_t>((tier - 1) * last / 2 + round - 1), rivals.size() - 1);
        const MsgPlayerDataRsp& who = rivals[place]->Get<MSG_PLAYER_DATA_RSP>();
        CrusaderLevel level{.level = round, .playerLevel = who.level, .name = who.name};
        for (const BattleHero& hero : DefendersOf(*rivals[place], DefenceOf(*rivals[place]))) {
            if (level.levelHeros.size() == kOpponents) break;
            level.levelHeros.push_back(hero.memHero);
            level.levelDefHeros.push_back({.id = hero.memHero->id, .row = hero.row, .column = hero.column});
        }
        levels.push_back(std::move(level));
    }
    return levels;
}

// Returns the waiting chest's content. The last chest ends the tier.
std::vector<GameThingInfo> OpenChest(Player& player)
{
    Crusader& run = RunOf(player);
    if (!run.chestToOpen.Has()) return {};
    std::vector<GameThingInfo> things = run.chestToOpen->rewards;
    run.chestToOpen = {};
    if (run.level > LastRound(rounds, run.tier)) {        // the run is complete
        if (run.clearTier < run.tier) run.freeSelect = 1; // the next tier is free
        NoteWon(player, kCrusade, run.tier);
        run.clearTier = std::max<int>(run.clearTier, run.tier);
        run.allLevels.clear();
        run.levelState.clear();
        run.playerState.clear();
    }
    return things;
}

void Begin(Player& player, int tier)
{
    std::vector<GameThingInfo> unopened = OpenChest(player); // the player still gets the rewards
    Crusader& run = RunOf(player);
    const int cleared = run.clearTier, free = std::max(run.freeSelect - (IsNewDay(player, run) ? 0 : 1), 0);
    run = {.startTime = NowMilliseconds(),
           .level = 1,
           .tier = tier,
           .allLevels = Opponents(player, tier),
           .freeSelect = free,
           .clearTier = cleared,
           .raidTimesLimit = kRaids.Get(),
           .raidTimes = run.raidTimes,
           .freeUpdateTime = run.freeUpdateTime};
    Tell(player);
    if (!unopened.empty()) player.Surprise(std::move(unopened));
}

const Handler<MSG_CRUSADER_SELECT_TIER_REQ> select = [](Player& player, const MsgCrusaderSelectTierReq& request) {
    const Crusader& run = RunOf(player);
    if (!tiers.Find(request.tier)) return player.Refuse(CRUSADER_NOT_EXIST);
    if (request.tier > ClearedTier(run, rounds) + 1) return player.Refuse(CRUSADER_PRE_TIER_NOT_CLEAR);
    const int gems = CostOf(player, run, request.tier);
    if (gems > 0 && !player.Take({{.thing = GameGemCurrency, .count = gems}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    Begin(player, request.tier);
};

const Handler<MSG_CRUSADER_RESTART_REQ> restart = [](Player& player) {
    const Crusader& run = RunOf(player);
    if (!IsNewDay(player, run)) return player.Refuse(CRUSADER_RESTART_TIME_ERROR);
    Begin(player, std::max<int>(run.tier, 1));
};

std::vector<GameThingInfo> ChestOf(const Player& player, int tier, int round, std::uint64_t seed)
{
    const std::string table = rounds.Get(tier, round).lootTable;
    Loot loot(seed);
    loot.Roll(table);
    loot.Roll(table + "_More", 2);
    if (ClearedTier(*player.Get<MSG_PLAYER_DATA_RSP>().crusader, rounds) < tier)
        loot.Roll(rounds.Get(tier, round).lootFirstTime);
    return loot.things;
}

const Handler<MSG_CRUSADER_OPEN_CHEST> open = [](Player& player, const MsgCrusaderChestOpenReq& request) {
    const Crusader& run = RunOf(player);
    if (!run.chestToOpen.Has() || run.chestToOpen->round != request.round) return player.Refuse(CRUSADER_CHEST_NOT_EXIST);
    std::vector<GameThingInfo> things = OpenChest(player);
    Tell(player);
    player.Surprise(std::move(things));
};

const Handler<MSG_CRUSADER_RAID_REQ> raid = [](Player& player, const MsgCrusaderRaidReq& request) {
    Crusader& run = RunOf(player);
    const std::int64_t place = request.battleId; // the tier's index in the client's list
    const int tier = place < 0 || place >= ClearedTier(run, rounds) ? 0 : static_cast<int>(place) + 1;
    if (!tiers.Find(tier)) return player.Refuse(CRUSADER_PRE_TIER_NOT_CLEAR);
    const bool isNewDay = !DaysOf(player).IsToday(run.freeUpdateTime / 1000);
    if (!isNewDay && run.raidTimes >= kRaids) return player.Refuse(CRUSADER_RESTART_TIME_ERROR);
    const int gems = CostOf(player, run, tier);
    if (gems > 0 && !player.Take({{.thing = GameGemCurrency, .count = gems}}))
        return player.Refuse(PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    run.raidTimes = isNewDay ? 1 : run.raidTimes + 1;
    run.freeUpdateTime = NowMilliseconds();
    std::vector<GameThingInfo> things;
    for (int round = 1; round <= LastRound(rounds, tier); ++round)
        std::ranges::move(ChestOf(player, tier, round, static_cast<std::uint64_t>(Now() + round)), std::back_inserter(things));
    auto& answer = player.Send<MSG_CRUSADER_RAID_RSP>({.crusader = run});
    answer.rewards = player.Surprise(std::move(things));
};

// Older runs may hold survivors without health, which the client shows as fallen.
const BeforeEntry survivors{[](Player& player) {
    const auto isLost = [](const CrusaderHero& hero) { return hero.hpRate < 1 && !hero.defeat; };
    const Crusader& kept = player.Get<MSG_PLAYER_DATA_RSP>().crusader;
    if (std::ranges::none_of(kept.playerState, isLost) && std::ranges::none_of(kept.levelState, isLost)) return;
    Crusader& run = RunOf(player);
    for (auto* side : {&run.playerState, &run.levelState})
        for (CrusaderHero& hero : *side)
            if (isLost(hero)) hero.hpRate = 1;
}};

// ---- the fight

CombatHeroState Wounds(const CrusaderHero& hero, Team team)
{
    const int most = hero.maxHp;
    return {.heroId = hero.id,
            .casualty = most - static_cast<int>(std::int64_t{most} * hero.hpRate / kFull),
            .defeat = hero.defeat,
            .ownedBy = team};
}

ErrorCode BeginFight(Player& player, const MsgCombatInitReq&, MsgCombatInitRsp& battle)
{
    const Crusader& run = RunOf(player);
    const auto round = static_cast<std::size_t>(run.level - 1);
    if (round >= run.allLevels.size() || run.chestToOpen.Has()) return CRUSADER_NOT_EXIST;
    const CrusaderLevel& level = run.allLevels[round];
    battle.scene = "battle/Summit";
    for (std::size_t i = 0; i < level.levelHeros.size(); ++i) {
        BattleHero& hero = battle.configuredHeros.emplace_back(BattleHero{.memHero = level.levelHeros[i]});
        const bool isPlaced = i < level.levelDefHeros.size(); // accounts may hold runs without places
        hero.row = isPlaced ? level.levelDefHeros[i].row : static_cast<int>(i);
        if (isPlaced) hero.column = level.levelDefHeros[i].column;
    }
    for (const CrusaderHero& hero : run.levelState) battle.state.push_back(Wounds(hero, TEAM_ENEMY));
    for (const CrusaderHero& hero : run.playerState) battle.state.push_back(Wounds(hero, TEAM_FRIEND));
    std::erase_if(battle.playerHeroes, [&](const MemHero& hero) {
        return std::ranges::any_of(run.playerState, [&](const CrusaderHero& one) { return one.id == hero.id && one.defeat; });
    });
    return battle.playerHeroes.empty() ? BATTLE_TEAM_NOT_EXIST : NONE;
}

CrusaderHero& StateOf(std::vector<CrusaderHero>& side, std::string_view hero)
{
    auto* known = FindIn(side, hero, &CrusaderHero::id);
    return known ? *known : side.emplace_back(CrusaderHero{.id = std::string(hero)});
}

// Wounds last, also after a defeat: other heroes can finish the fight. If the player has left the fight, its report is empty
// and all heroes who fought have fallen.
void EndFight(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    Crusader& run = RunOf(player);
    if (report.heroStatus.empty()) {
        for (const std::string& hero : answer.deadHeroes) {
            CrusaderHero& fallen = StateOf(run.playerState, hero);
            fallen.hpRate = 0;
            fallen.defeat = true;
        }
        Tell(player);
    }
    for (const auto& status : report.heroStatus) {
        CrusaderHero& hero = StateOf(status.ownedBy == TEAM_ENEMY ? run.levelState : run.playerState, status.heroId);
        const int left = std::max<int>(status.hp, 0), most = left + std::max<int>(status.causalty, 0);
        hero.maxHp = most;
        hero.hpRate = most < 1 ? 0 : static_cast<int>((std::int64_t{left} * kFull + most - 1) / most); // 0 only if fallen
        hero.defeat = left < 1;
    }
    run.teamEnergy = std::clamp<int>(report.teamEnergy, 0, 100);
    if (answer.result == CombatResult_Victory) {
        const int round = run.level;
        std::vector<GameThingInfo> things = ChestOf(player, run.tier, round, static_cast<std::uint64_t>(report.battleId));
        AddBesides(player, battle, things);
        run.chestToOpen = CrusaderChest{.round = round, .rewards = std::move(things)};
        run.level = round + 1;
        run.levelState.clear();
        Did(player, {.kind = GAME_EVENT_TYPE_TOC, .count = round, .level = run.tier, .won = true});
    }
    answer.crusader = run;
}

const BattleKind fight{{.mode = BATTLE_MODE_CRUSADER, .team = BattleTeam_Crusader, .begin = &BeginFight, .end = &EndFight}};

} // namespace

} // namespace kelmor::practice
