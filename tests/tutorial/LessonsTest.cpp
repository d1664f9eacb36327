#include "tutorial/TutorialMgr.h"
#include "tutorial/overlay/GamePanelTutorial.h"
#include "tutorial/overlay/StoryDialog.h"

#include "battle/NextFight.h"
#include "battle/Plan.h"
#include "collection/heroes/Teams.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "core/ButtonMgr.h"
#include "engine/Input.h"
#include "modes/crusade/CrusaderMgr.h"
#include "server/Handler.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

using Trigger = TutorialEventTrigger;

// Runs lessons defined by the test, each with a name, its conditions and the actions of its steps.
struct LessonsTest : OnlinePlayerTest
{
    struct Lesson
    {
        std::string tab, name, pre, trigger, follow;
        std::vector<std::string> steps;
    };
    void Teach(const std::vector<Lesson>& lessons, std::map<std::string, std::string> actions = {})
    {
        std::string map = "Tab,Lesson Name,Affix,Enabled,BIStep,Pre Lessons,Event Trigger,Event Condition,Follow Lesson,"
                          "Force End Lessons\n",
                    steps = "Lesson,Affix,BIStep,Action1,Action2,Action3,Action4,Action5\n";
        for (const Lesson& lesson : lessons) {
            map += fmt::format("{},{},,Yes,,{},{},,{},\n", lesson.tab, lesson.name, lesson.pre, lesson.trigger, lesson.follow);
            for (const std::string& step : lesson.steps) steps += fmt::format("{},,,{}\n", lesson.name, step);
        }
        actions["TutorialLessonMap"] = map;
        actions["TutorialLessons"] = steps;
        MoreSheets::Use(actions);
        LogIn();
        TutorialMgr::Instance().StartTutorial();
    }
    UIButton& Button(const char* name, Vec2 place)
    {
        Object& object = Object::Make(name, &root->GetObject());
        object.SetLocalPosition(Vec3(place, 0));
        auto& button = object.Add<UIButton>();
        button.SetSize({200, 80});
        button.SetName(name);
        return button;
    }
    bool IsTaught(std::string_view lesson)
    {
        bool isTaught = false;
        server.With("ansa", [&](practice::Player& me) {
            for (const MsgLessonInfo& each : me.Get<MSG_TUTORIAL_LESSON_UPDATE>().lessonList)
                isTaught |= each.lessonName == lesson && each.lessonComplete;
        });
        return isTaught;
    }
    static bool IsRunning(const char* lesson) { return TutorialMgr::Instance().GetObject().Child(lesson); }
};

const std::string kButtons = "Tab,Name,Button Type,LocTagText,Text Portrait,Text Position,Sound Action,Arrow Direction\n"
                             "RequireButton,TapQuests,QuestBox,,,,,\n";
const std::string kFired = "Tab,Name,Button Type\nWaitButtonFire,Quests,QuestBox\nWaitButtonFire,Mail,MailBox\n";

TEST_F(LessonsTest, OneLessonLeadsToTheNextAndMakesAnotherNeedless)
{
    Teach({{"LessonMap", "A", "", "GameEntry", "", {"Mail"}},
           {"LessonMap", "B", "A", "ManorEntry", "", {"Quests"}},
           {"LessonMap", "C", "", "CombatEnd", "B", {"Mail"}}},
          {{"TutorialWaitButtonFire", kFired}});
    EXPECT_TRUE(IsRunning("A"));
    Lessons::Trigger(Trigger::ManorEntry);
    EXPECT_FALSE(IsRunning("B")) << "A isn't done yet";
    ButtonMgr::NotifyButtonActivate("MailBox");
    EXPECT_TRUE(Lessons::IsDone("A"));
    EXPECT_FALSE(TutorialMgr::InLessoning());
    Lessons::Trigger(Trigger::ManorEntry);
    EXPECT_TRUE(TutorialMgr::InLessoning());

    ButtonMgr::NotifyButtonActivate("MailBox");
    EXPECT_FALSE(Lessons::IsDone("B"));
    ButtonMgr::NotifyButtonActivate("QuestBox");
    EXPECT_TRUE(Lessons::IsDone("B"));
    EXPECT_TRUE(Lessons::IsDone("C"));
    ASSERT_TRUE(Wait("the server to hear of B", [this] { return IsTaught("B"); }));
    Run(1);
    EXPECT_FALSE(IsTaught("C")) << "only here";
    Lessons::Trigger(Trigger::CombatEnd);
    EXPECT_FALSE(TutorialMgr::InLessoning());
}

