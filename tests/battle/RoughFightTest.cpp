#include "app/MainLoop.h"
#include "app/OnlyTap.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "battle/flow/Arena.h"
#include "battle/flow/CombatMgr.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/ui/GameScreenCombatNew.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/spells/SpellsProvider.h"
#include "core/Ask.h"
#include "core/ButtonMgr.h"
#include "core/GameCore.h"
#include "core/Nodes.h"
#include "core/Restart.h"
#include "server/Chat.h"
#include "server/Residents.h"
#include "server/Time.h"
#include "social/chat/ChatMgr.h"
#include "support/PlayerTest.h"
#include "support/TestVoice.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

#include <gmock/gmock.h>

// Failed or late answers and interruptions must not change a fight's result, price or spell, nor the player's place.
namespace kelmor
{
namespace
{
using namespace proto;

struct RoughFightTest : FieldTest
{
    static int Food() { return PlayerMgr::GetLocalPlayer()->GetResource(ResFoodCurrency); }
    static MemHero& First(practice::Player& player)
    {
        return player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.at(0).heroInfo.Make();
    }
    static void LeaveTheApp()
    {
        Engine::Pause();
        for (int i = 0; i < 5; ++i) Frame();
        Engine::Resume();
        for (int i = 0; i < 5; ++i) Frame();
    }
};

TEST_F(RoughFightTest, AReportThatFailsOnceIsSentAgain)
{
    ASSERT_TRUE(BeginFight());
    const std::int64_t fight = Battle::Current().id;
    server.Next({.on = "MSG_COMBAT_END_REQ", .fail = SYSTEM}); // or .mute = true
    ASSERT_TRUE(Wait("its end", [] { return !CombatMgr::Instance().IsInCombat(); }, 130));
    const auto isTold = [=] {
        TapOnlyButton(OfSeveral::Main); // what is asked on the way
        return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle() && Battle::Current().id == fight;
    };
    EXPECT_TRUE(Wait("the report", isTold, 60));
}

TEST_F(RoughFightTest, WhoHasGoneBackIsntPulledIntoTheFight)
{
    ASSERT_TRUE(OpenTeam());
    server.Next({.on = "MSG_COMBAT_INIT_REQ", .delay = 3});
    ASSERT_TRUE(Press("EditTeamConfirm"));
    PressKey(Key::Back);
    Run(1);
    const bool isBack = GameUI::CurrentScreen() == "Campaign"; // the player may also remain in the battle
    Run(10);
    EXPECT_FALSE(isBack && GameUI::CurrentScreen() != "Campaign") << GameUI::CurrentScreen();
}

TEST_F(RoughFightTest, AnAwakeningsTryThatBeganInTimeCounts)
{
    server.With("player", [](practice::Player& player) {
        for (MsgHeroInfo& one : player.Change<MSG_PLAYER_DATA_RSP>().heroInfo) {
            MemHero& hero = one.heroInfo.Make();
            hero.level = 60;
            hero.colorRank = 8;
            hero.star = 5;
            hero.abilityLevels = {1, 60, 60, 60, -1};
        }
        player.Give({{.thing = GameFoodCurrency, .count = 100}});
        player.Change<MSG_HERO_AWAKENING_UPDATE_RSP>().trials = {{.awakeningId = "HC001_FLAME", .startTime = practice::Now()}};
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
    ASSERT_TRUE(Reach("Hero"));
    ASSERT_TRUE(TakeSteps(
        {{"tabAwakening"}, {"resumeBtn", "Trial"}, {"btnEnterBattle"}, {"btnFight", "CombatDeploy"}, {"buttonStart"}}));
    ASSERT_TRUE(Wait("the fight", [] { return CombatMgr::Instance().IsInCombat(); }));
    server.With("player", [](practice::Player& player) { // its seven days are over
        player.Change<MSG_HERO_AWAKENING_UPDATE_RSP>().trials.at(0).startTime = practice::Now() - 7 * 24 * 3600;
    });
    EXPECT_TRUE(Wait("who has awakened", [] { return GameUI::IsDialogOpened("HeroAwakenedEx"); }, 150));
}

TEST_F(RoughFightTest, StartThenBackCostsNothing)
{
    ASSERT_TRUE(EnterField());
    Run(8);
    const int food = Food();
    server.Next({.on = "MSG_COMBAT_START_REQ", .delay = 1});
    ASSERT_TRUE(Press("CombatStart"));
    (void)PlayTest::Press("ExitDeploy");
    Run(8);
    EXPECT_TRUE(Food() == food || CombatMgr::Instance().IsInCombat());
}

TEST_F(RoughFightTest, ARefusedFightCanBeAskedForAgain)
{
    ASSERT_TRUE(OpenTeam());
    server.Next({.on = "MSG_COMBAT_INIT_REQ", .refuse = SYSTEM});
    ASSERT_TRUE(Press("EditTeamConfirm"));
    Run(1.5);
    ASSERT_TRUE(Press("EditTeamConfirm"));
    Run(1);
    EXPECT_EQ(server.Count(MSG_COMBAT_INIT_REQ), 1); // the refused one isn't counted
}

TEST_F(RoughFightTest, OnePauseIsResumedOnce)
{
    ASSERT_TRUE(BeginFight());
    Run(3);
    ASSERT_TRUE(Press("buttonPause"));
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("CombatPause"); }));
    for (int i = 0; i < 3; ++i) LeaveTheApp();
    ASSERT_TRUE(PlayTest::Press("buttonResume"));
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_FALSE(GameUI::IsDialogOpened("CombatPause"));
    EXPECT_FALSE(GameCore::IsPaused());
}

TEST_F(RoughFightTest, BehindANoticeOnePauseWaits)
{
    ASSERT_TRUE(BeginFight());
    Run(3);
    for (const bool isBack : {false, true}) { // before the notice closes
        Notice("BATTLE", "Read this.");
        Run(0.5);
        ASSERT_TRUE(GameUI::IsPrompting());
        Engine::Pause();
        for (int i = 0; i < 20; ++i) Frame();
        if (isBack) Engine::Resume();
        ASSERT_TRUE(PlayTest::Press("buttonConfirm"));
        for (int i = 0; i < 60; ++i) Frame();
        EXPECT_TRUE(GameUI::IsDialogOpened("CombatPause"));
        if (!isBack) Engine::Resume();
        ASSERT_TRUE(PlayTest::Press("buttonResume"));
        for (int i = 0; i < 60; ++i) Frame();
        EXPECT_FALSE(GameUI::IsAnyDialogOpened()) << GameUI::GetCurDialogName();
        EXPECT_FALSE(GameCore::IsPaused());
    }
}

TEST_F(RoughFightTest, APauseThatALessonForbidsDoesntFollowTheLesson)
{
    ASSERT_TRUE(BeginFight());
    Run(3);
    Notice("BATTLE", "Read this.");
    Run(0.5);
    ButtonMgr::SetButtonEnable("CombatPause", false);
    LeaveTheApp();
    ASSERT_TRUE(PlayTest::Press("buttonConfirm"));
    Run(1);
    ButtonMgr::SetButtonEnable("CombatPause", true);
    for (int i = 0; i < 60; ++i) Frame();
    EXPECT_FALSE(GameCore::IsPaused());
}

// The client asks for the card of an unknown player by itself.
TEST_F(RoughFightTest, AStrangerInTheChatDoesntCoverTheField)
{
    ASSERT_TRUE(BeginFight());
    const ConnectingWatch connecting;
    const int known = server.Count(MSG_ID_NAME_MAPPING_REQ);
    server.Next({.on = "MSG_ID_NAME_MAPPING_REQ", .delay = 2});
    server.With("player", [](practice::Player& me) {
        const practice::Player& stranger = *practice::Rivals(me).front(); // rivals never talk
        practice::Chat::Say(practice::Chat::Everybody(me.World()), stranger, "Good evening.");
    });
    ChatMgr::Instance().Ping();
    ASSERT_TRUE(Wait("the question", [&] { return server.Count(MSG_ID_NAME_MAPPING_REQ) > known; }, 20));
    Run(3);
    EXPECT_TRUE(CombatMgr::Instance().IsInCombat());
    EXPECT_FALSE(connecting.wasShown);
}

// The window is minimised right after the tap.
TEST_F(RoughFightTest, AFightThatBeginsWithoutThePlayerWaits)
{
    ASSERT_TRUE(EnterField());
    ASSERT_TRUE(Press("Begin"));
    ASSERT_FALSE(CombatMgr::Instance().IsInCombat());
    Engine::Pause();
    for (int i = 0; i < 120; ++i) Frame();
    EXPECT_TRUE(CombatMgr::Instance().IsInCombat());
    EXPECT_TRUE(GameUI::IsDialogOpened("CombatPause"));
    const float begun = CombatTimebase::TotalTime();
    for (int i = 0; i < 300; ++i) Frame();
    EXPECT_EQ(CombatTimebase::TotalTime(), begun);
    Engine::Resume();
    ASSERT_TRUE(PlayTest::Press("buttonResume"));
    Run(2);
    EXPECT_GT(CombatTimebase::TotalTime(), begun + 1);
}

TEST_F(RoughFightTest, APausedFightWaitsForAPlayerWhoWasAwayForLong)
{
    settings["AutoRestartTime"] = "0";
    ASSERT_TRUE(BeginFight());
    Run(3);
    LeaveTheApp();
    ASSERT_TRUE(GameUI::IsDialogOpened("CombatPause"));
    ASSERT_TRUE(PlayTest::Press("buttonResume"));
    Run(1);
    EXPECT_TRUE(CombatMgr::Exists() && CombatMgr::Instance().IsInCombat());
}

TEST_F(RoughFightTest, ArmiesThatWereMovedWaitForAPlayerWhoWasAwayForLong)
{
    settings["AutoRestartTime"] = "0";
    ASSERT_TRUE(EnterField());
    LeaveTheApp();
    EXPECT_FALSE(IsRestarting());
}

TEST_F(RoughFightTest, AVictoryCountsThoughTheGameIsClosedBeforeItsReport)
{
    ASSERT_TRUE(BeginFight());
    Run(1);
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_ENEMY) Post::Die(army->ICO_Id);
    ASSERT_TRUE(Wait("the last blow", [] { return CombatMgr::Instance().IsEnding(); }));
    EXPECT_EQ(server.Count(MSG_COMBAT_END_REQ), 0);
    FinishSaving();
    EXPECT_EQ(server.Count(MSG_COMBAT_END_REQ), 1);
}

