#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "battle/flow/Replays.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroStats.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "modes/arena/BattleHistoryMgr.h"
#include "modes/arena/GameScreenBattlePvpSetup.h"
#include "modes/arena/PvpRanking.h"
#include "modes/city/BuildingBehavior.h"
#include "player/PlayerMgr.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "server/World.h"
#include "social/Rankings.h"
#include "tests/battle/FieldTest.h"
#include "ui/Notices.h"
#include "ui/Tabs.h"

namespace kelmor
{
using namespace proto;

namespace
{

class ArenaTest : public FieldTest
{
protected:
    void Open(int league = LeagueBronze)
    {
        server.With("player", [&](practice::Player& me) {
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.pvpLevel = league;
            data.hasSetName = true;
            data.defenders.Make().heros = {{.id = "HC001", .row = 2, .column = 0}, {.id = "HC003", .row = 2, .column = 1}};
            me.Give({{.thing = GameGoldCurrency, .count = 1000}});
        });
    }
    testing::AssertionResult EnterArena()
    {
        if (const auto city = EnterCity(); !city) return city;
        BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_FORTRESS, "", true);
        if (const auto hall = Reach("BattlePvpSetup"); !hall) return hall;
        return Wait("opponents", [] { return PvpMgr::Instance().GetMatchList().size() == 5; });
    }
    MsgCombatInitReq Asked()
    {
        MsgCombatInitReq asked;
        server.With("player", [&](practice::Player& me) { asked = me.Get<MSG_COMBAT_INIT_REQ>(); });
        return asked;
    }
};

TEST_F(ArenaTest, TheOneWhoWasChosenIsFoughtAndATryIsLostByRetreat)
{
    static std::vector<Happening> s_counted;
    s_counted.clear();
    OnHappened(GAME_EVENT_TYPE_PVPMATCH).Add(+[](const Happening& deed) { s_counted.push_back(deed); });
    Open();
    ASSERT_TRUE(EnterArena());
    const std::string chosen = PvpMgr::Instance().GetMatchList()[1].playerID;
    const int tickets = PvpMgr::Tickets();
    ASSERT_TRUE(Press("PvpOpponent_1"));
    ASSERT_TRUE(Press("PvpFightOpponent"));
    ASSERT_TRUE(Reach("BattlePvpEditTeam"));
    EXPECT_GT(Object::Find("screen_editteam")->Get<GameScreenBasicEditTeam>()->GetProvider()->enemiesPower, 0);
    for (int tap = 0; tap < 2; ++tap) // faster than the server can answer
        for (const Callback<>& fight : UIButton::Clicks(Object::Find("btnFight")->Get<UIButton>()->ClickList())) fight();
    ASSERT_TRUE(Reach("CombatDeploy"));
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1);
    EXPECT_EQ(Asked().mode, BATTLE_MODE_SIEGE);
    EXPECT_EQ(Battle::Current().opponent, chosen);
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    Run(2);
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return Shows("CombatReportPvp"); }, 30));
    EXPECT_EQ(PvpMgr::Tickets(), tickets - 1);
    EXPECT_LT(CombatMgr::Instance().Result().pvpSelfMini->ratingOffset, 0);
    ASSERT_EQ(s_counted.size(), 1u) << "by quests";
    EXPECT_FALSE(s_counted[0].won);
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("BattlePvpSetup"));
}

TEST_F(ArenaTest, WhoIsNotOfferedAnyMoreIsNotFought)
{
    Open();
    ASSERT_TRUE(EnterArena());
    PvpMgr& arena = PvpMgr::Instance();
    const std::string chosen = arena.GetMatchList()[0].playerID;
    ASSERT_TRUE(Press("PvpOpponent_0"));
    const auto* screen = Object::Find("screen_battlepvpsetup")->Get<GameScreenBattlePvpSetup>();
    EXPECT_TRUE(screen->oppTeam->IsActive());
    for (int i = 0; i < 5 && arena.FindOpponent(chosen); ++i) { // two are always weak, and one of those may come again at once
        const int asked = server.Count(MSG_COMBAT_OPPONENT_LIST_REQ);
        ASSERT_TRUE(arena.Refresh());
        ASSERT_TRUE(Wait("others", [&] { return server.Count(MSG_COMBAT_OPPONENT_LIST_REQ) > asked; }));
        Run(0.5);
    }
    EXPECT_FALSE(screen->oppTeam->IsActive());
    EXPECT_FALSE(arena.Fight(chosen));
}