TEST_F(LessonsTest, OnlyTheWantedButtonCanBePressedWhereverItGoes)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"TapQuests"}}}, {{"TutorialRequireButton", kButtons}});
    UIButton &wanted = Button("QuestBox", {300, 100}), &other = Button("MailBox", {-300, 100});
    int presses = 0;
    other.AddClick(Callback<>([&presses] { ++presses; }));
    Run(0.1);
    const GamePanelTutorial& panel = *GamePanelTutorial::Ins();
    EXPECT_EQ(panel.opMask->Hole().Center(), Vec2(300, 100));

    Tap(root->ToScreen({-300, 100}));
    EXPECT_EQ(presses, 0);
    EXPECT_THAT(voice.toasts, ElementsAre("TUTORIAL/ACTION_DISABLED"));
    Tap(root->ToScreen({0, -300}));
    EXPECT_EQ(voice.toasts.size(), 1u) << "there is no button";

    wanted.GetObject().SetLocalPosition({200, -100, 0});
    Run(0.1);
    EXPECT_EQ(panel.opMask->Hole().Center(), Vec2(200, -100));
    wanted.SetSize({300, 120});
    UIRoot::OnScreenResized()();
    Run(0.1);
    EXPECT_EQ(panel.opMask->Hole().Size(), Vec2(300, 120));
    Tap(root->ToScreen({200, -100}));
    EXPECT_TRUE(Lessons::IsDone("Lesson"));
    Run(1.1);
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
    EXPECT_TRUE(Press("MailBox"));
    EXPECT_EQ(presses, 1);
}

TEST_F(LessonsTest, AThumbBesideTheWantedButtonStillPressesIt)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"TapQuests"}}}, {{"TutorialRequireButton", kButtons}});
    const UIButton& wanted = Button("QuestBox", {300, 100});
    const float below = 100 - wanted.Height() / 2;
    UIButton& other = Button("MailBox", {300, below - 60});
    int presses = 0;
    other.AddClick(Callback<>([&presses] { ++presses; }));
    Run(0.1);
    Tap(root->ToScreen({300, below - 60}));
    EXPECT_FALSE(Lessons::IsDone("Lesson")) << "too far away";
    Run(1);
    Tap(root->ToScreen({300, below - 28}));
    EXPECT_TRUE(Lessons::IsDone("Lesson"));
    EXPECT_EQ(presses, 0);
}

TEST_F(LessonsTest, NobodyIsLockedIn)
{
    const std::string off =
        "Tab,Name,Button Type,Enable\nSetButtonEnable,NoMail,MailBox,No\nSetButtonEnable,MailAgain,MailBox,Yes\n";
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"NoMail", "NoMail", "ForbidTap", "HideUI", "TapQuests"}}},
          {{"TutorialRequireButton", kButtons}, {"TutorialSetButtonEnable", off}});
    Run(1);
    EXPECT_TRUE(ButtonMgr::IsForbidden("MailBox"));
    EXPECT_TRUE(TutorialOverlay::IsOpMasked());
    Run(25); // the button never comes
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
    EXPECT_FALSE(ButtonMgr::IsForbidden("MailBox"));
    EXPECT_TRUE(root->IsDrawn());
    EXPECT_FALSE(Lessons::IsDone("Lesson"));

    Lessons::Trigger(Trigger::GameEntry);
    EXPECT_FALSE(TutorialMgr::InLessoning()) << "it rests until the next start";
    TutorialMgr::Instance().StartTutorial();
    EXPECT_TRUE(TutorialMgr::InLessoning());
}

TEST_F(LessonsTest, TheCrusadeHasToBePastTheRound)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"SecondTier"}}},
          {{"TutorialWaitTocComplete", "Tab,Name,Tier,Round\nWaitTocComplete,SecondTier,2,3\n"}});
    for (const auto& [tier, round, isPast] : {std::tuple{2, 3, false}, {1, 9, false}, {3, 3, false}, {2, 4, true}}) {
        CrusaderMgr::Instance().UpdateState(Crusader{.level = round, .tier = tier});
        Run(0.3);
        EXPECT_EQ(Lessons::IsDone("Lesson"), isPast) << tier << ", " << round;
    }
}

