#include "AnsaTest.h"
#include "WrongDefences.h"
#include "proto/ability.pb.h"
#include "proto/battle.pb.h"
#include "proto/battle_log.pb.h"
#include "proto/player.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Deeds.h"
#include "server/Residents.h"
#include "server/World.h"
#include "server/features/Heroes.h"

// The practice server's arena: opponents, and attacks while the player is away.
namespace kelmor::practice
{

namespace
{

class ArenaServerTest : public AnsaTest
{
protected:
    ArenaServerTest() : AnsaTest({"HC004", "HC005", "HC010"}) {}
    void Finish(const char* node)
    {
        server.With("ansa", [&](Player& player) { Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = node, .count = 90}); });
    }
};

TEST_F(ArenaServerTest, ItOpensWithTheRoadAndTheBestStandThereAlready)
{
    Finish("C1_E6_Normal");
    server.With("ansa", [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().pvpLevel, 0); });
    Client ansa = Enter("ansa");
    Finish("C1_E7_Normal");
    const auto news = Ask<MSG_COMBAT_BATTLE_LIST_REQ, MSG_DEFENDER_TEAM_NTY>(ansa);
    EXPECT_EQ(news.defenders->heros.size(), 5u) << "the client shows them without a new log-in";
    server.With("ansa", [](Player& player) {
        const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
        EXPECT_EQ(data.pvpLevel, LeagueBronze);
        EXPECT_EQ(data.defenders->heros.size(), 5u);
        for (const ProxyDefHero& hero : data.defenders->heros)
            EXPECT_EQ(hero.column, hero.id == "HC002" || hero.id == "HC003") << "Maren and Tilo stand behind the others";
        EXPECT_EQ(player.Get<MSG_MAIL_LIST_RSP>().mails.size(), 1u);
    });
}

TEST_F(ArenaServerTest, FiveAreOfferedAndTwoAtLeastCanBeBeaten)
{
    Finish("C1_E7_Normal");
    Client ansa = Enter("ansa");
    for (int i = 0; i < 10; ++i) {
        server.With("ansa", [](Player& player) { player.Give({{.thing = GameGoldCurrency, .count = 1000}}); });
        const auto list = Ask<MSG_COMBAT_OPPONENT_LIST_REQ, MSG_COMBAT_OPPONENT_LIST_RSP>(ansa, {.isGetCurrent = i == 0});
        ASSERT_EQ(list.opponents.size(), 5u);
        EXPECT_GE(std::ranges::count(list.opponents, "Mill Street", &CombatOpponentInfo::allianceName), 2);
        for (const CombatOpponentInfo& one : list.opponents) EXPECT_EQ(one.heros.size(), 5u) << std::string(one.name);
    }
}