// Past defences are announced once, and an attacker's retreat counts as a victory.
TEST_F(ArenaTest, PastDefencesAreSeenOnce)
{
    Open();
    const auto fight = [](std::int64_t id, CombatResult result, const char* other) {
        return PvpBattleHistory{.common = CommonBattleHistory{.battleId = id, .mode = BATTLE_MODE_SIEGE, .result = result},
                                .opponentId = other,
                                .revengeId = other,
                                .attacker = BattleInfoPlayer{.name = "Wat"},
                                .defender = BattleInfoPlayer{.name = "Ansa", .ratingChange = 9}};
    };
    server.With("player", [&](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().isNotice = true;
        me.Change<MSG_COMBAT_BATTLE_LIST_RSP>().pvpDefendHistory = {fight(7, CombatResult_Retreat, "1"),
                                                                    fight(8, CombatResult_Victory, "2")};
    });
    ASSERT_TRUE(EnterArena());
    ASSERT_TRUE(Press("PvpHistory"));
    ASSERT_TRUE(Reach("PvpHistory"));
    const auto* screen = Object::Find("screen_history")->Get<GameScreenHistory>();
    EXPECT_TRUE(screen->noticeDefend->IsActive());
    for (const char* tab : {"tabDefend", "tabAttack", "tabDefend"}) ASSERT_TRUE(Press(tab));
    Run(0.5);
    EXPECT_EQ(server.Count(MSG_PVP_HASLOOKED_REQ), 1);
    Me().isNotice = true;
    BattleHistoryMgr::Instance().onHistoryUpdateComplete();
    Run(0.5);
    EXPECT_EQ(server.Count(MSG_PVP_HASLOOKED_REQ), 2) << "the tab is open when another one comes";
    const auto& rows = screen->historyRoot->Records();
    ASSERT_EQ(rows.size(), 2u);
    EXPECT_TRUE(BattleHistoryMgr::Instance().GetDetail(7)->IsVictory());
    EXPECT_FALSE(BattleHistoryMgr::Instance().GetDetail(8)->IsVictory());
    rows.front()->revengeCallback();
    ASSERT_TRUE(Reach("BattlePvpEditTeam"));
}

// Three attacks while the player was away: announced in the city, watched to the listed result, and avenged.
TEST_F(ArenaTest, WhoCameMeanwhileIsWatchedAndAvenged)
{
    constexpr std::time_t kNoon = 1'766'577'600, kDay = 86'400;
    practice::s_saidTime = kNoon;
    Open();
    ASSERT_TRUE(EnterCity());
    Close();
    practice::s_saidTime = kNoon + kDay;
    ASSERT_TRUE(EnterArena());
    EXPECT_TRUE(Notices::Has("PvpHistory"));
    ASSERT_TRUE(Press("PvpHistory"));
    ASSERT_TRUE(Reach("PvpHistory"));
    ASSERT_TRUE(Press("tabDefend"));
    const auto* screen = Object::Find("screen_history")->Get<GameScreenHistory>();
    ASSERT_TRUE(Wait("three defences", [&] { return screen->historyRoot->Records().size() == 3; }));
    const auto first = screen->historyRoot->Records().front();
    // On a slow line, the player has left before the answer arrives.
    server.Next({.on = "MSG_COMBAT_REPLAY_REQ", .delay = 0.8});
    first->replayCallback();
    ASSERT_TRUE(Press("HistoryBack"));
    Run(2);
    ASSERT_TRUE(Shows("BattlePvpSetup"));
    ASSERT_TRUE(Press("PvpHistory"));
    ASSERT_TRUE(Reach("PvpHistory"));
    const auto tab = [&] { return screen->GetObject().Get<TabManager>()->Current(); };
    EXPECT_EQ(tab(), "attack") << "a new visit begins with the attacks";
    ASSERT_TRUE(Press("tabDefend"));

    server.Next({.on = "MSG_COMBAT_REPLAY_REQ", .delay = 1.5}); // "Connecting" appears
    CombatMgr::Instance().RequestCombatReplay(first->battleId, RM_HistoryReplay, first, true);
    ASSERT_TRUE(Wait("the fight", [] { return Shows("CombatNew"); }, 60));
    int standing = -1;
    const auto isOver = [&] {
        if (!CanPress("btnLeave") && !CombatObjMgr::GetAllArmies().empty())
            standing = static_cast<int>(std::ranges::count_if(CombatObjMgr::GetAllArmies(), [](const Army* army) {
                return army->ICO_Team == TEAM_ENEMY && army->IsAlive();
            }));
        return CanPress("btnLeave");
    };
    ASSERT_TRUE(Wait("its end", isOver, 200));
    EXPECT_EQ(standing > 0, first->IsVictory()) << "those who stand on the far side defend him";
    ASSERT_TRUE(Press("btnLeave"));
    ASSERT_TRUE(Reach("PvpHistory"));
    EXPECT_EQ(tab(), "defend") << "it was only a replay";
    first->revengeCallback();
    ASSERT_TRUE(Reach("BattlePvpEditTeam"));
}