TEST_F(LessonsTest, ItsTeamReplacesWhatThePlayerHasChosen)
{
    Teach({{"LessonMap", "Lesson", "", "ManorEntry", "", {"TiloAlone"}}},
          {{"TutorialSetBattleTeam", "Tab,Name,Team Type,Hero Id 1\nSetBattleTeam,TiloAlone,BattleTeam_Campaign,HC003\n"}});
    const BattlePlan plan{.mode = proto::BATTLE_MODE_CAMPAIGN, .team = proto::BattleTeam_Campaign};
    NextFight::KeepTeam(plan, {.heroes = {{.HeroId = "HC001"}}});
    Lessons::Trigger(Trigger::ManorEntry);
    Run(0.3);
    EXPECT_TRUE(Lessons::IsDone("Lesson"));
    EXPECT_FALSE(NextFight::TeamFor(plan));
}

TEST_F(LessonsTest, SomeActionsOnlyGoOn)
{
    HeroSnapshot::Instance().turnsToList = true;
    Teach({{"LessonMap",
            "Lesson",
            "",
            "GameEntry",
            "",
            {"ForbidGesture,EnableGesture,UserNotificationCheck,CityFocusHeroToView,Look"}}},
          {{"TutorialAlignCamera", "Tab,Name,Grid X,Grid Y,Distance,Angle,Rotation\nAlignCamera,Look,1,2,3,4,5\n"}});
    EXPECT_TRUE(Lessons::IsDone("Lesson"));
    EXPECT_FALSE(HeroSnapshot::Instance().turnsToList) << "the temple opens with a hero";
}

TEST_F(LessonsTest, WhatIsAbortedHoldsNoOtherUp)
{
    Teach({{"LessonMap", "A", "", "GameEntry", "", {"TapQuests"}},
           {"LessonMap", "FromAToB", "A", "ManorEntry", "B", {"Mail"}},
           {"LessonMap", "B", "A", "ManorEntry", "", {"Mail"}}},
          {{"TutorialRequireButton", kButtons}, {"TutorialWaitButtonFire", kFired}});
    Run(25); // the button never comes
    Lessons::Trigger(Trigger::ManorEntry);
    EXPECT_FALSE(IsRunning("FromAToB")) << "it would go on where A has ended";
    EXPECT_TRUE(IsRunning("B"));
}

TEST_F(LessonsTest, WhatIsAbortedIsNeverCompleted)
{
    // A fade, a movie and a wait, which would all end after the lesson.
    Teach({{"LessonMap", "Main", "", "GameEntry", "", {"Open,Mail"}},
           {"SubLessonMap", "Fading", "", "", "", {"Black,Movie", "Mail"}},
           {"SubLessonMap", "Empty", "", "", "", {"NoSuchAction"}}},
          {{"TutorialWaitButtonFire", kFired},
           {"TutorialThread", "Tab,Name,Lesson Id,On\nThread,Open,Fading,Yes\n"},
           {"TutorialFadeScreen", "Tab,Name,Color,Time\nFadeScreen,Black,000000,1\n"},
           {"TutorialActionCinematics", "Tab,Name,Location\nCinematics,Movie,intro\n"}});
    TutorialMgr& tutorial = TutorialMgr::Instance();
    EXPECT_TRUE(IsRunning("Fading"));
    Run(0.5);
    tutorial.AbortThread("Fading");
    EXPECT_FALSE(GamePanelTutorial::Ins()->screenFade->GetObject().IsActive());
    Run(3);
    EXPECT_FALSE(IsRunning("Fading"));
    EXPECT_FALSE(Lessons::IsDone("Fading"));

    tutorial.OpenThread("Fading"); // from its start, and the one before gives way to the new one
    tutorial.OpenThread("Fading");
    Frame();
    EXPECT_TRUE(IsRunning("Fading"));
    Run(3);
    ButtonMgr::NotifyButtonActivate("MailBox");
    EXPECT_TRUE(Lessons::IsDone("Fading"));
    EXPECT_TRUE(Lessons::IsDone("Main"));

    tutorial.OpenThread("Empty");
    EXPECT_FALSE(Lessons::IsDone("Empty")) << "it has nothing to teach";
}

TEST_F(LessonsTest, WordsWaitForTwoTapsOrGoByThemselves)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"Long", "Short", "Newer"}}},
          {{"TutorialActionText", "Tab,Name,LocTagText,Text Portrait,Text Position,Sound Action,Wait Tap,Tip Time\n"
                                  "Text,Long,INTRO/OATH,,Top,,Yes,\n"
                                  "Text,Short,INTRO/READY,,,,No,1\n"
                                  "Text,Newer,INTRO/RAID,,,,Yes,\n"}});
    Frame();
    const GamePanelTutorial& panel = *GamePanelTutorial::Ins();
    const auto words = [&panel] { return panel.text->labelContent->GetText(); };
    const std::string first = words();
    EXPECT_TRUE(panel.text->LastTypewriter()->IsWriting());
    Tap({10, 10});
    EXPECT_FALSE(panel.text->LastTypewriter()->IsWriting());
    EXPECT_EQ(words(), first);
    Tap({10, 10});
    Frame();
    Frame();
    const std::string newer = words();
    EXPECT_NE(newer, first);
    Run(1.5);
    EXPECT_FALSE(panel.IsTextHidden()) << "the short one's time closes only its own";
    EXPECT_EQ(words(), newer);
    Tap({10, 10});
    Tap({10, 10});
    EXPECT_TRUE(panel.IsTextHidden());
    EXPECT_TRUE(Lessons::IsDone("Lesson"));
}