TEST_F(ArenaServerTest, ThreeComeWhileHeIsAwayAndEachCanBeAvenged)
{
    Finish("C1_E7_Normal");
    Enter("ansa");
    server.With("ansa", [](Player& player) {
        player.Give({{.thing = GameHero, .count = 1, .key = "HC011"}});
        FindHero(player, "HC011")->commander.Make().teamCmdId = "Banner";
        DefenderInfo& defence = player.Change<MSG_PLAYER_DATA_RSP>().defenders.Make();
        defence.heros.at(0).id = defence.teamCmdHeroId = "HC011";
    });
    const auto leads = [](const MsgCombatCommand& command) {
        const auto* ability = command.body->Find(CombatCommandBody::cmdArmyAbility);
        return ability && ability->abilitySlot == AS_TeamCmd;
    };
    s_saidTime = kNoon + kDay;
    Client ansa = Enter("ansa");
    const auto fights = Ask<MSG_COMBAT_BATTLE_LIST_REQ, MSG_COMBAT_BATTLE_LIST_RSP>(ansa);
    ASSERT_EQ(fights.pvpDefendHistory.size(), 3u);
    server.With("ansa", [](Player& player) { EXPECT_TRUE(player.Get<MSG_PLAYER_DATA_RSP>().isNotice); });
    for (const PvpBattleHistory& fight : fights.pvpDefendHistory) {
        const auto log = Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>(
            ansa, {.battleId = fight.common->battleId, .replayMode = RM_HistoryReplay});
        EXPECT_TRUE(log.replayData->header.Has());
        EXPECT_TRUE(std::ranges::any_of(log.replayData->commands, leads)) << "the leader of the defence";
        EXPECT_LT(fight.attacker->ratingChange * fight.defender->ratingChange, 0);
    }
    const PvpBattleHistory& first = fights.pvpDefendHistory.front();
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam = {
            {.heroes = {{.heroId = "HC001", .column = 0, .row = 1, .hasValidPos = true}}, .type = BattleTeam_Pvp}};
    });
    const auto revenge = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_SIEGE,
                                                                              .isRevenge = true,
                                                                              .revengeId = first.revengeId,
                                                                              .revengeBattleId = first.common->battleId});
    EXPECT_EQ(revenge.opponentUserId, first.revengeId);
    s_saidTime = kNoon + 2 * kDay;
    EXPECT_EQ((Ask<MSG_COMBAT_BATTLE_LIST_REQ, MSG_COMBAT_BATTLE_LIST_RSP>(ansa).pvpDefendHistory.size()), 3u)
        << "nobody comes until he has looked";
}

TEST_F(ArenaServerTest, WhoeverLeavesAFightHasPaidForIt)
{
    Finish("C1_E7_Normal");
    Client ansa = Enter("ansa");
    std::string peer, better;
    server.With("ansa", [&](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.battleTeam = {
            {.heroes = {{.heroId = "HC001", .column = 0, .row = 1, .hasValidPos = true}}, .type = BattleTeam_Pvp}};
        player.Give({{.thing = GamePvpTicket, .count = 5}, {.thing = GameGemCurrency, .count = 100}});
        player.World().Everybody();
        peer = player.World().FindByName("Pim")->Id();
        better = player.World().FindByName("Torvald")->Id();
    });
    const auto challenge = [&](const std::string& who) {
        const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
            ansa, {.mode = BATTLE_MODE_SIEGE, .isChallenge = true, .challengeId = who});
        Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
        int tickets = 0;
        server.With("ansa", [&](Player& player) { tickets = player.Get<MSG_PLAYER_DATA_RSP>().resources[ResPvpTicket]; });
        return tickets;
    };
    const int before = challenge(better); // of another league: no fight
    EXPECT_EQ(challenge(peer), before - 1);
    EXPECT_EQ(challenge(peer), before - 2) << "the game was closed in the middle of the last one";
}

TEST_F(ArenaServerTest, ADefeatIsNoBetterRank)
{
    Finish("C1_E7_Normal");
    Client ansa = Enter("ansa");
    std::string peer;
    server.With("ansa", [&](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam = {
            {.heroes = {{.heroId = "HC001", .column = 0, .row = 1, .hasValidPos = true}}, .type = BattleTeam_Pvp}};
        player.Give({{.thing = GamePvpTicket, .count = 5}, {.thing = GameGemCurrency, .count = 100}});
        player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().bestPvPRankAttained = 500;
        player.World().Everybody();
        peer = player.World().FindByName("Pim")->Id();
    });
    const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
        ansa, {.mode = BATTLE_MODE_SIEGE, .isChallenge = true, .challengeId = peer});
    Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
    const auto end = Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(
        ansa, {.battleId = battle.battleId, .result = CombatResult_Defeat, .duration = 20});
    ASSERT_LT(end.pvpSelfMini->ratingOffset, 0);
    server.With("ansa",
                [](Player& player) { EXPECT_EQ(player.Get<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().bestPvPRankAttained, 500); });
}

