#include "ui/GameUI.h"
#include "engine/Device.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

std::vector<std::string> s_story;

struct Note : PassbyRecord
{
    explicit Note(std::string text) : text(std::move(text)) {}
    std::string text;
};

template <int N>
class PlainScreen : public Component, public IGameScreen
{
    PLAIN_COMPONENT(PlainScreen)
    void SetPassbyObject(const Passby& passby) override
    {
        const auto* note = passby.As<Note>();
        s_story.push_back(GetObject().Name() + " given " + (note ? note->text : "nothing"));
    }
    void OnVisibleWithoutTransition() override { s_story.push_back("visible"); }
    bool BeginTransitionIn() override { return N == 4 ? throw std::runtime_error("a broken screen") : false; }
    bool BeginTransitionOut() override { return N == 2; } // the second takes its time
};

template <int N>
class PlainDialog : public Component, public IGameDialog
{
    PLAIN_COMPONENT(PlainDialog)
    void OnOpen(const Passby& passby) override
    {
        const auto* note = passby.As<Note>();
        s_story.push_back(std::to_string(N) + " opens " + (note ? note->text : "empty"));
        if (N == 6) throw std::runtime_error("a broken dialog");
    }
    bool OnClose() override { return N == 4; } // the fourth hides itself
    bool ForgetsPassby() const override { return N == 3; }
};

class GameUITest : public EngineTest
{
protected:
    GameUITest()
    {
        static const bool registered = [] {
            Screens screens;
            screens.Add<PlainScreen<1>>("First");
            screens.Add<PlainScreen<2>>("Second");
            screens.Add<PlainScreen<3>>("Lost", {.prefab = "ui/NobodyWroteIt"});
            screens.Add<PlainScreen<4>>("Broken");
            screens.Add<PlainScreen<5>>("Start");
            Dialogs dialogs;
            dialogs.Add<PlainDialog<1>>("A", {.priority = 10});
            dialogs.Add<PlainDialog<2>>("B", {.priority = 5});
            dialogs.Add<PlainDialog<3>>("C", {.priority = 5});
            dialogs.Add<PlainDialog<4>>("SelfHiding", {.priority = 5});
            dialogs.Add<PlainDialog<5>>("IdleOnly", {.priority = 1, .requireIdle = true});
            dialogs.Add<PlainDialog<6>>("Broken", {.priority = 5});
            dialogs.Add<PlainDialog<7>>("OfScreen", {.priority = 8, .ofScreen = true});
            return true;
        }();
        static_cast<void>(registered);
        GameUI::Reset();
        Object& root = Object::Make("UI Root");
        auto& uiRoot = root.Add<UIRoot>();
        objects = &Object::Make("UI").Add<GameUIObjects>();
        objects->MainUI.push_back(uiRoot);
        Frame();
        GameUI::SwitchScreen("Start", false);
        s_story.clear();
    }
    ~GameUITest() override { GameUI::Reset(); }
    static Passby With(const char* text) { return std::make_shared<Note>(text); }
    static std::vector<std::string> Story() { return std::exchange(s_story, {}); }
    using Lines = std::vector<std::string>;
    GameUIObjects* objects;
};

TEST_F(GameUITest, DialogsStackByPriorityAndWaitTheirTurn)
{
    EXPECT_EQ(GameUI::OpenDialog("A"), OpenDialogResult::Success);
    EXPECT_EQ(GameUI::OpenDialog("B"), OpenDialogResult::Success);
    EXPECT_EQ(GameUI::OpenDialog("C"), OpenDialogResult::Queued);
    EXPECT_EQ(GameUI::GetCurDialogName(), "B");
    Run(0.3);
    Story();
    GameUI::CloseDialog("B");
    Run(0.15);
    EXPECT_FALSE(GameUI::IsDialogOpened("C")); // B still fades
    Run(0.1);
    EXPECT_EQ(GameUI::GetCurDialogName(), "C");
    EXPECT_TRUE(GameUI::IsDialogOpened("A"));

    GameUI::CloseDialog("C");
    for (int i = 0; i < 16; ++i) EXPECT_EQ(GameUI::OpenDialog("A"), OpenDialogResult::Queued);
    log.clear();
    EXPECT_EQ(GameUI::OpenDialog("A"), OpenDialogResult::QueueFull);
    EXPECT_EQ(Count(LogKind::Warning), 1);
}