TEST_F(RoughFightTest, AutoAndDoubleSpeedAreKeptWhenTheGameIsClosed)
{
    server.With("player", [](practice::Player& me) {
        for (const char* unlocks : {"C1_E3_Normal", "C1_E5_Normal"})
            me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = unlocks, .score = 90});
    });
    for (const bool isChosen : {false, true}) {
        ASSERT_TRUE(BeginFight());
        EXPECT_EQ(CombatMgr::Instance().AutoBattleMode(), isChosen);
        EXPECT_EQ(CombatMgr::Instance().Use2XBattleMode(), isChosen);
        CombatMgr::Instance().SetAutoBattleMode(true);
        CombatMgr::Instance().SetUse2XBattleMode(true);
        CombatMgr::Instance().Retreat();
        ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 30));
    }
}

TEST_F(RoughFightTest, APracticeFightLeavesTheSpell)
{
    server.With("player", [](practice::Player& me) {
        me.Give({{.thing = GameItem, .count = 1, .key = "Spell_Hail"}});
        me.Change<MSG_SPELL_RSP>() = {
            .spellInventory = {{.spellBookId = "Spell_Hail", .isComplete = true, .leftTime = 0, .level = 20}}};
    });
    ASSERT_TRUE(BeginFight());
    for (const bool isPractice : {true, false}) {
        Battle::Current().isTest = isPractice;
        BroughtSpell::fired();
        EXPECT_EQ(SpellsProvider::Stock().PreUseSpell() != nullptr, isPractice);
    }
}