TEST_F(ArenaServerTest, HighRatingsLevelOff)
{
    Finish("C1_E7_Normal");
    Client ansa = Enter("ansa");
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().battleTeam = {
            {.heroes = {{.heroId = "HC001", .column = 0, .row = 1, .hasValidPos = true}}, .type = BattleTeam_Pvp}};
        player.Give({{.thing = GamePvpTicket, .count = 10}});
    });
    Ask<MSG_COMBAT_OPPONENT_LIST_REQ, MSG_COMBAT_OPPONENT_LIST_RSP>(ansa, {.isGetCurrent = true});
    int won = 100, lost = 0; // at the rating before
    for (const int rating : {1500, 3500, 45'000}) {
        SCOPED_TRACE(rating);
        for (const CombatResult result : {CombatResult_Victory, CombatResult_Defeat}) {
            server.With("ansa", [&](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().rating = rating; });
            const auto battle =
                Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_SIEGE, .opponentUserIndex = 0});
            Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
            const auto end = Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(
                ansa, {.battleId = battle.battleId,
                       .result = result,
                       .duration = 20,
                       .heroStatus = {{.heroId = "HC001", .hp = 10, .ownedBy = TEAM_FRIEND}}});
            const int change = end.pvpSelfMini->ratingOffset;
            int& before = result == CombatResult_Victory ? won : lost;
            EXPECT_LT(change, before);
            before = change;
        }
    }
    EXPECT_GT(won, 0) << "a victory never costs rating";
    EXPECT_GE(lost, -60) << "years of climbing aren't lost in a day";
}

TEST_F(ArenaServerTest, DefendersStandOnTheField)
{
    Client ansa = Enter("ansa");
    const DefenderInfo good{.heros = {{.id = "HC001", .row = 2, .column = 0}, {.id = "HC002", .row = 4, .column = 2}}};
    const auto saved = [&](const DefenderInfo& defence) {
        ansa.Send(ansa.Request<MSG_SAVE_DEFENDER_TEAM_REQ>({.defenders = defence}));
        bool isSaved = false;
        server.With("ansa",
                    [&](Player& player) { isSaved = Write(*player.Get<MSG_PLAYER_DATA_RSP>().defenders) == Write(defence); });
        return isSaved;
    };
    EXPECT_TRUE(saved(good));
    for (const auto& [why, defence] : WrongDefences(good)) EXPECT_FALSE(saved(defence)) << why;
    DefenderInfo six = good;
    for (const char* hero : {"HC003", "HC004", "HC005", "HC010"})
        six.heros.push_back({.id = hero, .row = static_cast<int>(six.heros.size()) - 2, .column = 1});
    EXPECT_FALSE(saved(six)) << "five at most";

    server.With("ansa", [&](Player& player) { // an older account
        for (const BattleHero& hero : DefendersOf(player, WrongDefences(good).front().defence))
            EXPECT_TRUE(IsOnField(hero.row, hero.column));
    });
}

TEST_F(ArenaServerTest, SoldiersOfADefenceHaveTheirBasicAbility)
{
    server.With("ansa", [&](Player& player) {
        auto& troops = player.Change<MSG_PLAYER_DATA_RSP>().troops;
        const auto pikemen = std::ranges::find(troops, "Pikemen", &TroopInfo::type);
        ASSERT_NE(pikemen, troops.end());
        pikemen->unlock = true;
        const auto ability = [&] {
            const auto heroes =
                DefendersOf(player, {.heros = {{.id = "HC001", .row = 2, .column = 0}}, .defTroop = pikemen->index});
            return heroes.empty() ? std::string() : std::string(heroes.front().troopLevelAbility);
        };
        EXPECT_EQ(ability(), "PikeDrill");
        pikemen->levelAbility = "LanceDrill"; // rolled
        EXPECT_EQ(ability(), "LanceDrill");
    });
}

