#include "app/OnlyTap.h"
#include "battle/CombatObjMgr.h"
#include "battle/army/Army.h"
#include "collection/heroes/HeroRows.h"
#include "core/Nodes.h"
#include "modes/arena/BattleHistoryMgr.h"
#include "modes/bosses/TimedBoss.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/crusade/CrusaderMgr.h"
#include "modes/siege/SiegeMgr.h"
#include "player/PlayerMgr.h"
#include "server/Time.h"
#include "social/mail/MailMgr.h"
#include "tests/battle/FieldTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"

// Much happens at once around the player's midnight. At each step the client shows what the server has stored.
namespace kelmor
{
using namespace proto;

namespace
{

// 6:30 UTC on a day B: a boss leaves, a rival raids the city, another one attacks the player's defence. For a player six and a
// half hours west of UTC it is midnight.
constexpr std::time_t kMidnight = 1'766'557'800;
constexpr int kZone = -23'400, kMinute = 60;

class MidnightTest : public FieldTest
{
protected:
    MidnightTest()
    {
        practice::s_saidTime = kMidnight - 10 * kMinute;
        server.With("player", [](practice::Player& me) {
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 15;
            data.hasSetName = true;
            data.pvpLevel = LeagueBronze;
            data.defenders.Make().heros = {{.id = "HC001", .row = 2, .column = 0}, {.id = "HC003", .row = 2, .column = 1}};
            data.settings.Make().settings.push_back({.key = "TimeZone", .value = std::to_string(kZone)});
            for (const char* node : {"C1_E1_Elite", "C1_E2_Elite", "C1_E4_Elite"}) // they open boss, challenge and siege
                data.campaignHistory.push_back({.name = node, .score = 90});
            data.heroInfo.clear();
            for (int i = 1; i <= 10; ++i) {
                MemHero hero = NewHero(fmt::format("HC{:03}", i), 5);
                hero.level = 50;
                hero.colorRank = 4;
                data.heroInfo.push_back({.heroInfo = std::move(hero)});
            }
            for (const GameThing refilled : {GameFoodCurrency, GamePvpTicket, GameWarToken, GameTournamentToken})
                me.Give({{.thing = refilled, .count = 500}}); // so much that no more is produced
            Crusader& run = data.crusader.Make() = {.startTime = practice::NowMilliseconds(), .level = 1, .tier = 1};
            run.allLevels = {{.level = 1,
                              .playerLevel = 60,
                              .name = "Torvald",
                              .levelHeros = {{.id = "HC001", .level = 60, .colorRank = 5, .star = 5}},
                              .levelDefHeros = {{.id = "HC001", .row = 1}}}};
        });
    }
    // Fortresses exist after the first log-in.
    void Guard()
    {
        server.With("player", [](practice::Player& me) {
            for (SiegeBuilding& building : me.Change<MSG_PLAYER_DATA_RSP>().siegeInfo.Make().buildings)
                if (building.type == SIEGE_BUILDING_CITADEL)
                    building.defender = DefenderInfo{.heros = {{.id = "HC004", .row = 2, .column = 0}}};
        });
    }

    // The server's clock follows the client's.
    static void Follow() { practice::s_saidTime = std::max<std::time_t>(practice::s_saidTime, KUtility::NowSecond()); }
    // Both clocks leap.
    static void LiveUntil(std::time_t second)
    {
        practice::s_saidTime = second;
        FetchPushes();
        Run(2);
    }