TEST_F(ArenaTest, AnAttackIsNoticedAtOnce)
{
    practice::s_saidTime = 1'766'577'600;
    Open();
    ASSERT_TRUE(EnterCity());
    BattleHistoryMgr& fights = BattleHistoryMgr::Instance();
    fights.RequestUpdateHistory();
    Run(1);
    ASSERT_FALSE(Notices::Has("PvpHistory"));
    for (int quarter = 0; quarter < 4 && fights.GetDefendHistoryList().empty(); ++quarter) {
        practice::s_saidTime = practice::s_saidTime + 900;
        FetchPushes();
        Run(1);
    }
    EXPECT_TRUE(Notices::Has("PvpHistory"));
    fights.SeeDefences();
    Run(1);
    EXPECT_EQ(server.Count(MSG_PVP_HASLOOKED_REQ), 1);
}

// The player has rank 57 and can challenge the first twenty.
TEST_F(ArenaTest, TheFirstOfHisLeagueCanBeChallenged)
{
    Open(LeagueGold);
    settings["PvpChallengeTopRank"] = "20";
    settings["EnablePvpLeaderboardChallenge"] = "true";
    ASSERT_TRUE(EnterCity());
    MsgPvpLeaderBoardRsp board;
    board.pvpType = Pvp;
    board.pvpLevel = board.ownPvpLevel = LeagueGold;
    board.rank = 57;
    for (int rank = 1; rank <= 60; ++rank)
        board.pvpLeaderBoard.push_back({.userId = "someone" + std::to_string(rank), .rating = 1500 - rank, .rank = rank});
    PvpTiersSnapshot::HandleLeaderBorardRsp(board);
    PvpTiersSnapshot::HandleLeaderBorardRsp(board); // replaces the first
    const auto lines = FindRankingBoard("PvpRanking")->rows(LeagueGold - LeagueBronze);
    ASSERT_EQ(lines.size(), 60u);
    for (const RankingLine& line : lines) EXPECT_EQ(!line.act.IsEmpty(), line.place <= 20) << line.place;

    board.pvpLevel = {}; // one list for all leagues
    for (PvpLeaderBoardEntry& entry : board.pvpLeaderBoard) entry.pvpLevel = entry.rank > 50 ? LeagueBronze : LeagueGold;
    PvpTiersSnapshot::HandleLeaderBorardRsp(board);
    EXPECT_EQ(FindRankingBoard("PvpRanking")->rows(0).size(), 10u);
    EXPECT_EQ(FindRankingBoard("PvpRanking")->rows(LeagueGold - LeagueBronze).size(), 50u);
}

TEST_F(ArenaTest, NobodyPaysForATicketThatComesByItself)
{
    Open();
    ASSERT_TRUE(EnterArena());
    const int most = PlayerMgr::GetResourceLimit(ResPvpTicket), gems = Me().GemCurrency();
    Me().UpdateResource(ResPvpTicket, most - 1);
    PvpMgr::Instance().Refill();
    const auto isAsked = [] { return GameUI::IsDialogOpened("StoreRefreshConfirmation"); };
    ASSERT_TRUE(Wait("the question", isAsked));
    Me().UpdateResource(ResPvpTicket, most);
    Run(2);
    EXPECT_FALSE(isAsked());
    server.With("player", [&](practice::Player& me) { me.Give({{.thing = GamePvpTicket, .count = most}}); });
    const Outcome<Answer> late = Send<MSG_PVP_REFILL_REQ>({.isQuery = false}, Ahead); // the server's clock may be ahead
    ASSERT_TRUE(Wait("the refusal", [&] { return late.IsDone(); }));
    server.With("player", [&](practice::Player& me) { EXPECT_EQ(me.Get<MSG_PLAYER_DATA_RSP>().gemCurrency, gems); });
}

TEST_F(ArenaTest, TheDaysGiftTurnsInTheEvening)
{
    const DateTime tuesday = DateTime::Of(2026, 12, 1, 20);
    EXPECT_EQ(PvpTiersSnapshot::RewardDay(tuesday, 21), 2);
    EXPECT_EQ(PvpTiersSnapshot::RewardDay(DateTime::Of(2026, 12, 1, 23), 21), 3);
    EXPECT_EQ(PvpTiersSnapshot::RewardDay(DateTime::Of(2026, 12, 5, 21), 21), 0) << "after Saturday comes Sunday";
}

// The list of opponents shows the server's number, the field the client's.
TEST_F(ArenaTest, ClientAndServerAgreeOnTheValueOfRunes)
{
    std::vector<std::pair<MemHero, int>> told;
    server.With("player", [&](practice::Player& me) {
        for (const practice::Player* one : me.World().Everybody())
            for (const MsgHeroInfo& hero : one->Get<MSG_PLAYER_DATA_RSP>().heroInfo)
                if (!hero.heroInfo->runes.empty()) told.emplace_back(*hero.heroInfo, practice::InfoOf(hero.heroInfo).power);
    });
    ASSERT_FALSE(told.empty());
    ASSERT_TRUE(EnterCity());
    for (const auto& [hero, power] : told) EXPECT_NEAR(power, EvaluateHeroPower(hero), 1) << std::string(hero.id);
}

} // namespace

} // namespace kelmor
