#include "engine/Find.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Challenges.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "server/Loot.h"
#include "server/Residents.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/World.h"

// Records for the fastest victories. A record taken by a player is beaten by a resident a day later, unless it is too fast.
namespace kelmor::practice
{

namespace
{

struct RecordRow
{
    std::string id, encounter, holder, victoryLoot, breakLoot, scene;
    int group = 0, time = 0, tier = 0, foodCost = 0, level = 1;
};
const ServerSheet<RecordRow> rows{"PracticeRecords", [](Columns<RecordRow>& column) {
                                      column("Id", &RecordRow::id).Key();
                                      column("Group", &RecordRow::group);
                                      column("Encounter", &RecordRow::encounter);
                                      column("Level", &RecordRow::level);
                                      column("Holder", &RecordRow::holder);
                                      column("Time", &RecordRow::time);
                                      column("Tier", &RecordRow::tier);
                                      column("Food", &RecordRow::foodCost);
                                      column("VictoryLoot", &RecordRow::victoryLoot);
                                      column("BreakLoot", &RecordRow::breakLoot);
                                      column("Scene", &RecordRow::scene);
                                  }};
const ServerSetting<std::string> kFrom{"HallOfFameUnlock", ""};
constexpr int kDay = 86'400, kFaster = 3; // s
constexpr int kBelowPlayer = 3;           // levels that a record's enemies are at most below the player

// The fastest time that a resident can reach.
int FastestOf(const RecordRow& row) { return row.time * 5 / 6; }

HallRecord& RecordOfRow(World& world, const RecordRow& row)
{
    auto& all = world.Change<HallOfFame>().records;
    auto record = std::ranges::find(all, row.id, &HallRecord::id);
    if (record == all.end()) record = all.insert(all.end(), {.id = row.id});
    if (!world.Has(record->holder)) { // a new record, or one whose holder's account has been deleted
        const Player* first = world.FindByName(row.holder);
        *record = {.id = row.id, .holder = first ? first->Id() : "", .time = row.time};
    }
    const Player* holder = world.Find(record->holder);
    if (!holder) return *record; // its file can't be read at the moment
    if (!IsPlayed(*holder)) {
        if (record->time <= FastestOf(row)) record->time = row.time; // from a time when residents had no limit
    } else if (record->since > 0 && Now() >= record->since + kDay && record->time - kFaster > FastestOf(row)) {
        if (const Player* other = world.FindByName(row.holder)) {
            record->holder = other->Id();
            record->time -= kFaster;
            record->since += kDay;
        }
    }
    return *record;
}

// The holder's team as Dares::championsBeaten names it. Returns the holder of the last look at the record, so that the answer
// doesn't change during a fight.
std::string TeamNameOf(World& world, const std::string& id)
{
    const HallRecord* record = FindIn(world.Get<HallOfFame>().records, id, &HallRecord::id);
    return id + ":" + (record ? std::string(record->holder) : std::string());
}

bool IsWon(const Player& player, const std::string& id, bool isAgainstHolder)
{
    const Dares& state = player.World().Get<Dares>(player.Id());
    return isAgainstHolder ? Contains(state.championsBeaten, TeamNameOf(player.World(), id))
                           : Contains(state.recordsFought, id);
}

std::vector<BattleHero> EnemiesFor(const Player& player, const RecordRow& row)
{
    const std::size_t count = EnemiesOf(row.encounter, CampaignDifficultyNormal).size();
    const int level = std::max(row.level, player.Get<MSG_PLAYER_DATA_RSP>().level - kBelowPlayer);
    std::vector<BattleHero> enemies = EnemiesOf(row.encounter, CampaignDifficultyNormal, AllAs(count, level));
    for (BattleHero& one : enemies) one.memHero.Make().power = PowerOf(one.memHero);
    return enemies;
}

// The holder's five best heroes, in battle order.
std::vector<BattleHero> TeamOfHolder(const World& world, const std::string& id)
{
    std::vector<BattleHero> team;
    const Player* holder = world.Find(id);
    if (!holder) return team;
    const std::vector<std::string> best = BestFive(*holder);
    for (const MsgHeroInfo& hero : holder->Get<MSG_PLAYER_DATA_RSP>().heroInfo) {
        if (!Contains(best, std::string_view(hero.heroInfo->id))) continue;
        const int place = static_cast<int>(team.size());
        team.push_back({.memHero = hero.heroInfo,
                        .row = place,
                        .column = place % 2,
                        .heroId = (TEAM_ENEMY << 24) + 1 + place,
                        .enableProfession = true});
        team.back().memHero.Make().power = PowerOf(hero.heroInfo);
    }
    return team;
}

std::vector<GuinnessChallengeInfo> RecordsFor(Player& player)
{
    std::vector<GuinnessChallengeInfo> infos;
    World& world = player.World();
    world.Everybody(); // creates the residents, who hold the records
    const std::vector<std::string>& broken = world.Get<Dares>(player.Id()).recordsBroken;
    for (const RecordRow& row : rows.Rows()) {
        const HallRecord record = RecordOfRow(world, row);
        const Player* holder = world.Find(record.holder);
        if (!holder) continue;
        const MsgPlayerDataRsp& card = holder->Get<MSG_PLAYER_DATA_RSP>();
        GuinnessChallengeInfo& info = infos.emplace_back();
        info = {.challengeId = row.id,
                .challengeIndex = row.group,
                .userId = holder->Id(),
                .time = record.time,
                .foodCost = row.foodCost,
                .victoryLoot = row.victoryLoot,
                .breakLoot = Contains(broken, row.id) ? "" : row.breakLoot,
                .userInfo = GuinnessUserInfo{.name = card.name,
                                             .allianceName = card.allianceName,
                                             .level = card.level,
                                             .portrait = card.portrait,
                                             .frameIcon = card.portraitFrame},
                .tier = row.tier,
                .victoryRecord = {IsWon(player, row.id, false), IsWon(player, row.id, true)},
                .breakRecord = holder == &player,
                .playerHeroes = TeamOfHolder(world, record.holder),
                .enemyHeroes = EnemiesFor(player, row)};
        info.records.push_back({.userId = holder->Id(),
                                .allianceName = card.allianceName,
                                .userName = card.name,
                                .time = record.time,
                                .portrait = card.portrait,
                                .portraitFrame = card.portraitFrame,
                                .level = card.level});
    }
    return infos;
}

void Tell(Player& player, bool opens)
{
    player.Send<MSG_GUINNESS_CHALLENGE_OPEN_RSP>({.guinnessChallenges = RecordsFor(player), .openScreen = opens});
}
const AtEntry atEntry{[](Player& player) {
    if (HasWon(player, kFrom)) Tell(player, false);
}};
const Counter opens{[](Player& player, const Happening& deed) {
    if (deed.kind == GAME_EVENT_TYPE_CAMPAIGN && deed.id == kFrom.Get() && deed.detail == kFirstVictory) Tell(player, false);
}};
const Handler<MSG_GUINNESS_CHALLENGE_OPEN_REQ> open = [](Player& player) { Tell(player, true); };

std::vector<GameThingInfo> Cost(const Player& player, const MsgCombatInitRsp& battle)
{
    const std::string id(battle.challengeId);
    const bool isWon = IsWon(player, id, battle.encounterDifficulty == CampaignDifficultyElite);
    return {{.thing = GameFoodCurrency, .count = isWon ? 0 : rows.Get(id).foodCost}};
}

ErrorCode Begin(Player& player, const MsgCombatInitReq& request, MsgCombatInitRsp& battle)
{
    const RecordRow* row = rows.Find(std::string(request.guinnessChallengeId));
    if (!row || !HasWon(player, kFrom)) return CAMPAIGN_NOT_EXIST;
    const HallRecord record = RecordOfRow(player.World(), *row); // before the price, which depends on its holder
    battle.challengeId = row->id;
    battle.encounterDifficulty = request.encounterDifficulty;
    if (!player.Has(Cost(player, battle))) return NOT_ENOUGH_FOOD;
    battle.scene = row->scene;
    battle.configuredHeros = request.encounterDifficulty == CampaignDifficultyElite
                                 ? TeamOfHolder(player.World(), record.holder)
                                 : EnemiesFor(player, *row);
    return battle.configuredHeros.empty() ? INCOMPLETE_CONFIG : NONE;
}

void End(Player& player, const MsgCombatInitRsp& battle, const MsgCombatEndReq& report, MsgCombatEndRsp& answer)
{
    const RecordRow* row = rows.Find(std::string(battle.challengeId));
    answer.challengeId = battle.challengeId;
    answer.duration = report.duration;
    if (!row || answer.result != CombatResult_Victory) return;
    const bool isAgainstHolder = battle.encounterDifficulty == CampaignDifficultyElite;
    Dares& state = player.World().Change<Dares>(player.Id());
    Loot loot(static_cast<std::uint64_t>(battle.battleId));
    if (!IsWon(player, row->id, isAgainstHolder)) {
        if (isAgainstHolder)
            state.championsBeaten.push_back(TeamNameOf(player.World(), row->id));
        else
            state.recordsFought.push_back(row->id);
        loot.Roll(row->victoryLoot);
    }
    HallRecord& record = RecordOfRow(player.World(), *row);
    if (!isAgainstHolder && report.duration < record.time) {
        record.holder = player.Id();
        record.time = std::max<int>(report.duration, 1);
        record.since = Now();
        answer.breakRecord = true;
        if (!Contains(state.recordsBroken, row->id)) { // each record is rewarded once
            state.recordsBroken.push_back(row->id);
            loot.Roll(row->breakLoot);
        }
    }
    answer.rewards = std::move(loot.things);
    Tell(player, false);
}
const BattleKind fight{{.mode = BATTLE_MODE_GUINNESS_CHALLENGE,
                        .team = BattleTeam_GuinnessChallenge,
                        .begin = &Begin,
                        .cost = &Cost,
                        .end = &End}};

} // namespace

} // namespace kelmor::practice