TEST_F(GameUITest, AWaitingDialogIsNotLost)
{
    GameUI::OpenDialog("SelfHiding");
    EXPECT_EQ(GameUI::OpenDialog("B"), OpenDialogResult::Queued);
    GameUI::CloseDialog("SelfHiding");
    ASSERT_TRUE(Wait("B after a dialog that hides itself", [] { return GameUI::IsDialogOpened("B"); }, 1));
    GameUI::CloseDialog("B");

    // One that needs an idle interface waits for it.
    Run(1);
    GameUI::OpenDialog("IdleOnly");
    EXPECT_EQ(GameUI::OpenDialog("IdleOnly"), OpenDialogResult::RequireIdle);
    Run(0.3);
    EXPECT_EQ(GameUI::OpenDialog("IdleOnly"), OpenDialogResult::Queued);
    GameUI::CloseDialog("IdleOnly");
    GameUI::OpenDialog("A");
    ASSERT_TRUE(Wait("the queued opening", [] { return GameUI::IsDialogOpened("IdleOnly"); }, 2));
}

TEST_F(GameUITest, ADialogWithCallbacksForgetsItsRecord)
{
    for (const char* name : {"B", "C"}) {
        GameUI::OpenDialog(name, With("old"));
        GameUI::CloseDialog(name);
        Run(0.5);
        GameUI::OpenDialog(name);
        GameUI::CloseDialog(name);
        Run(0.5);
    }
    EXPECT_EQ(Story(), (Lines{"2 opens old", "2 opens old", "3 opens old", "3 opens empty"}));
}

TEST_F(GameUITest, ABrokenOneHoldsUpNobody)
{
    EXPECT_EQ(GameUI::SwitchScreen("Broken"), SwitchScreenResult::Success);
    EXPECT_EQ(GameUI::OpenDialog("Broken"), OpenDialogResult::Success);
    EXPECT_EQ(Count(LogKind::Exception), 2);
    Run(0.3);
    EXPECT_TRUE(GameUI::IsIdle());
    GameUI::CloseDialog("Broken");
    EXPECT_EQ(GameUI::SwitchScreen("First"), SwitchScreenResult::Success);
}

TEST_F(GameUITest, AScreenWaitsForWhatIsComing)
{
    GameUI::OpenDialog("A");
    EXPECT_EQ(GameUI::SwitchScreen("First"), SwitchScreenResult::Failure);
    GameUI::SwitchWhenIdle("Second");
    GameUI::SwitchWhenIdle("First");
    Run(0.5);
    EXPECT_EQ(GameUI::CurrentScreen(), "First") << "the latest";
    GameUI::OpenDialog("B");
    GameUI::SwitchWhenIdle("Second");
    GameUI::SwitchScreen("Start", false, {}, "", false);
    Run(0.5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Start") << "the player is elsewhere by now";
}

TEST_F(GameUITest, DialogsOfAScreenCloseWithIt)
{
    GameUI::OpenDialog("A");
    GameUI::OpenDialog("OfScreen");
    GameUI::OpenDialog("B");
    EXPECT_EQ(GameUI::OpenDialog("OfScreen"), OpenDialogResult::Queued);
    Run(0.5);
    EXPECT_EQ(GameUI::SwitchScreen("First"), SwitchScreenResult::Success);
    EXPECT_FALSE(GameUI::IsDialogOpened("OfScreen"));
    for (const char* name : {"A", "B"}) {
        EXPECT_TRUE(GameUI::IsDialogOpened(name));
        GameUI::CloseDialog(name);
    }
    Run(1);
    EXPECT_FALSE(GameUI::IsAnyDialogOpened()) << "the queued one belonged to the old screen";
}

TEST_F(GameUITest, AScreenLeavesInItsOwnTime)
{
    EXPECT_EQ(GameUI::SwitchScreen("Nowhere"), SwitchScreenResult::NotFound);
    EXPECT_EQ(GameUI::SwitchScreen("Second", true, With("x")), SwitchScreenResult::Success);
    log.clear();
    EXPECT_EQ(GameUI::SwitchScreen("Lost"), SwitchScreenResult::NotFound); // its template is missing
    EXPECT_EQ(Count(LogKind::Error), 1);
    EXPECT_EQ(GameUI::CurrentScreen(), "Second");
    EXPECT_EQ(GameUI::SwitchScreen("First"), SwitchScreenResult::TransitionOut);
    EXPECT_EQ(GameUI::CurrentScreen(), "Second");
    EXPECT_EQ(GameUI::SwitchScreen("First"), SwitchScreenResult::Failure);
    GameUI::OnScreenTransitionOutEnd();
    Frame();
    EXPECT_EQ(GameUI::CurrentScreen(), "First");
    EXPECT_TRUE(GameUI::IsIdle());
    EXPECT_EQ(GameUI::SwitchScreen("Second", false), SwitchScreenResult::Success);
    EXPECT_EQ(Story().back(), "visible");
}

} // namespace
} // namespace kelmor