TEST_F(ArenaServerTest, AnotherPlayersAttackIsSeenWatchedAndAvenged)
{
    Finish("C1_E7_Normal");
    server.With("brida", [](Player& player) {
        MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.name = "Brida";
        Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E7_Normal", .count = 90});
    });
    for (const char* name : {"ansa", "brida"})
        server.With(name, [](Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().battleTeam = {
                {.heroes = {{.heroId = "HC001", .column = 0, .row = 1, .hasValidPos = true}}, .type = BattleTeam_Pvp}};
            player.Give({{.thing = GamePvpTicket, .count = 5}, {.thing = GameGemCurrency, .count = 100}});
        });
    Client ansa = Enter("ansa"), brida = Enter("brida");
    ansa.Send(ansa.Request<MSG_PLAYER_DATA_REQ>({}));

    const auto battle = Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(
        brida, {.mode = BATTLE_MODE_SIEGE, .isChallenge = true, .challengeId = ansa.user});
    ASSERT_GT(battle.battleId, 0);
    Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(brida, {.battleId = battle.battleId});
    MsgCombatEndReq end{.battleId = battle.battleId,
                        .result = CombatResult_Victory,
                        .duration = 20,
                        .heroStatus = {{.heroId = "HC001", .hp = 10, .ownedBy = TEAM_FRIEND}}};
    end.replayData.Make().header = MsgCombatCommandSetHeader{.battleId = battle.battleId};
    ASSERT_EQ((Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(brida, std::move(end)).result), CombatResult_Victory);
    server.With("brida", [](Player& player) { EXPECT_GT(player.Get<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().bestPvPRankAttained, 0); });

    const auto told = Find<MSG_COMBAT_BATTLE_LIST_RSP>(ansa.Send(ansa.Request(MSG_PLAYER_BEHAVIOUR_INFO_REQ)));
    ASSERT_TRUE(told && told->pvpDefendHistory.size() == 1) << "without being asked";
    const PvpBattleHistory& fight = told->pvpDefendHistory.front();
    EXPECT_EQ(fight.attacker->name, "Brida");
    EXPECT_EQ(fight.common->result, CombatResult_Victory);
    EXPECT_LT(fight.defender->ratingChange, 0);
    EXPECT_TRUE((Ask<MSG_COMBAT_REPLAY_REQ, MSG_COMBAT_REPLAY_RSP>(
                     ansa, {.battleId = fight.common->battleId, .replayMode = RM_HistoryReplay})
                     .replayData->header.Has()));
    EXPECT_EQ((Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_SIEGE,
                                                                    .isRevenge = true,
                                                                    .revengeId = fight.revengeId,
                                                                    .revengeBattleId = fight.common->battleId})
                   .opponentUserId),
              brida.user);
}

TEST_F(ArenaServerTest, TheLeaguesArePaidInTheEvening)
{
    Finish("C1_E7_Normal");
    Enter("ansa");
    s_saidTime = kNoon + 10 * kHour;
    Client ansa = Enter("ansa");
    const auto board =
        Ask<MSG_PVP_LEADER_BOARD_REQ, MSG_PVP_LEADER_BOARD_RSP>(ansa, {.leagueTypeValue = LeagueBronze, .pvpType = Pvp});
    ASSERT_GT(board.rank, 0);
    EXPECT_EQ(board.pvpLeaderBoard[static_cast<std::size_t>(board.rank - 1)].name, "Ansa");
    server.With("ansa", [](Player& player) {
        const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
        ASSERT_EQ(std::ranges::count(mails, "MAIL/ARENA_REWARD", &Mail::title), 1);
        EXPECT_EQ(mails.back().attachments.size(), 3u);
    });
}

