#include "engine/Random.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Handler.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

// For half an hour a boss stands there for everybody.
namespace kelmor::practice
{

namespace
{

struct Boss
{
    std::string id, scene;
    int health = 0;
    std::vector<int> cost;
};
const ServerSheet<Boss> bosses{"WorldBoss", [](Columns<Boss>& column) {
                                   column("Id", &Boss::id).Key();
                                   column("Health", &Boss::health);
                                   column("Scene", &Boss::scene);
                                   column("Cost", &Boss::cost, ';');
                               }};

BossHunter& HunterOf(StandingBoss& boss, const Player& player)
{
    const auto known = std::ranges::find(boss.hunters, player.Id(), &BossHunter::userId);
    return known != boss.hunters.end() ? *known : boss.hunters.emplace_back(BossHunter{.userId = player.Id()});
}

void Credit(BossHunter& hunter, int damage)
{
    hunter.tryCount = hunter.tryCount + 1;
    hunter.totalDamage = hunter.totalDamage + damage;
    hunter.maxDamage = std::max(hunter.maxDamage.Get(), damage);
}

std::vector<BossHunter> Ranking(const StandingBoss& boss)
{
    std::vector<BossHunter> hunters = boss.hunters;
    std::erase_if(hunters, [](const BossHunter& hunter) { return hunter.totalDamage < 1; });
    std::ranges::stable_sort(hunters, std::greater(), [](const BossHunter& hunter) { return hunter.totalDamage.Get(); });
    return hunters;
}

bool IsThere(const StandingBoss& boss)
{
    return Running("WorldBoss") && !std::ranges::all_of(boss.wounds, [](const CombatHeroState& one) { return one.defeat; });
}

// ---- he comes, is hunted, and goes

void Appear(World& world, const Occasion& now)
{
    const auto& rows = bosses.Rows();
    if (rows.empty()) return;
    const Boss& row = rows[static_cast<std::size_t>(now.number) % rows.size()];
    StandingBoss& boss = world.Change<StandingBoss>();
    boss = {.id = row.id, .start = now.start};
    for (const BattleHero& enemy : EnemiesOf(row.id, CampaignDifficultyNormal))
        boss.wounds.push_back({.heroId = enemy.memHero->id, .casualty = 0, .maxHp = row.health, .ownedBy = TEAM_ENEMY});
    world.Tell(MSG_WORLDBOSS_UPDATE_REQ);
}

// Each minute one of the residents tries. They leave his last tenth to the players.
void Hunt(World& world, const Occasion&)
{
    std::vector<const Player*> people;
    for (const Player* one : world.Everybody())
        if (FindResident(*one)) people.push_back(one);
    if (people.empty()) return;
    StandingBoss& boss = world.Change<StandingBoss>();
    int left = 0;
    for (const CombatHeroState& one : boss.wounds) left += one.maxHp / 10 * 9 - one.casualty;
    if (left <= 0) return;
    const Player& who = *people[static_cast<std::size_t>(Chance(Now(), 1) * static_cast<float>(people.size())) % people.size()];
    const float blows = 7 + 6 * Chance(Now(), 2); // times his power: as much as in a real fight
    const int damage = static_cast<int>(blows * static_cast<float>(TeamPowerOf(who)));
    Credit(HunterOf(boss, who), AddWounds(boss.wounds, std::min(damage, left)));
}

void Reward(World& world, const Occasion&)
{
    const StandingBoss boss = std::exchange(world.Change<StandingBoss>(), {});
    int rank = 0;
    for (const BossHunter& hunter : Ranking(boss)) {
        ++rank;
        Player* player = world.Find(hunter.userId);
        if (player && !FindResident(*player))
            Post(*player, {.title = "MAIL/WORLD_BOSS",
                           .attachments = {{.thing = GameGemCurrency, .count = std::max(60 - 10 * rank, 10)}},
                           .content = std::to_string(rank)});
    }
    world.Tell(MSG_WORLDBOSS_UPDATE_REQ);
}

const InCalendar calendar{"WorldBoss", {.begin = &Appear, .step = &Hunt, .end = &Reward}};

// ---- what a client asks

const Handler<MSG_WORLDBOSS_UPDATE_REQ> update = [](Player& player) {
    const StandingBoss& boss = player.World().Get<StandingBoss>();
    const bool isThere = IsThere(boss);
    player.Send<MSG_WORLDBOSS_UPDATE_RSP>(
        {.campaignId = isThere ? boss.id : "", .usedTime = isThere ? Now() - boss.start : 0, .startTime = boss.start});
};

const Handler<MSG_WORLDBOSS_HISTORY_REQ> history = [](Player& player) {
    MsgWorldBossHistoryRsp answer;
    for (const BossHunter& hunter : Ranking(player.World().Get<StandingBoss>())) {
        const MsgPlayerDataRsp& who = player.Other(hunter.userId)->Get<MSG_PLAYER_DATA_RSP>();
        answer.totalDamageHistory.push_back({.userId = hunter.userId,
                                             .name = who.name,
                                             .level = who.level,
                                             .rank = static_cast<int>(answer.totalDamageHistory.size()) + 1,
                                             .damage = hunter.totalDamage,
                                             .icon = who.portrait,
                                             .battleId = hunter.battleId});
    }
    player.Send<MSG_WORLDBOSS_HISTORY_RSP>(std::move(answer));
};

// ---- the fight

std::vector<MemHero> TeamFor(const Player& player, const MsgCombatInitReq& request)
{
    return TeamOf(player, BattleTeam_WorldBoss, request.campaignName);
}

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const auto& hunters = player.World().Get<StandingBoss>().hunters;
    const auto hunter = std::ranges::find(hunters, player.Id(), &BossHunter::userId);
    const std::vector<int>& cost = bosses.Get(battle.campaignName).cost;
    const std::size_t tries = hunter == hunters.end() ? 0 : static_cast<std::size_t>(hunter->tryCount.Get());
    return {{.thing = GameFoodCurrency, .count = cost.empty() ? 0 : cost[std::min(tries, cost.size() - 1)]}};
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const StandingBoss& boss = player.World().Get<StandingBoss>();
    if (!IsThere(boss) || boss.id != request.campaignName) return WORLDBOSS_NOT_EXIST;
    if (!player.Has(Cost(player, battle))) return NOT_ENOUGH_FOOD;
    battle.scene = bosses.Get(boss.id).scene;
    battle.configuredHeros = EnemiesOf(boss.id, CampaignDifficultyNormal);
    battle.state = boss.wounds;
    HunterOf(player.World().Change<StandingBoss>(), player).battleId = battle.battleId;
    return NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    StandingBoss& boss = player.World().Change<StandingBoss>();
    const auto hunter = std::ranges::find(boss.hunters, battle.battleId, &BossHunter::battleId);
    if (hunter == boss.hunters.end()) return; // the boss has gone meanwhile
    const int damage = AddWounds(boss.wounds, battle, report);
    Credit(*hunter, damage);
    answer.worldBossCampaignResult = MsgWorldBossCampaignResultRsp{.progress = 0, .damageDealt = damage};
}

const BattleKind fight{{.mode = BATTLE_MODE_WORLDBOSS,
                        .team = BattleTeam_WorldBoss,
                        .heroes = &TeamFor,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End,
                        .keepsCost = true}};

} // namespace

} // namespace kelmor::practice
