#include "app/LessonFinger.h"
#include "app/OnlyTap.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/army/Army.h"
#include "battle/deploy/DeployMgr.h"
#include "battle/flow/CombatMgr.h"
#include "core/Lessons.h"
#include "engine/Device.h"
#include "engine/Guard.h"
#include "engine/Preferences.h"
#include "proto/city.pb.h"
#include "server/Deeds.h"
#include "server/Handler.h"
#include "support/GameTest.h"
#include "tutorial/TutorialMgr.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{
namespace
{

// A new player that only follows the tutorial and closes messages without a choice.
struct FirstSessionTest : GameTest
{
    FirstSessionTest() { settings["TutorialEnabled"] = "true"; }
    static void Obey()
    {
        if (!FollowLesson()) TapOnlyButton();
        Frame();
    }
    template <class Test>
    static bool ObeyUntil(Test isSo, double seconds = 120)
    {
        for (const double end = Clock::Real() + seconds; !isSo() && Clock::Real() < end;) Obey();
        return isSo();
    }
    static void ObeyFor(double seconds) { ObeyUntil(&IsTaught, seconds); }
    static bool IsTaught() { return Lessons::IsDone("TutorialComplete"); }
    static bool IsFighting() { return CombatMgr::Exists() && CombatMgr::Instance().IsInCombat(); }
    void ExpectNothingAborted() const
    {
        for (const LogEntry& entry : log)
            EXPECT_EQ(entry.text.find("Tutorial Lesson aborted"), std::string::npos) << entry.text;
    }
};

TEST_F(FirstSessionTest, LeadsAStrangerToTheOpenRoad)
{
    ASSERT_TRUE(EnterCity());
    ObeyFor(600);
    EXPECT_TRUE(IsTaught());
    for (const char* lesson : {"FirstFight", "Placing", "FirstChest", "Growing"})
        EXPECT_TRUE(Lessons::IsDone(lesson)) << lesson;
    ExpectNothingAborted();
}

TEST_F(FirstSessionTest, WaitsForWhoeverGoesHisOwnWay)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(ObeyUntil(&IsFighting));
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == proto::TEAM_ENEMY) Post::Die(army->ICO_Id); // before an ability could be used
    ASSERT_TRUE(Reach("CombatReport"));
    ASSERT_TRUE(Press("ReportConfirm"));
    ASSERT_TRUE(Reach("Campaign"));
    Run(1);
    EXPECT_TRUE(Lessons::IsDone("FirstFight")) << "it would come in a wrong place";

    const auto isPlacing = [] { return static_cast<bool>(DeployMgr::mayStandAt); };
    ASSERT_TRUE(ObeyUntil(isPlacing));
    ASSERT_TRUE(Press("ExitDeploy"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    Run(1);
    EXPECT_FALSE(isPlacing());
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
    ASSERT_TRUE(Press("EditTeamConfirm"));
    EXPECT_TRUE(ObeyUntil(isPlacing)) << "it begins anew";
    Input::Press(1, {400, 300}); // a thumb that rests on the field
    EXPECT_TRUE(ObeyUntil([] { return Lessons::IsDone("Placing"); }));
    ExpectNothingAborted();
}

// The lesson after one that was given up in the city is for the city, too.
TEST_F(FirstSessionTest, TeachesNothingOfTheCityOnTheMap)
{
    server.With("player", [](practice::Player& me) {
        for (const char* lesson : {"FirstFight", "Placing", "FirstChest"})
            me.Change<proto::MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back({.lessonName = lesson, .lessonComplete = true});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(TutorialMgr::InLessoning());
    TutorialMgr::Instance().AbortThread("Main");
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}}));
    Run(1);
    EXPECT_FALSE(TutorialMgr::InLessoning());
    ASSERT_TRUE(TakeSteps({{"RegionBackCity", "Manor"}}));
    EXPECT_TRUE(TutorialMgr::InLessoning());
}

// At a low frame rate Harl is still walking when there is enough energy for the ability.
TEST_F(FirstSessionTest, IsPatientWithASlowPhone)
{
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(ObeyUntil(&IsFighting));
    while (IsFighting() && !CombatTimebase::CombatPaused()) Engine::Step(0.25, 3);
    EXPECT_TRUE(ObeyUntil([] { return Lessons::IsDone("FirstFight"); }));
    ExpectNothingAborted();
}