TEST_F(RoughFightTest, TheBackKeyPausesAndResumesAndDoesNothingElse)
{
    ASSERT_TRUE(BeginFight());
    Run(3);
    const TestVoice voice;
    for (const bool isPaused : {true, false}) {
        PressKey(Key::Back);
        for (int i = 0; i < 60; ++i) Frame();
        EXPECT_EQ(GameCore::IsPaused(), isPaused);
    }
    EXPECT_THAT(voice.toasts, testing::IsEmpty());
}

TEST_F(RoughFightTest, WhoLeavesDuringACloseUpComesBackToAPause)
{
    ASSERT_TRUE(BeginFight());
    Run(2);
    CombatTimebase::PauseCombat(); // as a close-up does
    LeaveTheApp();
    EXPECT_TRUE(GameCore::IsPaused());
    CombatTimebase::UnpauseCombat();
}

TEST_F(RoughFightTest, ACardBringsTheViewBack)
{
    ASSERT_TRUE(BeginFight());
    Run(4);
    Swipe({900, 700}, {500, 700});
    Run(0.3);
    const auto* view = CombatCameraControl::Instance();
    ASSERT_TRUE(view->AutoCenterSuspend());
    auto* bar = Object::Find("commanderBarPlayer")->Get<UICombatCommanderBar>();
    UICombatCommanderBarItem* ready = nullptr;
    ASSERT_TRUE(Wait(
        "somebody ready",
        [&] {
            for (const Army* army : CombatObjMgr::GetAllArmies())
                if (auto* card = bar->GetCommanderItem(army->ICO_Id);
                    card && card->GetState() == UICombatCommanderBarItem::State::Ready)
                    ready = card;
            return ready != nullptr;
        },
        40));
    ready->button->GetObject().Tell(OnClick_);
    Run(1);
    EXPECT_FALSE(view->AutoCenterSuspend());
}