TEST_F(ArenaServerTest, EachEveningOfAnAbsenceIsPaid)
{
    Finish("C1_E7_Normal");
    server.With("ansa", [](Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().rating = 1500; }); // ahead of all rivals
    const auto paid = [&] {
        std::map<std::string, int> things;
        server.With("ansa", [&](Player& player) {
            for (const Mail& mail : std::exchange(player.Change<MSG_MAIL_LIST_RSP>().mails, {}))
                if (mail.title == "MAIL/ARENA_REWARD")
                    for (const GameThingInfo& thing : mail.attachments)
                        things[thing.key.Get().empty() ? EnumName(thing.thing) : std::string(thing.key)] += thing.count;
        });
        return things;
    };
    std::map<std::string, int> week;
    for (int evening = 0; evening < 7; ++evening) {
        s_saidTime = s_saidTime + kDay;
        for (const auto& [thing, count] : paid()) week[thing] += count;
    }
    ASSERT_FALSE(week.empty());
    s_saidTime = s_saidTime + 7 * kDay;
    EXPECT_EQ(paid(), week);
    s_saidTime = s_saidTime + 42 * kDay; // three evenings are processed; at most 30 in between are paid
    EXPECT_EQ(paid()["GamePvpCurrency"], week["GamePvpCurrency"] / 7 * 33);
}

TEST_F(ArenaServerTest, FightsOffTheRoadCountForTheSeason)
{
    Client ansa = Enter("ansa");
    Ask<MSG_UPDATE_SEASON_REQ, MSG_UPDATE_SEASON_RSP>(ansa);
    server.With("ansa", [](Player& player) {
        Did(player, {.kind = GAME_EVENT_TYPE_PVPMATCH, .id = "attack", .won = true});
        Did(player, {.kind = GAME_EVENT_TYPE_TOC, .count = 1, .level = 1, .won = true});
        Did(player, {.kind = GAME_EVENT_TYPE_DUNGEON_END_BATTLE, .id = "goblins", .level = 1});
        const auto& nodes = player.Get<MSG_PLAYER_DATA_RSP>().seasonEvent->currentEventNode;
        for (const char* task : {"Fights_Arena", "Fights_Crusade", "Fights_Dungeon"}) {
            const auto node = std::ranges::find(nodes, task, &SeasonNode::baseId);
            ASSERT_NE(node, nodes.end()) << task;
            EXPECT_EQ(node->state, QUEST_STATE_TYPE_COMPLETE) << task;
        }
    });
}

TEST_F(ArenaServerTest, AnOvertakenRivalStaysBehindUntilTheEvening)
{
    Finish("C1_E7_Normal");
    Client ansa = Enter("ansa");
    const auto rank = [&] {
        return Ask<MSG_PVP_LEADER_BOARD_REQ, MSG_PVP_LEADER_BOARD_RSP>(ansa, {.leagueTypeValue = LeagueBronze, .pvpType = Pvp})
            .rank.Get();
    };
    const int before = rank();
    ASSERT_GT(before, 1);
    server.With("ansa", [](Player& player) { // passes every rival in sight by victories
        int best = 0;
        for (Player* rival : Rivals(player)) best = std::max<int>(best, rival->Get<MSG_PLAYER_DATA_RSP>().rating);
        player.Change<MSG_PLAYER_DATA_RSP>().rating = best + 1;
    });
    const int after = rank();
    EXPECT_LT(after, before);
    EXPECT_EQ(rank(), after) << "looking at the ranking doesn't raise the rivals";
    s_saidTime = kNoon + 10 * kHour;
    Ask<MSG_PVP_LEADER_BOARD_REQ, MSG_PVP_LEADER_BOARD_RSP>(ansa, {.leagueTypeValue = LeagueBronze, .pvpType = Pvp});
    server.With("ansa", [](Player& player) {
        const auto isAhead = [&](const Player* rival) {
            return rival->Get<MSG_PLAYER_DATA_RSP>().rating > player.Get<MSG_PLAYER_DATA_RSP>().rating;
        };
        EXPECT_TRUE(std::ranges::any_of(Rivals(player), isAhead)) << "the next day has somebody to overtake again";
    });
}

} // namespace

} // namespace kelmor::practice
