#include "collection/troops/TroopIds.h"
#include "config/ChatText.h"
#include "engine/Find.h"
#include "engine/Random.h"
#include "modes/bosses/BossRows.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Battles.h"
#include "server/Calendar.h"
#include "server/Chat.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Mail.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"

// Bosses that appear for half an hour, for all players or for one alliance. The wounds of all fights add up.
namespace kelmor::practice
{

namespace
{

const ServerSetting<int> kDamageForGold{"BossDamageForGold", 100}, kChoices{"BossLootChoices", 3};

struct BossKind
{
    std::string name; // in the calendar
    const char *encounters, *link, *letter;
    BattleMode mode;
    BattleTeamType team;
    MessageId question; // its answer tells whether the boss is there
    Opt<MsgWorldBossCampaignResultRsp> MsgCombatEndRsp::* result;
    ServerSheet<TimedBossRow> rows;
    ServerSheet<BossRewardRow> rewards;
    bool isAlliances = false;
};
const BossKind kWorld{.name = "WorldBoss",
                      .encounters = "WorldBoss_",
                      .link = "worldboss_campaign",
                      .letter = "MAIL/WORLD_BOSS",
                      .mode = BATTLE_MODE_WORLDBOSS,
                      .team = BattleTeam_WorldBoss,
                      .question = MSG_WORLDBOSS_UPDATE_REQ,
                      .result = &MsgCombatEndRsp::worldBossCampaignResult,
                      .rows = {"WorldBossCampaign", &DescribeTimedBoss},
                      .rewards = {"WorldBossFinalRewards", &DescribeBossReward}};
const BossKind kTenHeroes{.name = "TenHeroBoss",
                          .encounters = "TenHero_",
                          .link = "tenherobboss_campaign",
                          .letter = "MAIL/TENHERO_BOSS",
                          .mode = BATTLE_MODE_TEN_HERO,
                          .team = BattleTeam_TenHero,
                          .question = MSG_TENHERO_UPDATE_REQ,
                          .result = &MsgCombatEndRsp::tenHeroCampaignResult,
                          .rows = {"TenHeroBossCampaign", &DescribeTimedBoss},
                          .rewards = {"TenHeroFinalRewards", &DescribeBossReward}};
const BossKind kAlliances{.name = "AllianceMiniBoss",
                          .encounters = "AllianceMini_",
                          .link = "alliance_mini_boss_campaign",
                          .letter = "MAIL/ALLIANCE_BOSS",
                          .mode = BATTLE_MODE_ALLIANCE_MINIBOSS,
                          .team = BattleTeam_AllianceMiniBoss,
                          .question = MSG_ALLIANCE_MINI_UPDATE_REQ,
                          .result = &MsgCombatEndRsp::allianceMiniBossResult,
                          .rows = {"AllianceMiniCampaign", &DescribeTimedBoss},
                          .rewards = {"AllianceMiniEventFinalRewards", &DescribeBossReward},
                          .isAlliances = true};

// ---- each alliance has a boss of its own

std::string PlaceOf(const BossKind& kind, std::int64_t alliance = 0)
{
    return &kind == &kWorld ? std::string() : kind.name + (alliance > 0 ? "-" + std::to_string(alliance) : std::string());
}
std::int64_t AllianceIdOf(const BossKind& kind, const Player& player)
{
    const StandingAlliance* alliance = kind.isAlliances ? AllianceOf(player) : nullptr;
    return alliance ? alliance->detail->allianceId : 0;
}
const StandingBoss& BossFor(const BossKind& kind, const Player& player)
{
    static const StandingBoss none;
    return Running(kind.name) ? player.World().Get<StandingBoss>(PlaceOf(kind, AllianceIdOf(kind, player))) : none;
}
StandingBoss& ChangeBossFor(const BossKind& kind, const Player& player)
{
    return player.World().Change<StandingBoss>(PlaceOf(kind, AllianceIdOf(kind, player)));
}
// The boss is the first fighter. Its companions don't have to be defeated.
bool HasFallen(const StandingBoss& boss) { return boss.wounds.empty() || boss.wounds.front().defeat; }
bool IsThere(const BossKind& kind, const StandingBoss& boss) { return Running(kind.name) && !HasFallen(boss); }

const BossHunter& FindHunter(const StandingBoss& boss, const Player& player)
{
    static const BossHunter none;
    const auto* known = FindIn(boss.hunters, player.Id(), &BossHunter::userId);
    return known ? *known : none;
}
BossHunter& HunterOf(StandingBoss& boss, const Player& player)
{
    auto* known = FindIn(boss.hunters, player.Id(), &BossHunter::userId);
    return known ? *known : boss.hunters.emplace_back(BossHunter{.userId = player.Id()});
}

void Credit(BossHunter& hunter, int damage)
{
    hunter.tryCount += 1;
    hunter.totalDamage += damage;
    if (damage <= hunter.maxDamage) return;
    hunter.maxDamage = damage;
    hunter.bestBattleId = hunter.battleId;
}

std::vector<BossHunter> Ranking(const StandingBoss& boss, Opt<std::int32_t> BossHunter::* by)
{
    std::vector<BossHunter> hunters = boss.hunters;
    std::erase_if(hunters, [&](const BossHunter& hunter) { return hunter.*by < 1; });
    std::ranges::stable_sort(hunters, std::greater(), [&](const BossHunter& hunter) { return int(hunter.*by); });
    return hunters;
}
int PlaceIn(const std::vector<BossHunter>& ranking, const Player& player)
{
    const auto own = std::ranges::find(ranking, player.Id(), &BossHunter::userId);
    return own == ranking.end() ? 0 : static_cast<int>(own - ranking.begin()) + 1;
}

// ---- a boss appears, is hunted and leaves

void Tell(const BossKind& kind, World& world, const StandingBoss& boss, std::int64_t alliance, const char* what)
{
    const std::string whose = std::to_string(alliance);
    Chat::Announce(alliance > 0 ? Chat::Alliance(alliance) : Chat::Everybody(world),
                   ContructData(kind.link, {std::string(boss.id), whose, what, std::to_string(boss.start)}));
}

void Stand(const BossKind& kind, World& world, const Occasion& now, std::int64_t alliance = 0)
{
    const auto& rows = kind.rows.Rows();
    if (rows.empty()) return;
    const TimedBossRow& row = rows[static_cast<std::size_t>(now.number) % rows.size()];
    StandingBoss& boss = world.Change<StandingBoss>(PlaceOf(kind, alliance));
    boss = {.id = row.campaignId, .start = now.start};
    for (const BattleHero& enemy : EnemiesOf(kind.encounters + row.campaignId, CampaignDifficultyNormal)) {
        const int health = boss.wounds.empty() ? row.health : row.health / 100; // of the boss, of a companion
        boss.wounds.push_back({.heroId = enemy.memHero->id, .casualty = 0, .maxHp = health, .ownedBy = TEAM_ENEMY});
    }
    Tell(kind, world, boss, alliance, "trigger");
}

// The names under which bosses of this kind are stored, with the id of their alliance (0: for all players).
std::map<std::string, std::int64_t> PlacesOf(const BossKind& kind, World& world)
{
    if (!kind.isAlliances) return {{PlaceOf(kind), 0}};
    std::map<std::string, std::int64_t> places;
    for (const std::string& name : world.Names<StandingBoss>())
        if (name.starts_with(kind.name + "-"))
            places[name] = Parse<std::int64_t>(name.substr(kind.name.size() + 1)).value_or(0);
    return places;
}

template <const BossKind& kind>
void Appear(World& world, const Occasion& now)
{
    for (const auto& [place, alliance] : PlacesOf(kind, world)) world.Drop<StandingBoss>(place); // the last ones
    if (!kind.isAlliances) Stand(kind, world, now);
    std::set<std::int64_t> alliances; // of real people
    for (const Player* one : kind.isAlliances ? world.Everybody() : std::vector<Player*>())
        if (IsPlayed(*one)) alliances.insert(AllianceIdOf(kind, *one));
    for (const std::int64_t alliance : alliances)
        if (alliance > 0) Stand(kind, world, now, alliance);
    world.Tell(kind.question);
}

// The simulated players who fight this boss: residents, or the members of its alliance.
std::vector<Player*> HuntersOf(const BossKind& kind, World& world, std::int64_t alliance)
{
    std::vector<Player*> people;
    if (!kind.isAlliances)
        people = world.Everybody();
    else if (const StandingAlliance* theirs = FindAlliance(world, alliance))
        people = MembersOf(world, *theirs);
    std::erase_if(people, [](const Player* one) { return IsPlayed(*one); });
    return people;
}

// One of them attacks each minute. They leave the last tenth of the health to the players.
template <const BossKind& kind>
void Hunt(World& world, const Occasion&)
{
    for (const auto& [place, alliance] : PlacesOf(kind, world)) {
        const std::vector<Player*> people = HuntersOf(kind, world, alliance);
        if (people.empty()) continue;
        StandingBoss& boss = world.Change<StandingBoss>(place);
        int left = 0;
        for (const CombatHeroState& one : boss.wounds) left += one.maxHp / 10 * 9 - one.casualty;
        if (left <= 0) continue;
        const Player& who =
            *people[static_cast<std::size_t>(Chance(Now(), 1) * static_cast<float>(people.size())) % people.size()];
        const float blows = 7 + 6 * Chance(Now(), 2); // times the attacker's power: as much as in a real fight
        const int damage = static_cast<int>(blows * static_cast<float>(TeamPowerOf(who)));
        Credit(HunterOf(boss, who), AddWounds(boss.wounds, std::min(damage, left)));
    }
}

// A player's place among those who have fought a boss, by total damage.
struct Standing
{
    std::string bossId;
    int rank = 0, damage = 0;
};

void PostReward(const BossKind& kind, Player& player, const Standing& at)
{
    if (const BossRewardRow* reward = RewardOf(kind.rewards.Rows(), at.bossId, at.rank, at.damage))
        Post(player, {.title = kind.letter, .attachments = InfosOf(reward->rewards), .content = std::to_string(at.rank)});
}

// A player who has changed the alliance may have fought several bosses. The best place counts.
template <const BossKind& kind>
void Pay(World& world, const Occasion&)
{
    std::map<Player*, Standing> best;
    for (const auto& [place, alliance] : PlacesOf(kind, world)) {
        const StandingBoss& boss =
            world.Get<StandingBoss>(place); // kept until the next one comes, because a fight may still be running
        int rank = 0;
        for (const BossHunter& hunter : Ranking(boss, &BossHunter::totalDamage)) {
            ++rank;
            Player* player = world.Find(hunter.userId);
            if (!player || !IsPlayed(*player)) continue;
            Standing& own = best[player];
            if (own.rank == 0 || rank < own.rank) own = {std::string(boss.id), rank, hunter.totalDamage};
        }
        if (!HasFallen(boss)) Tell(kind, world, boss, alliance, "timeout");
    }
    for (const auto& [player, own] : best) PostReward(kind, *player, own);
    world.Tell(kind.question);
}

template <const BossKind& kind>
constexpr OccasionDeeds kDeeds{.begin = &Appear<kind>, .step = &Hunt<kind>, .end = &Pay<kind>};
const InCalendar worldHours{kWorld.name, kDeeds<kWorld>};
const InCalendar tenHeroHours{kTenHeroes.name, kDeeds<kTenHeroes>};
const InCalendar allianceHours{kAlliances.name, kDeeds<kAlliances>};

// ---- what a client asks

template <const BossKind& kind, MessageId answer>
void Update(Player& player)
{
    // An alliance gets its boss late if its first player has joined since the others were given theirs.
    const std::int64_t alliance = AllianceIdOf(kind, player);
    if (const auto now = Running(kind.name); now && alliance > 0 && BossFor(kind, player).id.empty())
        Stand(kind, player.World(), *now, alliance);
    const StandingBoss& boss = BossFor(kind, player);
    const bool isThere = IsThere(kind, boss);
    RecordOf<answer> state{.campaignId = isThere ? boss.id : "",
                           .usedTime = isThere ? Now() - boss.start : 0,
                           .tryCount = int(FindHunter(boss, player).tryCount),
                           .startTime = boss.start};
    if constexpr (requires { state.allianceId; }) state.allianceId = alliance;
    player.Send<answer>(std::move(state));
}

std::vector<WorldBossCampaignHistory> Lines(const Player& player, const std::vector<BossHunter>& ranking, std::size_t most,
                                            Opt<std::int32_t> BossHunter::* damage)
{
    std::vector<WorldBossCampaignHistory> lines;
    for (const BossHunter& hunter : ranking) {
        if (lines.size() >= most) break;
        const Player* other = player.Other(hunter.userId);
        if (!other) continue; // the account has been deleted
        const MsgPlayerDataRsp& who = other->Get<MSG_PLAYER_DATA_RSP>();
        const StandingAlliance* alliance = AllianceOf(*other);
        lines.push_back({.userId = hunter.userId,
                         .name = who.name,
                         .level = who.level,
                         .rank = static_cast<int>(lines.size()) + 1,
                         .damage = int(hunter.*damage),
                         .icon = who.portrait,
                         .battleId = hunter.bestBattleId,
                         .allianceName = alliance ? alliance->detail->name : "",
                         .frameIcon = who.portraitFrame});
    }
    return lines;
}

template <const BossKind& kind, MessageId answer>
void History(Player& player, const MsgWorldBossHistoryReq& request)
{
    const StandingBoss& boss = BossFor(kind, player);
    const std::size_t most = request.maxCount > 0 ? static_cast<std::size_t>(request.maxCount) : boss.hunters.size();
    const auto lines = [&](auto by) { return Lines(player, Ranking(boss, by), most, by); };
    player.Send<answer>(
        {.maxDamageHistory = lines(&BossHunter::maxDamage), .totalDamageHistory = lines(&BossHunter::totalDamage)});
}

template <const BossKind& kind, MessageId answer>
void Record(Player& player)
{
    const StandingBoss& boss = BossFor(kind, player);
    const BossHunter& hunter = FindHunter(boss, player);
    RecordOf<answer> record{.tryCount = int(hunter.tryCount),
                            .maxDamage = hunter.maxDamage,
                            .totalDamage = hunter.totalDamage,
                            .maxRank = PlaceIn(Ranking(boss, &BossHunter::maxDamage), player),
                            .totalRank = PlaceIn(Ranking(boss, &BossHunter::totalDamage), player)};
    for (const auto& unit : hunter.usedUnits) record.usedHeroes.push_back({.heroId = unit, .defeated = false, .casualty = 0});
    for (const auto& unit : hunter.chosen)
        record.curTryCountUsedHeroesRecord.push_back({.heroId = unit, .defeated = false, .casualty = 0});
    if (IsThere(kind, boss))
        for (const CombatHeroState& one : boss.wounds)
            record.enemyHeroes.push_back({.heroId = one.heroId,
                                          .defeated = one.defeat,
                                          .casualty = one.casualty,
                                          .hp = one.maxHp,
                                          .isBoss = &one == &boss.wounds.front()});
    player.Send<answer>(std::move(record));
}

// Takes one of the rewards offered by the last fight.
template <const BossKind& kind, MessageId answer>
void Choose(Player& player, const MsgWorldBossLootRequestReq& request)
{
    auto& result = player.Change<MSG_COMBAT_END_RSP>().*kind.result;
    if (!TakeOne(player, result.Make().lootDrops, request.loot)) return player.Refuse(WORLDBOSS_NOT_EXIST);
    player.Send(answer);
}

const Handler<MSG_WORLDBOSS_UPDATE_REQ> worldUpdate = &Update<kWorld, MSG_WORLDBOSS_UPDATE_RSP>;
const Handler<MSG_WORLDBOSS_HISTORY_REQ> worldHistory = &History<kWorld, MSG_WORLDBOSS_HISTORY_RSP>;
const Handler<MSG_WORLDBOSS_RECORD_REQ> worldRecord = &Record<kWorld, MSG_WORLDBOSS_RECORD_RSP>;
const Handler<MSG_WORLDBOSS_LOOT_REQUEST_REQ> worldLoot = &Choose<kWorld, MSG_WORLDBOSS_LOOT_REQUEST_RSP>;
const Handler<MSG_TENHERO_UPDATE_REQ> tenHeroUpdate = &Update<kTenHeroes, MSG_TENHERO_UPDATE_RSP>;
const Handler<MSG_TENHERO_HISTORY_REQ> tenHeroHistory = &History<kTenHeroes, MSG_TENHERO_HISTORY_RSP>;
const Handler<MSG_TENHERO_RECORD_REQ> tenHeroRecord = &Record<kTenHeroes, MSG_TENHERO_RECORD_RSP>;
const Handler<MSG_TENHERO_LOOT_REQUEST_REQ> tenHeroLoot = &Choose<kTenHeroes, MSG_TENHERO_LOOT_REQUEST_RSP>;
const Handler<MSG_ALLIANCE_MINI_UPDATE_REQ> allianceUpdate = &Update<kAlliances, MSG_ALLIANCE_MINI_UPDATE_RSP>;
const Handler<MSG_ALLIANCE_MINI_RECORD_REQ> allianceHistory = &History<kAlliances, MSG_ALLIANCE_MINI_RECORD_RSP>;
const Handler<MSG_ALLIANCE_MINI_BOSS_SETUP_REQ> allianceRecord = &Record<kAlliances, MSG_ALLIANCE_MINI_BOSS_SETUP_RSP>;
const Handler<MSG_ALLIANCE_MINI_LOOT_REQUEST_REQ> allianceLoot = &Choose<kAlliances, MSG_ALLIANCE_MINI_LOOT_REQUEST_RSP>;

// ---- the fight

template <const BossKind& kind>
std::vector<MemHero> Team(const Player& player, const MsgCombatInitReq& request)
{
    constexpr std::size_t kTen = 10;
    const BossHunter& hunter = FindHunter(BossFor(kind, player), player);
    std::vector<MemHero> heroes =
        TeamOf(player, kind.team, request.campaignName, &kind == &kTenHeroes ? kTen : MAX_BATTLETEAM_MEMBER);
    std::erase_if(heroes, [&](const MemHero& hero) { return Contains(hunter.usedUnits, hero.id); });
    return heroes;
}

template <const BossKind& kind>
std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const int tries = FindHunter(BossFor(kind, player), player).tryCount;
    return {{.thing = GameFoodCurrency, .count = kind.rows.Get(std::string(battle.campaignName)).CostOf(tries)}};
}

template <const BossKind& kind>
ErrorCode Gone(Player& player, const MsgCombatInitReq& request)
{
    const StandingBoss& boss = BossFor(kind, player);
    if (boss.id.empty() || boss.id != request.campaignName) return WORLDBOSS_NOT_EXIST;
    return HasFallen(boss) ? ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE : NONE;
}

template <const BossKind& kind>
ErrorCode Begin(Player& player, const MsgCombatInitReq&, MsgCombatInitRsp& battle)
{
    const StandingBoss& boss = BossFor(kind, player);
    if (!player.Has(Cost<kind>(player, battle))) return NOT_ENOUGH_FOOD;
    battle.scene = kind.rows.Get(std::string(boss.id)).sceneName;
    battle.configuredHeros = EnemiesOf(kind.encounters + std::string(boss.id), CampaignDifficultyNormal);
    battle.state = boss.wounds;
    BossHunter& hunter = HunterOf(ChangeBossFor(kind, player), player);
    hunter.battleId = battle.battleId;
    hunter.chosen.clear();
    for (const MemHero& hero : battle.playerHeroes) hunter.chosen.push_back(hero.id);
    return NONE;
}

// Whether the player has damaged a boss of this kind, also in a former alliance.
bool HasHurt(const BossKind& kind, const Player& player)
{
    World& world = player.World();
    return std::ranges::any_of(PlacesOf(kind, world), [&](const auto& place) {
        return FindHunter(world.Get<StandingBoss>(place.first), player).totalDamage > 0;
    });
}

template <const BossKind& kind>
void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    constexpr int kWhole = 10'000;
    MsgWorldBossCampaignResultRsp& result = (answer.*kind.result).Make();
    StandingBoss& boss = ChangeBossFor(kind, player);
    auto* hunter = FindIn(boss.hunters, battle.battleId, &BossHunter::battleId);
    const bool hadFallen = HasFallen(boss);
    if (!hunter || hadFallen) answer.rewards = PaidFor(player);
    if (!hunter) return; // another one stands there by now
    const int before = boss.wounds.front().casualty;
    const int damage = AddWounds(boss.wounds, battle, report);
    const bool isLate = damage > 0 && !Running(kind.name) && !HasHurt(kind, player); // the rewards have been sent without it
    Credit(*hunter, damage);
    if (isLate)
        PostReward(kind, player,
                   {std::string(boss.id), PlaceIn(Ranking(boss, &BossHunter::totalDamage), player), hunter->totalDamage});
    hunter->chosen.clear();
    for (const MemHero& hero : battle.playerHeroes)
        for (const std::string& unit : {std::string(hero.id), TroopIdOf(hero)})
            if (!unit.empty() && !Contains(hunter->usedUnits, unit)) hunter->usedUnits.push_back(unit);