    void Agree(const char* when)
    {
        SCOPED_TRACE(when);
        Follow();
        FetchPushes();
        server.With("player", [](practice::Player& me) {
            const MsgPlayerDataRsp& data = me.Get<MSG_PLAYER_DATA_RSP>();
            const Player& shown = Me();
            EXPECT_EQ(shown.GemCurrency(), data.gemCurrency);
            for (int type = ResGoldCurrency; type < ResEnd && std::cmp_less(type, data.resources.size()); ++type)
                EXPECT_EQ(shown.GetResource(ResourceType(type)), data.resources[type]) << type;
            for (const auto& item : data.items)
                EXPECT_EQ(shown.ItemCount(std::string(item.name)), item.number) << std::string(item.name);
            EXPECT_EQ(shown.pvpInfo.rating, data.rating);
            EXPECT_EQ(SiegeMgr::Instance().UnderAttack(), data.siegeInfo->attacked->endTime > practice::NowMilliseconds());
            EXPECT_EQ(BattleHistoryMgr::Instance().GetDefendHistoryList().size(),
                      me.Get<MSG_COMBAT_BATTLE_LIST_RSP>().pvpDefendHistory.size());
            const Crusader &run = *data.crusader, &map = *CrusaderMgr::Instance().State();
            EXPECT_EQ(map.level, run.level);
            EXPECT_EQ(std::ranges::count(map.playerState, true, &CrusaderHero::defeat),
                      std::ranges::count(run.playerState, true, &CrusaderHero::defeat));
        });
    }
    static void PressAll(std::initializer_list<const char*> buttons)
    {
        for (const char* button : buttons) {
            const auto canPress = [button] {
                if (GameUI::IsAnyDialogOpened()) TapOnlyButton();
                return CanPress(button);
            };
            ASSERT_TRUE(Wait(button, canPress, 60));
            ASSERT_TRUE(Press(button));
        }
    }
};

TEST_F(MidnightTest, WhatThePlayerSeesIsWhatTheServerHolds)
{
    ASSERT_TRUE(EnterCity());
    Guard();
    Agree("at 23:50");
    const int challenge = DailyChallengeMgr::Mine()->startTime;

    Send<MSG_DAILY_CHALLENGE_HELP_REQ>();
    FetchPushes();
    LiveUntil(kMidnight - 6 * kMinute);
    server.With("player", [](practice::Player& me) {
        const auto& letters = me.Get<MSG_MAIL_LIST_RSP>().mails;
        const auto isHelp = [](const Mail& one) { return std::string_view(one.title).starts_with("MAIL/CHALLENGE_"); };
        ASSERT_EQ(std::ranges::count_if(letters, isHelp), 1);
        const bool isWon = std::ranges::find_if(letters, isHelp)->title == "MAIL/CHALLENGE_WON";
        EXPECT_EQ(DailyChallengeMgr::CurrentState() == DailyChallengeMgr::DailyChallengeState::Done, isWon);
    });
    Agree("helped");

    // A boss in its last minute. The fight outlasts it, the raid, the attack and the day.
    const TimedBoss& boss = WorldBossMgr::Instance();
    ASSERT_TRUE(boss.Who());
    ASSERT_NO_FATAL_FAILURE(PressAll({"WorldBoss", "Choose your team", "EditTeamConfirm"}));
    ASSERT_TRUE(Reach("CombatDeploy"));
    LiveUntil(kMidnight - 20);
    ASSERT_TRUE(Press("Begin"));
    const auto health = [] { // others have hurt the boss before
        int sum = 0;
        for (const Army* army : CombatObjMgr::GetAllArmies()) sum += army->ICO_Team == TEAM_ENEMY ? army->Health() : 0;
        return sum;
    };
    const int before = health();
    ASSERT_TRUE(Wait("a blow", [&] { return health() < before; }, 30));
    LiveUntil(kMidnight + 5);
    ASSERT_TRUE(Wait("the report", [] { return Follow(), Shows("WorldBossCampaignReport"); }, 200));
    EXPECT_GT(CombatMgr::Instance().Result().worldBossCampaignResult->damageDealt, 0);
    Agree("at the boss's report");
    ASSERT_TRUE(Press("UIRaidLootItem"));
    ASSERT_TRUE(Press("ReportConfirm"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_FALSE(boss.Who()) << "its time is over";
    EXPECT_GT(DailyChallengeMgr::Mine()->startTime, challenge) << "the new day's";
    EXPECT_EQ(BattleHistoryMgr::Instance().GetDefendHistoryList().size(), 1u);
    EXPECT_TRUE(SiegeMgr::Instance().UnderAttack());
    Agree("after midnight");

    // The game is closed in a fight that can't be won.
    LiveUntil(kMidnight + 8 * kMinute);
    ASSERT_TRUE(SwitchIn(ContextNodeType::Crusader));
    ASSERT_TRUE(Reach("BattleTocSetup"));
    ASSERT_NO_FATAL_FAILURE(PressAll({"BattleSetupConfirm", "btnFight", "Begin"}));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    Run(2);
    Follow();
    ASSERT_TRUE(EnterCity());
    BattleHistoryMgr::Instance().RequestUpdateHistory(); // as when the list is opened
    Agree("at 0:10, in the game started anew");
    EXPECT_GT(std::ranges::count(CrusaderMgr::Instance().State()->playerState, true, &CrusaderHero::defeat), 0);
    EXPECT_EQ(CrusaderMgr::Instance().Round(), 1);
}

} // namespace
} // namespace kelmor
