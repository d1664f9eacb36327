/*
 * Takes away the reason for a fight between its steps and checks who gets food and war tokens
 * back. Each Case names a time, the fight to ask for, what happens meanwhile and the outcome
 * expected. Three members of one alliance prepare the same fight: the winner and the loser begin
 * before the change and end after it, while the late one tries to begin only afterwards. The
 * server's time is s_saidTime, which the test moves by hand, so nothing waits.
 */
#include "PracticeClient.h"
#include "engine/Find.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Alliances.h"
#include "server/Time.h"
#include "server/Wars.h"

// Fights whose reason is gone before they begin, or before they end.
namespace kelmor::practice
{

namespace
{

constexpr int kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
// A whole number of days, so that Now() / kDay turns over exactly at its start: 20,445 * 86,400 =
// 1,766,448,000.
constexpr std::time_t kDayA = 20'445 * std::time_t{kDay}; // days B and C follow

// One raid per alliance and chapter: alliance 7 has the key 7-11. The ending must match the
// chapter set in Raid, and the player must have an alliance.
StandingRaid& RaidOf(const Player& player)
{
    return player.World().Change<StandingRaid>(std::to_string(AllianceOf(player)->detail->allianceId) + "-11");
}
MsgCombatInitReq Raid(Player& player)
{
    // All three players write to this same raid, and each call puts fresh bosses in place. That
    // works because everybody prepares before anybody begins.
    StandingRaid& raid = RaidOf(player);
    raid.chapter = 11;
    raid.state = AllianceRaidsInProcess;
    // Ends within a minute, so the case that lets two minutes pass finds it over.
    raid.end = Now() + kMinute;
    raid.gifts.push_back({.userId = player.Id()});
    raid.bosses = {{.campaign = "Hunt_Rask", .wounds = {{.heroId = "Rask", .maxHp = 1000}}}, {.campaign = "Hunt_Oak"}};
    return {.mode = BATTLE_MODE_ALLIANCE_CAMPAIGN, .campaignName = "Hunt_Rask"};
}

template <BattleMode mode>
std::string PlaceOf(const Player& player)
{
    // The alliance is looked up only for its own boss, which has a place per alliance, such as
    // AllianceMiniBoss-7.
    return mode == BATTLE_MODE_WORLDBOSS  ? ""
           : mode == BATTLE_MODE_TEN_HERO ? "TenHeroBoss"
                                          : "AllianceMiniBoss-" + std::to_string(AllianceOf(player)->detail->allianceId);
}
template <BattleMode mode>
MsgCombatInitReq Boss(Player& player)
{
    return {.mode = mode, .campaignName = player.World().Get<StandingBoss>(PlaceOf<mode>(player)).id};
}
template <BattleMode mode>
void Fall(Player& player)
{
    // Strikes down the whole boss. Doing so again changes nothing, which matters as it runs once
    // for each player.
    for (CombatHeroState& one : player.World().Change<StandingBoss>(PlaceOf<mode>(player)).wounds) one.defeat = true;
}

MsgCombatInitReq War(Player& player)
{
    // Only the first player to ask declares the war. The others find it already going on.
    if (!WarOf(player)) Declare(player, WarOpponents(player).front()->detail->allianceId, 2);
    return {.mode = BATTLE_MODE_ALLIANCE_WAR, .warNode = "Post2"};
}

MsgCombatInitReq Friend(Player& player)
{
    // Leaves the challenge's id open, for Prepare to fill in.
    return {.mode = BATTLE_MODE_DAILY_CHALLENGE, .dailyChallengePlayerId = player.World().FindByName("Perrin")->Id()};
}
MsgCombatInitReq Special(Player&) { return {.mode = BATTLE_MODE_SPECIAL_CHALLENGE, .dailyChallengeId = "SC1"}; }

MsgCombatInitReq SmallBoss(Player& player)
{
    // Kept under the player's own id, so each of the three has a small boss of their own.
    Dares& state = player.World().Change<Dares>(player.Id());
    state.miniBeaten.assign(3, false);
    // The end is in milliseconds, one minute ahead, and its case lets two minutes pass.
    state.miniBoss = MiniBoss{.miniBossId = "Plate", .endTime = NowMilliseconds() + 60'000, .chapter = 1};
    return {.mode = BATTLE_MODE_MINIBOSS, .campaignName = "Ember", .miniBossId = "Plate"};
}

struct Case
{
    const char* name;
    // When the fight is prepared and, for winner and loser, begun.
    std::time_t at;
    MsgCombatInitReq (*ask)(Player&);
    void (*meanwhile)(Player&); // null: only time passes
    int later;                  // s
    ErrorCode refusal;          // of a fight that hasn't begun
    // Whether the player then holds exactly as much as before the fight began.
    bool isBackIfWon, isBackIfLost;
};
// GoogleTest finds this by the argument's type and shows the name in place of the raw bytes.
void PrintTo(const Case& one, std::ostream* out) { *out << one.name; }

// 8:05 and 9:05 on day A. With kLate added, 8:05 becomes 23:05, so one more hour leads into the
// next day.
constexpr std::time_t kEight = kDayA + 8 * kHour + 5 * kMinute, kNine = kEight + kHour, kC = 2 * kDay, kLate = 15 * kHour;
const Case kCases[]{
    {"TheRaidsBossFalls", kEight, &Raid, [](Player& player) { RaidOf(player).bosses.front().fell = Now(); }, 0,
     ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE, true, true},
    {"TheRaidEnds", kEight, &Raid, nullptr, 2 * kMinute, ALLIANCE_RAIDS_NOT_STARTED, true, true},
    {"AnAllyFightsTheRaidsBoss", kEight, &Raid,
     [](Player& player) { RaidOf(player).bosses.front().busyUntil = Now() + kMinute; }, 0, NONE, false, false},
    {"TheGiantFalls", kEight, &Boss<BATTLE_MODE_WORLDBOSS>, &Fall<BATTLE_MODE_WORLDBOSS>, 0,
     ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE, true, true},
    {"TheGiantLeaves", kEight, &Boss<BATTLE_MODE_WORLDBOSS>, nullptr, kHour / 2, WORLDBOSS_NOT_EXIST, false, false},
    {"TheBossOfTenHeroesFalls", kNine + kC, &Boss<BATTLE_MODE_TEN_HERO>, &Fall<BATTLE_MODE_TEN_HERO>, 0,
     ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE, true, true},
    {"TheAlliancesBossFalls", kNine, &Boss<BATTLE_MODE_ALLIANCE_MINIBOSS>, &Fall<BATTLE_MODE_ALLIANCE_MINIBOSS>, 0,
     ALLIANCE_RAIDS_CAMPAIGN_HAS_BEEN_DONE, true, true},
    {"AnAllyTakesThePlace", kEight, &War,
     [](Player& player) {
         // The same place that War asks for, now held by the player's own side.
         FindPlace(ChangeWar(player.World(), AllianceOf(player)->war), "Post2")->ownerId =
             AllianceOf(player)->detail->allianceId;
     },
     0, ALLIANCE_WAR_NODE_CAPTURED, true, true},
    {"TheWarEnds", kEight, &War, nullptr, 20 * kMinute, ALLIANCE_WAR_NOT_INPROCESS, true, true},
    {"AnotherFriendHelps", kEight, &Friend,
     [](Player& player) {
         // The number of the day, 20,445 on day A: the division drops the hours.
         player.World().Change<Dares>(player.World().FindByName("Perrin")->Id()).dailyDone = static_cast<int>(Now() / kDay);
     },
     0, DAILY_CHALLENGE_IS_DONE, true, true},
    {"TheFriendsDayEnds", kEight + kLate, &Friend, nullptr, kHour, DAILY_CHALLENGE_OUT_OF_TIME, false, true},
    {"TheSpecialDayEnds", kEight + kLate + kC, &Special, nullptr, kHour, DAILY_CHALLENGE_OUT_OF_TIME, false, true},
    {"ThePlayerSweepsTheTier", kEight + kC, &Special,
     [](Player& player) {
         Dares& state = player.World().Change<Dares>(player.Id());
         // Dividing and multiplying again gives the second at which the day began.
         state.specialBegan = static_cast<int>(Now() / kDay * kDay);
         state.specialWon = state.specialWon + 1;
     },
     0, NONE, true, true},
    {"TheSmallBossLeaves", kEight, &SmallBoss, nullptr, 2 * kMinute, NONE, false, true}};

class GoneTest : public ServerTest, public testing::WithParamInterface<Case>
{
protected:
    GoneTest()
    {
        // Ten minutes early, so the players enter and take their seats before the time of the
        // case.
        const int start = static_cast<int>(GetParam().at) - 10 * kMinute;
        server.With("clock", [=](Player& player) { player.World().Change<WorldClock>().lived = start; }); // saves its history
        s_saidTime = start;
    }
    // The said time outlives the fixture, and later tests would inherit it.
    ~GoneTest() override { s_saidTime = 0; }

    // A member of the same alliance, with a saved team for every fight.
    Client Come(const std::string& name)
    {
        Client client = Enter(name);
        server.With(name, [&](Player& player) {
            // The first to come picks the alliance, and the others join the same one.
            if (m_alliance == 0) m_alliance = AlliancesAround(player).front()->detail->allianceId;
            StandingAlliance& alliance = ChangeAlliance(player.World(), m_alliance);
            Seat(alliance, player, AlliancePosMember);
            FindIn(alliance.seats, player.Id(), &AllianceSeat::userId)->since = 1;
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            for (const char* node : {"C1_E1_Elite", "C1_E2_Elite"}) data.campaignHistory.push_back({.name = node, .score = 90});
            // The list may be shorter than the currencies set below, so it is lengthened before
            // they are indexed.
            data.resources.resize(ResEnd);
            data.resources[ResFoodCurrency] = 1000;
            data.resources[ResWarToken] = 10;
        });
        return client;
    }
    int Held(const std::string& name)
    {
        int held = 0;
        server.With(name, [&](Player& player) {
            const auto& resources = player.Get<MSG_PLAYER_DATA_RSP>().resources;
            // One sum serves every mode, whichever of the two the fight costs: 1000 food and 10
            // tokens make 1010.
            held = resources[ResFoodCurrency] + resources[ResWarToken];
        });
        return held;
    }
    template <MessageId request, MessageId answer>
    RecordOf<answer> Ask(Client& client, RecordOf<request> record)
    {
        const MsgSet news = client.Send(client.Request<request>(std::move(record)));
        const auto* told = FindIn(news.messages, [](const MsgProto& message) { return message.header->id == answer; });
        // Every Ask overwrites m_error, so it must be read before the next one. SYSTEM stands for
        // an answer that didn't come, in which case the returned record is empty.
        m_error = told ? told->header->err.Get() : SYSTEM;
        return Find<answer>(news).value_or(RecordOf<answer>());
    }
    MsgCombatInitRsp Prepare(const std::string& name, Client& client)
    {
        MsgCombatInitReq request;
        server.With(name, [&](Player& player) {
            request = GetParam().ask(player);
            auto& teams = player.Change<MSG_PLAYER_DATA_RSP>().battleTeam;
            // A copy, because the loop below adds to the same list and may move its elements.
            const auto heroes = teams.front().heroes;
            // Eight types, each with and without the campaign's name, add 16 teams, so every kind
            // of fight finds one.
            for (const BattleTeamType type :
                 {BattleTeam_Raids, BattleTeam_WorldBoss, BattleTeam_TenHero, BattleTeam_AllianceMiniBoss, BattleTeam_War,
                  BattleTeam_DailyChallenge, BattleTeam_SpecialChallenge, BattleTeam_MiniBoss})
                for (const std::string& key : {std::string(), std::string(request.campaignName)})
                    teams.push_back({.heroes = heroes, .type = type, .secondaryType = key});
        });
        if (request.mode == BATTLE_MODE_DAILY_CHALLENGE) // the same for everybody
            request.dailyChallengeId =
                Ask<MSG_DAILY_CHALLENGE_REQ, MSG_DAILY_CHALLENGE_RSP>(client, {}).dailyChallenge->challengeId;
        // Kept before the request is moved away, so the late player can send it again. The last
        // player to prepare leaves theirs, which will do as all ask for the same fight.
        m_request = request;
        const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(client, std::move(request));
        EXPECT_EQ(m_error, NONE) << EnumName(m_error);
        return battle;
    }
    ErrorCode Begin(Client& client, const MsgCombatInitRsp& battle)
    {
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(client, {.battleId = battle.battleId});
        return m_error;
    }
    CombatResult End(Client& client, const MsgCombatInitRsp& battle, CombatResult result)
    {
        // Nothing is fought: the result is simply claimed, with all the player's heroes alive.
        MsgCombatEndReq end{.battleId = battle.battleId, .result = result, .duration = 100};
        for (const MemHero& hero : battle.playerHeroes)
            end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
        return Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(client, std::move(end)).result;
    }

    std::int64_t m_alliance = 0;
    MsgCombatInitReq m_request;
    ErrorCode m_error = NONE;
};

TEST_P(GoneTest, NobodyPaysForAFightThatCantCount)
{
    const Case& now = GetParam();
    // They come in this order, and each starts with the same stock.
    Client late = Come("late"), winner = Come("winner"), loser = Come("loser");
    s_saidTime = now.at;
    const auto lateBattle = Prepare("late", late), won = Prepare("winner", winner), lost = Prepare("loser", loser);
    // Taken after preparing and before beginning. The winner's amount stands for all three.
    const int held = Held("winner");
    EXPECT_EQ(Begin(winner, won), NONE);
    EXPECT_EQ(Begin(loser, lost), NONE);
    // Beginning is what costs, so the late player has paid nothing yet.
    EXPECT_LT(Held("winner"), held);

    // Runs once for each player, so that changes to a player's own state reach all three. Changes
    // to the shared world must bear being repeated.
    for (const char* name : {"late", "winner", "loser"})
        if (now.meanwhile) server.With(name, now.meanwhile);
    s_saidTime = s_saidTime + now.later;

    EXPECT_EQ(EnumName(Begin(late, lateBattle)), EnumName(now.refusal));
    // The late player keeps everything exactly when the start is refused, and pays when it is
    // allowed.
    EXPECT_EQ(Held("late") == held, now.refusal != NONE);
    if (now.refusal != NONE) {
        // Asking anew must meet the same refusal as beginning the prepared battle did.
        Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(late, m_request);
        EXPECT_EQ(EnumName(m_error), EnumName(now.refusal));
    }
    // The result is accepted as reported even when the fight no longer counts. Only the price is
    // treated differently.
    EXPECT_EQ(End(winner, won, CombatResult_Victory), CombatResult_Victory);
    EXPECT_EQ(Held("winner") == held, now.isBackIfWon);
    EXPECT_EQ(End(loser, lost, CombatResult_Defeat), CombatResult_Defeat);
    // Victory and defeat can differ: when the friend's day ends, the loser gets the price back and
    // the winner doesn't.
    EXPECT_EQ(Held("loser") == held, now.isBackIfLost);
}

// Uses the case's name as the test's, so names must be unique and made of letters, digits or
// underscores.
INSTANTIATE_TEST_SUITE_P(, GoneTest, testing::ValuesIn(kCases), [](const auto& one) { return std::string(one.param.name); });

} // namespace

} // namespace kelmor::practice