TEST_F(FirstSessionTest, TeachesNobodyWhatHeHasLongWonWith)
{
    server.With("player", [](practice::Player& me) {
        for (const char* node : {"C1_E1", "C1_E2", "C1_E3", "C1_E4", "C1_E5", "C1_E6", "C1_E7", "C2_E1"})
            me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back(
                {.name = std::string(node) + "_Normal", .score = 100, .playCount = 1});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(TakeSteps({{"buttonBattle", "Campaign"}}));
    Run(1);
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
    for (const char* lesson : {"TutorialComplete", "MeadowsWon"}) EXPECT_TRUE(Lessons::IsDone(lesson)) << lesson;
}

// The player starts the fight before placing the army as the lesson wants.
TEST_F(FirstSessionTest, HoldsNobodyUpWhoBeginsAtOnce)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
            {.lessonName = "FirstFight", .lessonComplete = true});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(ObeyUntil([] { return static_cast<bool>(DeployMgr::mayStandAt); }));
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the fight", &IsFighting));
    Run(2);
    EXPECT_FALSE(TutorialOverlay::IsOpMasked()) << "he fights";
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == proto::TEAM_ENEMY) Post::Die(army->ICO_Id);
    EXPECT_TRUE(ObeyUntil([] { return Lessons::IsDone("Placing"); }));
    ExpectNothingAborted();
}

// On a tablet, where the city's names are close together.
TEST_F(FirstSessionTest, AsksForNoSecondKeyIfTheGameIsKilledBeforeAnOpenChest)
{
    Device::Facts().screenWidth = 1440;
    const Guard back = [] { Device::Reset(); };
    server.With("player", [](practice::Player& me) {
        for (const char* lesson : {"FirstFight", "Placing"})
            me.Change<proto::MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back({.lessonName = lesson, .lessonComplete = true});
        me.Give({{.thing = proto::GameItem, .count = 1, .key = "ChestBronzeKey"}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(ObeyUntil([] { return Lessons::IsDone("FirstChest"); }));
    EXPECT_EQ(GameUI::CurrentScreen(), "ChestOpen");
    Run(0.5);
    Engine::Begin();
    SessionBase::DropAll();
    ASSERT_TRUE(EnterCity());
    ObeyFor(120);
    EXPECT_TRUE(IsTaught());
    ExpectNothingAborted();
}

TEST_F(FirstSessionTest, TeachesNoFightAgainIfTheGameIsKilledAfterItsVictory)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
            {.lessonName = "FirstFight", .lessonComplete = true});
        for (const char* node : {"C1_E1_Normal", "C1_E2_Normal"})
            me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 100, .playCount = 1});
    });
    ASSERT_TRUE(EnterCity());
    const auto hasLeft = [] { return GameUI::CurrentScreen() != "Manor" && GameUI::CurrentScreen() != "Loading"; };
    ASSERT_TRUE(ObeyUntil(hasLeft));
    EXPECT_EQ(GameUI::CurrentScreen(), "Chest") << "the next lesson is about chests";
}

// The game is killed, wherever the player is, and started again.
using LongFirstSessionTest = FirstSessionTest;
TEST_F(LongFirstSessionTest, GoesOnWhereverItIsBrokenOff)
{
    for (int i = 0; i < 50; ++i) {
        ASSERT_TRUE(EnterCity()) << i;
        ObeyFor(Random::Real(0, 60));
        Engine::Begin();
        SessionBase::DropAll();
    }
    ASSERT_TRUE(EnterCity());
    ObeyFor(900);
    EXPECT_TRUE(IsTaught());
}

TEST_F(FirstSessionTest, TheFirstTowerComesAtItsLevelAfterAllLessons)
{
    server.With("player", [](practice::Player& me) {
        for (const char* lesson : {"FirstFight", "Placing", "FirstChest", "Growing"})
            me.Change<proto::MSG_TUTORIAL_LESSON_UPDATE>().lessonList.push_back(
                {.lessonName = lesson, .lessonComplete = true, .lessonEnabled = true});
    });
    ASSERT_TRUE(EnterCity());
    Run(3);
    server.With("player", [](practice::Player& me) {
        for (const int level : {9, 10, 11}) {
            practice::Did(me, {.kind = proto::GAME_EVENT_TYPE_PLAYERLEVEL, .level = level});
            EXPECT_EQ(me.Get<proto::MSG_PLAYER_DATA_RSP>().towerBlueprints.size(), level < 10 ? 0u : 1u);
        }
    });
    FetchPushes();
    EXPECT_TRUE(Lessons::IsDone("TowerGain"));
}

TEST_F(GameTest, ThePracticeAccountHasDoneAllLessonsThatOpenSomething)
{
    settings["UserName"] = "practice";
    ASSERT_TRUE(EnterCity());
    for (const char* lesson : {"RolFirstTimeEnd", "5thHeroRewardB", "MissionTutorial", "TowerGain"})
        EXPECT_TRUE(Lessons::IsDone(lesson)) << lesson;
}

} // namespace
} // namespace kelmor