    const CombatHeroState& leader = boss.wounds.front();
    const auto share = [&](std::int64_t part) { return leader.maxHp > 0 ? static_cast<int>(part * kWhole / leader.maxHp) : 0; };
    result.progress = share(leader.casualty);
    result.progressInc = share(leader.casualty - before);
    result.damageDealt = damage;
    if (const int gold = damage / std::max<int>(kDamageForGold, 1); gold > 0) {
        result.damageReward = GameThingInfo{.thing = GameGoldCurrency, .count = gold};
        answer.rewards.push_back(result.damageReward);
    }
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    if (damage > 0) loot.Offer(kind.rows.Get(std::string(boss.id)).lootTable, kChoices);
    result.lootDrops = std::move(loot.things);
    if (HasFallen(boss) && !hadFallen && Running(kind.name)) {
        Tell(kind, player.World(), boss, AllianceIdOf(kind, player), "success");
        player.World().Tell(kind.question);
    }
}

template <const BossKind& kind>
BattleRules Rules()
{
    return {.mode = kind.mode,
            .team = kind.team,
            .heroes = &Team<kind>,
            .gone = &Gone<kind>,
            .begin = &Begin<kind>,
            .cost = &Cost<kind>,
            .end = &End<kind>,
            .keepsCost = true};
}
const BattleKind worldFight{Rules<kWorld>()};
const BattleKind tenHeroFight{Rules<kTenHeroes>()};
const BattleKind allianceFight{Rules<kAlliances>()};

} // namespace

} // namespace kelmor::practice