TEST_F(LessonsTest, SomebodySpeaksOutsideOfLessons)
{
    Teach({});
    TutorialOverlay& overlay = TutorialOverlay::Current();
    overlay.Tell({.content = "INTRO/OATH", .withPortrait = true, .portrait = "portrait_maren"});
    Frame();
    Tap({10, 10});
    EXPECT_FALSE(overlay.IsTextHidden()) << "the first tap only writes the rest";
    Tap({10, 10});
    EXPECT_TRUE(overlay.IsTextHidden());
    Run(0.3);
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
}

TEST_F(LessonsTest, AShowEndsEvenIfThereIsNone)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"Grey", "NoShow", "Clear", "Grey", "Show"}}},
          {{"TutorialSlideShow", "Tab,Name,Slide Show,Fade In Time,Fade In Pause,Fade Out Time,Fade Out Pause\n"
                                 "SlideShow,Show,UITutorialSlideShow,1,1,1,1\nSlideShow,NoShow,Nobody,0,0,0,0\n"},
           {"TutorialFadeScreen", "Tab,Name,Color,Time\nFadeScreen,Grey,808080,1\nFadeScreen,Clear,,1\n"}});
    Run(0.9);
    const GamePanelTutorial& panel = *GamePanelTutorial::Ins();
    EXPECT_TRUE(panel.screenFade->GetObject().IsActive());
    EXPECT_TRUE(Wait("the lesson's end", [] { return Lessons::IsDone("Lesson"); }));
    Run(1.1);
    EXPECT_FALSE(panel.screenFade->GetObject().IsActive());
    EXPECT_FALSE(TutorialOverlay::IsOpMasked());
}

TEST_F(LessonsTest, AStoryIsToldLetterByLetterAndWaitsForATap)
{
    UIWidget& above = Button("MailBox", {0, -400});
    above.GetObject().Add<StoryDialogWatcher>();
    int told = 0, tapped = 0;
    const Callback<> tap([&tapped] { ++tapped; });
    for (int i = 0; i < 2; ++i) StoryDialogMgr::SetStoryText("INTRO/OATH", Callback<>([&told] { ++told; }));
    StoryDialogMgr::SetTap("INTRO/READY", tap);
    Frame();
    const auto& strip = *GameUI::Front<StoryDialogHUD>();
    EXPECT_GT(above.GetObject().LocalPosition().y, -400);
    EXPECT_TRUE(strip.IsTyping());
    EXPECT_EQ(strip.actionText->GetText(), "");
    Tap({200, 40});
    EXPECT_FALSE(strip.IsTyping());
    EXPECT_EQ(told, 1);
    EXPECT_EQ(tapped, 0);
    EXPECT_EQ(strip.actionText->GetText(), Text("INTRO/READY").Shown());
    Tap({200, 40});
    EXPECT_EQ(tapped, 1);
    StoryDialogMgr::ClearAllText();
    Frame();
    EXPECT_FALSE(StoryDialogMgr::IsDialogShown());
    EXPECT_EQ(above.GetObject().LocalPosition().y, -400);
}

TEST_F(LessonsTest, DevelopersSwitchItOff)
{
    Teach({{"LessonMap", "Lesson", "", "GameEntry", "", {"Mail"}}}, {{"TutorialWaitButtonFire", kFired}});
    TutorialMgr& tutorial = TutorialMgr::Instance();
    tutorial.DebugDisableSwicth();
    EXPECT_FALSE(TutorialMgr::InLessoning());
    EXPECT_TRUE(TutorialMgr::IsDebugDisable());
    tutorial.StartTutorial();
    EXPECT_FALSE(TutorialMgr::InLessoning());
    tutorial.DebugDisableSwicth();
    tutorial.StartTutorial();
    EXPECT_TRUE(TutorialMgr::InLessoning());
}

} // namespace
} // namespace kelmor
