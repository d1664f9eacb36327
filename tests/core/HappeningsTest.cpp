#include "core/Happenings.h"
#include "config/Session.h"
#include "core/BattleProgressContextLock.h"
#include "core/ButtonMgr.h"
#include "core/Lessons.h"
#include "core/TutorialUtility.h"
#include "engine/ui/UIButton.h"
#include "proto/city.pb.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{
namespace
{
using namespace proto;
using testing::ElementsAre;

class Listener : public Component
{
    PLAIN_COMPONENT(Listener)
    void Any(const Happening& happening) { heard.push_back("any " + happening.id); }
    void Level(const Happening& happening) { heard.push_back("level " + std::to_string(happening.level)); }
    void Fail(const Happening&) { throw std::runtime_error("no such quest"); }
    void Lesson(TutorialEventCondition condition) { heard.push_back(EnumName(condition)); }
    void Hear(const std::string& name) { heard.push_back(name); }
    void HearOnce(const std::string& name)
    {
        Hear(name);
        Off(ButtonMgr::OnActivated(), &Self::HearOnce);
    }
    void Press() { heard.emplace_back("pressed"); }
    std::vector<std::string> heard;
};

struct HappeningsTest : EngineTest
{
    std::vector<std::string> Heard() { return std::exchange(listener.heard, {}); }
    Listener& listener = Object::Make("listener").Add<Listener>();
};

TEST_F(HappeningsTest, WhoListensToAllHearsItFirstAndNoFailureHindersTheRest)
{
    listener.On(OnHappened(GAME_EVENT_TYPE_PLAYERLEVEL), &Listener::Level);
    listener.On(OnHappened(), &Listener::Fail);
    listener.On(OnHappened(), &Listener::Any);
    Happened({.kind = GAME_EVENT_TYPE_PLAYERLEVEL, .level = 7});
    Happened({.kind = GAME_EVENT_TYPE_GETITEM, .id = "Potion", .count = 5});
    EXPECT_THAT(Heard(), ElementsAre("any ", "level 7", "any Potion"));
    EXPECT_EQ(Count(LogKind::Exception), 2);
}

TEST_F(HappeningsTest, TheServerTellsWhichLessonsAreFinished)
{
    const auto tell = [](std::vector<MsgLessonInfo> lessons) { Lessons::HandleUpdate({.lessonList = std::move(lessons)}); };
    EXPECT_FALSE(Lessons::IsReady());
    tell({});
    EXPECT_TRUE(Lessons::IsReady());
    tell({{.lessonName = "Daily", .lessonComplete = true, .lastZoneDate = KDate{2026, 12, 23}},
          {.lessonName = "TowerGain", .lessonComplete = true}});
    EXPECT_TRUE(Lessons::IsDone("TowerGain"));
    ASSERT_TRUE(Lessons::LastDay("Daily"));
    EXPECT_EQ(Lessons::LastDay("Daily")->day, 23);
    EXPECT_FALSE(Lessons::LastDay("TowerGain"));
    tell({{.lessonName = "Daily", .lessonComplete = false}});
    EXPECT_FALSE(Lessons::IsDone("Daily"));
    EXPECT_TRUE(Lessons::LastDay("Daily"));
}

TEST_F(HappeningsTest, EnteringAStateEndsTheOthers)
{
    using enum TutorialEventCondition;
    listener.On(Lessons::OnEnter(), &Listener::Lesson);
    Lessons::Add(In_Quest);
    Lessons::Add(In_Quest); // offered again, there once
    Lessons::Enter(In_Manor);
    EXPECT_FALSE(Lessons::IsIn(In_Quest));
    Lessons::Add(In_PvpBuilding);
    Lessons::Leave(In_PvpBuilding);
    EXPECT_TRUE(Lessons::IsIn(In_Manor));
    EXPECT_FALSE(Lessons::IsIn(In_PvpBuilding));
    EXPECT_THAT(Heard(), ElementsAre("In_Quest", "In_Quest", "In_Manor", "In_PvpBuilding"));
}

TEST_F(HappeningsTest, ANamedButtonAsksBeforeItDoesAnything)
{
    ButtonMgr::GuardButtons();
    auto& button = Object::Make("button").Add<UIButton>();
    button.SetName("RuneSlot_1");
    button.OnPressed(listener, &Listener::Press);
    EXPECT_EQ(ButtonMgr::GetButton("RuneSlot_1"), &button);
    auto& second = Object::Make("second").Add<Listener>();
    listener.On(ButtonMgr::OnActivated(), &Listener::HearOnce);
    second.On(ButtonMgr::OnActivated(), &Listener::Hear);

    button.Tell(OnClick_);
    ButtonMgr::SetButtonEnable("RuneSlot_1", false);
    button.Tell(OnClick_);
    EXPECT_TRUE(ButtonMgr::NotifyButtonActivate("RuneSlot_2"));
    EXPECT_THAT(Heard(), ElementsAre("RuneSlot_1", "pressed"));
    EXPECT_THAT(second.heard, ElementsAre("RuneSlot_1", "RuneSlot_2"));
    ButtonMgr::SetButtonEnable("RuneSlot_1", true);
    button.Tell(OnClick_);
    EXPECT_THAT(Heard(), ElementsAre("pressed"));

    button.GetObject().DestroyNow();
    EXPECT_FALSE(ButtonMgr::GetButton("RuneSlot_1"));
    EXPECT_FALSE(ButtonMgr::GetUI("RuneSlot_1"));
    UIButton::s_gate = {};
}

TEST_F(HappeningsTest, NamesOfButtonsFollowThePlayersThings)
{
    using TutorialUtility::RebuildFormat;
    EXPECT_EQ(RebuildFormat("<FirstRune>"), "<FirstRune>"); // not registered
    TutorialUtility::NamesOfPlayer() = {
        .lastWaitHero = [] { return "HC017"; },
        .firstRuneSet = [] { return "Life"; },
        .firstRune = [] { return ""; },
        .heroInTeam = [](int place, std::string_view team) { return place > 2 ? "" : fmt::format("{} of {}", place, team); },
        .firstRuneSlotOf = [](std::string_view hero) { return hero == "HC018" ? "3" : ""; }};
    const std::pair<const char*, const char*> cases[] = {
        {"Hero_<LastWaitHeroEnergyId>_<LastWaitHeroEnergyId><FirstRune>", "Hero_HC017_HC017<FirstRune>"},
        {"any <FirstRuneCategory>", "RuneCategory_Life"},
        {"<FirstRune>", "<FirstRune>"},
        {"<PlayerSelectHeroBust_2_Pvp>", "2 of Pvp"},
        {"<PlayerSelectHeroBust_3_Pvp>", "<PlayerSelectHeroBust_3_Pvp>"},
        {"<FirstRuneOf_HC018>", "RuneSlot_3"},
        {"<FirstRuneOf_HC001>", "<FirstRuneOf_HC001>"},
        {"EditTeamConfirm", "EditTeamConfirm"},
    };
    for (const auto& [name, expected] : cases) EXPECT_EQ(RebuildFormat(name), expected);
    TutorialUtility::NamesOfPlayer() = {};
}

TEST_F(HappeningsTest, ALostAnswerDoesNotBlockBattlesForGood)
{
    EXPECT_FALSE(BattleProgressContextLock::IsLocked());
    BattleProgressContextLock::SetLock(true);
    Run(2.9);
    EXPECT_TRUE(BattleProgressContextLock::IsLocked());
    Run(0.2);
    EXPECT_FALSE(BattleProgressContextLock::IsLocked());
    BattleProgressContextLock::SetLock(true);
    BattleProgressContextLock::SetLock(false);
    EXPECT_FALSE(BattleProgressContextLock::IsLocked());
}

} // namespace
} // namespace kelmor