// A hero with a spell, an ability from runes, and chosen soldiers.
TEST_F(RoughFightTest, WatchedAgainItIsTheSameFight)
{
    constexpr int kRime = 9;
    server.With("player", [](practice::Player& me) {
        me.Give({{.thing = GameItem, .count = 1, .key = "Spell_Hail"}});
        me.Change<MSG_SPELL_RSP>() = {
            .spellInventory = {{.spellBookId = "Spell_Hail", .isComplete = true, .leftTime = 0, .level = 20}}};
        First(me).runes = {Rune{.id = 901, .setSerial = kRime, .slot = RUNE_SLOT_LEFT, .colorRank = 1, .star = 1},
                           Rune{.id = 902, .setSerial = kRime, .slot = RUNE_SLOT_RIGHT, .colorRank = 1, .star = 1}};
        for (TroopInfo& troop : me.Change<MSG_PLAYER_DATA_RSP>().troops) troop.unlock = true;
        for (MemBattleTeam& team : me.Change<MSG_PLAYER_DATA_RSP>().battleTeam)
            for (BattleTeamHero& hero : team.heroes) hero.troopId = "5"; // Ironbeards
    });
    const auto watch = [] {
        std::map<int, int> left;
        for (const Army* army : CombatObjMgr::GetAllArmies()) left[army->ICO_Id] = army->Health();
        for (const BattleHero& hero : Battle::Current().playerHeroes) EXPECT_EQ(hero.troopOverrideData, "Ironbeards");
        for (const Army* army : CombatObjMgr::GetAllArmies())
            if (army->ICO_HeroId() == "HC001") EXPECT_TRUE(army->abilities[AS_Rune1]);
        return left;
    };
    ASSERT_TRUE(BeginFight());
    ASSERT_TRUE(Press("CombatSpell"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport" && GameUI::IsIdle(); }, 140));
    const std::map<int, int> left = watch();
    EXPECT_GT(SpellAbilityBot::Current()->ICO_CombatStats.DamageTotalGiven(), 0);
    const float done = SpellAbilityBot::Current()->ICO_CombatStats.DamageTotalGiven();
    ASSERT_TRUE(Press("Who did what"));
    ASSERT_TRUE(Press("Watch again"));
    ASSERT_TRUE(Wait("the replay", [] { return Battle::Current().isReplay && GameUI::CurrentScreen() == "CombatNew"; }, 20));
    ASSERT_TRUE(Wait("its end", [] { return CombatMgr::Instance().IsIdle(); }, 140));
    EXPECT_EQ(watch(), left);
    EXPECT_EQ(SpellAbilityBot::Current()->ICO_CombatStats.DamageTotalGiven(), done);
}

struct StrangeLogTest : PlayerTest
{};

TEST_F(StrangeLogTest, EachLogEnds)
{
    MsgCombatCommandSet changed;
    for (const float time : {1e30f, 1e9f})
        changed.commands.push_back(
            {.header = CombatCommandHeader{.commandId = COMBAT_COMMAND_ARMY_VALUE_CHECKER, .timestamp = time}});
    Battle::Enter().isReplay = true;
    CombatTimebase::Instance();
    CommandRunner::LoadStreamData(changed);
    CommandRunner::StartReplay();
    Run(130);
    EXPECT_TRUE(CommandRunner::IsReplayDone());
}

TEST_F(StrangeLogTest, NumbersOfALogAreBounded)
{
    Configuration().LoadGameConfig();
    MsgCombatCommandSet changed = Arena{.friends = {"HC001"}, .enemies = {"HC002"}}.Run().log;
    changed.header.Make().playerHeroes.at(0).memHero.Make().level = std::numeric_limits<int>::max();
    Replay(changed, 0.1);
}

struct WonTest : OnlinePlayerTest
{};

TEST_F(WonTest, ARewardOfABattleJoins)
{
    server.With("practice", [](practice::Player& player) {
        auto& heroes = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
        std::erase_if(heroes, [](const MsgHeroInfo& hero) { return hero.heroInfo->id == "HC012"; });
    });
    LogIn("practice");
    Configuration().LoadGameConfig();
    Battle& battle = Battle::Enter();
    battle.mode = &ModeOf(BATTLE_MODE_CAMPAIGN);
    battle.campaign = "C1_E1_Normal";
    MsgCombatEndRsp told{.result = CombatResult_Victory, .score = 90};
    told.rewards = {{.thing = GameHero, .count = 1, .key = "HC012"}};
    CombatMgr::Instance().HandleCombatResult(&told, NONE);
    Run(2);
    EXPECT_TRUE(Me().Get<HeroMgr>().Find("HC012"));
}

} // namespace
} // namespace kelmor
