#include "PracticeClient.h"
#include "WrongDefences.h"
#include "proto/battle.pb.h"
#include "proto/practice.pb.h"
#include "proto/pvp.pb.h"
#include "server/Time.h"

// The practice server's tournament: one player, and seven simulated ones that are always ready.
namespace kelmor::practice
{

namespace
{

constexpr std::time_t kDay = 86'400, kNoon = 20'447 * kDay + kDay / 2; // of a day on which there is one

class TournamentServerTest : public ServerTest
{
protected:
    TournamentServerTest()
    {
        s_saidTime = kNoon;
        server.With("ansa", [](Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().level = 20;
            player.Give({{.thing = GameTournamentToken, .count = 3}});
        });
        me = Enter("ansa");
    }
    ~TournamentServerTest() override { s_saidTime = 0; }

    template <MessageId request, MessageId answer>
    RecordOf<answer> Ask(RecordOf<request> record)
    {
        return Find<answer>(me.Send(me.template Request<request>(std::move(record)))).value_or(RecordOf<answer>());
    }
    template <MessageId request, MessageId answer>
    RecordOf<answer> Ask()
    {
        return Find<answer>(me.Send(me.Request(request))).value_or(RecordOf<answer>());
    }
    MsgTournamentUpdateRsp Now() { return Ask<MSG_TOURNAMENT_UPDATE_REQ, MSG_TOURNAMENT_UPDATE_RSP>(); }
    int Tokens()
    {
        int held = 0;
        server.With("ansa", [&](Player& player) { held = player.Get<MSG_PLAYER_DATA_RSP>().resources.at(ResTournamentToken); });
        return held;
    }
    MsgTournamentApplyRsp Apply(int heroes)
    {
        MsgTournamentApplyReq request;
        for (int i = 1; i <= heroes; ++i) request.heroes.push_back({.heroId = "HC0" + std::to_string(100 + i).substr(1)});
        return Ask<MSG_TOURNAMENT_APPLY_REQ, MSG_TOURNAMENT_APPLY_RSP>(request);
    }
    static const TournamentParticipant& Side(const TournamentSquad& squad, bool isFirst)
    {
        return squad.participants.at(!isFirst);
    }
    static DefenderInfo Five(const TournamentParticipant& side, std::size_t from)
    {
        DefenderInfo placed;
        for (const TournamentHero& hero : side.heroes)
            if (!hero.ban && (from == 0 || --from == 0) && placed.heros.size() < 5)
                placed.heros.push_back({.id = hero.hero->id, .row = static_cast<int>(placed.heros.size()), .column = 0});
        return placed;
    }
    Client me;
};

TEST_F(TournamentServerTest, ARoundGoesOnAsSoonAsHeIsReady)
{
    EXPECT_EQ(Now().phase, TGP_APPLY);
    const int tokens = Tokens();
    EXPECT_FALSE(Apply(11).result);
    EXPECT_TRUE(Apply(12).result);
    EXPECT_TRUE(Apply(12).result) << "another choice";
    EXPECT_EQ(Tokens(), tokens - 1) << "which costs nothing";
    s_saidTime += 61;
    const MsgTournamentUpdateRsp field = Now();
    ASSERT_EQ(field.phase, TGP_MATCH);
    ASSERT_EQ(field.field->squads.size(), 4u);
    const TournamentSquad& match = field.field->squads.front();
    EXPECT_EQ(match.squadPhase, TSP_BAN);
    EXPECT_EQ(Side(match, true).userId, me.user);
    for (const TournamentSquad& other : field.field->squads)
        for (const TournamentParticipant& one : other.participants)
            if (one.userId != me.user) EXPECT_LE(Side(match, false).level, one.level) << "the first is the easiest";

    const std::vector<std::string> feared{Side(match, false).heroes[0].hero->id, Side(match, false).heroes[3].hero->id};
    auto banned = Ask<MSG_TOURNAMENT_BAN_REQ, MSG_TOURNAMENT_BAN_RSP>({.heroes = feared});
    const TournamentSquad& placing = banned.field->squads.front();
    ASSERT_EQ(placing.squadPhase, TSP_DEPLOY);
    const auto bans = [](const TournamentParticipant& side) {
        return std::ranges::count_if(side.heroes, [](const TournamentHero& hero) { return hero.ban.Get(); });
    };
    EXPECT_EQ(bans(Side(placing, false)), 2);
    EXPECT_EQ(bans(Side(placing, true)), 2);
    EXPECT_TRUE(Side(placing, false).defenses.empty()) << "nobody sees them before";

    const DefenderInfo first = Five(Side(placing, true), 0), second = Five(Side(placing, true), 6);
    const auto place = [&](int slot, DefenderInfo defence) {
        const auto answer = Ask<MSG_TOURNAMENT_DEFENDER_TEAM_REQ, MSG_TOURNAMENT_DEFENDER_TEAM_RSP>(
            {.slot = slot, .defender = std::move(defence)});
        return answer.field.Has() ? Side(answer.field->squads.front(), true).defenses.size() : 0;
    };
    DefenderInfo four = first;
    four.heros.pop_back();
    EXPECT_EQ(place(1, four), 0u);
    for (const auto& [why, defence] : WrongDefences(first)) EXPECT_EQ(place(1, defence), 0u) << why;
    EXPECT_EQ(place(1, first), 1u);
    EXPECT_EQ(place(2, first), 0u) << "they stand elsewhere";
    EXPECT_EQ((Ask<MSG_TOURNAMENT_DEPLOY_REQ, MSG_TOURNAMENT_DEPLOY_RSP>().field->squads.front().squadPhase), TSP_DEPLOY);
    EXPECT_EQ(place(2, second), 2u);
    const auto ready = Ask<MSG_TOURNAMENT_DEPLOY_REQ, MSG_TOURNAMENT_DEPLOY_RSP>();
    ASSERT_EQ(ready.field->squads.front().squadPhase, TSP_BATTLE);
    EXPECT_EQ(ready.battleTime, 420);
    EXPECT_EQ(Side(ready.field->squads.front(), false).defenses.size(), 2u);
    EXPECT_EQ(place(1, first), 0u) << "the fights have begun";

    server.With("ansa", [&](Player& player) {
        MemBattleTeam team{.type = BattleTeam_Tournament};
        for (const ProxyDefHero& hero : first.heros) team.heroes.push_back({.heroId = hero.id});
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam.push_back(std::move(team));
    });
    const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
        {.mode = BATTLE_MODE_TOURNAMENT, .tournamentPos = 1, .tournamentPhase = TFP_QUARTER});
    EXPECT_GT(battle.battleId, 0);
    s_saidTime += 421; // the player doesn't attack in time, and both defences are attacked
    const MsgSet late = me.Send(me.Request<MSG_COMBAT_START_REQ>({.battleId = battle.battleId}));
    EXPECT_EQ(late.messages.front().header->err, TOURNAMENT_ALREADY_END);
    const MsgTournamentUpdateRsp after = Now();
    ASSERT_EQ(after.field->battles.size(), 2u);
    for (const TournamentBattle& battle : after.field->battles) {
        EXPECT_EQ(battle.defendId, me.user);
        EXPECT_GT(battle.attackKill + battle.defendKill, 0);
        EXPECT_TRUE(
            (Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>({.battleId = battle.battleId}).replayData->header.Has()));
    }
    EXPECT_NE(Side(after.field->squads.front(), true).rank, 0);
}

TEST_F(TournamentServerTest, WhoStaysAwayIsOutAndPlaysAgain)
{
    Apply(12);
    s_saidTime += 61 + 60 + 240 + 420;
    const MsgTournamentUpdateRsp end = Now();
    EXPECT_EQ(end.field->phase, TFP_END);
    EXPECT_EQ(Side(end.field->squads.front(), true).rank, 2);
    EXPECT_EQ(end.field->squads.size(), 7u) << "the others have played it out";
    s_saidTime += 301;
    EXPECT_EQ(Now().phase, TGP_APPLY);
    s_saidTime += kDay;
    EXPECT_EQ(Now().phase, TGP_NONE) << "not on this day";
}

TEST_F(TournamentServerTest, APrizeIsPaidOnce)
{
    Apply(12);
    s_saidTime += 61;
    Now();
    const auto win = [&](std::int64_t end) {
        server.With("ansa", [&](Player& player) {
            MsgTournamentUpdateRsp& tournament = player.Change<MSG_TOURNAMENT_UPDATE_RSP>();
            tournament.field.Make().records = {
                {.userId = me.user, .finalRewards = {{.thing = GameGemCurrency, .count = 50}}, .final = true}};
            tournament.endTime = end;
        });
    };
    const auto gems = [&] {
        int held = 0;
        server.With("ansa", [&](Player& player) { held = player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency; });
        return held;
    };
    win(0);
    const int before = gems();
    EXPECT_TRUE((Ask<MSG_TOURNAMENT_REWARD_REQ, MSG_TOURNAMENT_REWARD_RSP>().result));
    EXPECT_EQ(gems(), before + 50);
    EXPECT_FALSE((Ask<MSG_TOURNAMENT_REWARD_REQ, MSG_TOURNAMENT_REWARD_RSP>().result));
    EXPECT_EQ(gems(), before + 50);

    win(1); // it is over, and the player hasn't taken the prize
    for (int times = 0; times < 2; ++times) Now();
    server.With("ansa", [](Player& player) {
        const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
        ASSERT_EQ(std::ranges::count(mails, "MAIL/TOURNAMENT_PRIZE", &Mail::title), 1);
        const auto& things = std::ranges::find(mails, "MAIL/TOURNAMENT_PRIZE", &Mail::title)->attachments;
        ASSERT_EQ(things.size(), 1u);
        EXPECT_EQ(things.front().thing, GameGemCurrency);
        EXPECT_EQ(things.front().count, 50);
    });
    EXPECT_EQ(gems(), before + 50);
}

TEST_F(TournamentServerTest, AnOldOneDoesntHideTodays)
{
    Apply(12);
    s_saidTime = s_saidTime + 3 * kDay;
    const MsgTournamentUpdateRsp today = Now();
    EXPECT_EQ(today.phase, TGP_APPLY);
    EXPECT_FALSE(today.person.Has());
    EXPECT_GT(today.startTime, (s_saidTime - 60) * 1000);
}

} // namespace

} // namespace kelmor::practice
