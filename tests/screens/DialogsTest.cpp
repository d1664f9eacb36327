#include "engine/Device.h"
#include "engine/Input.h"
#include "engine/Localisation.h"
#include "engine/ui/UIBackButton.h"
#include "player/Price.h"
#include "support/ScreensTest.h"
#include "ui/GainsDialog.h"
#include "ui/GamePanelMessage.h"
#include "ui/InformationDialogs.h"
#include "ui/ResourceDialogs.h"
#include "ui/Waiting.h"

namespace kelmor
{
namespace
{

class DialogsTest : public ScreensTest
{
protected:
    template <class T>
    T* Find() const
    {
        return root->GetObject().GetBelow<T>();
    }
    static void Tap(const Ref<UIButton>& button) { button->GetObject().Tell(OnClick_); }
};

TEST_F(DialogsTest, AnOpeningAnswersOnce)
{
    auto first = Prompt({.content = "FIRST"});
    auto second = Prompt({.content = "SECOND"}); // waits
    auto* dialog = Find<GameDialogPrompt>();
    Tap(dialog->buttonConfirm);
    Tap(dialog->buttonNo); // while it fades out
    Tap(dialog->buttonConfirm);
    EXPECT_EQ(first.Get(), CallbackDetail::Yes);
    EXPECT_FALSE(second.IsDone()); // not withdrawn unseen
    Run(0.5);
    EXPECT_EQ(dialog->labelContent->GetText(), "<SECOND>");
    Tap(dialog->buttonNo);
    EXPECT_EQ(second.Get(), CallbackDetail::No);
}

TEST_F(DialogsTest, ALongTextLeavesItsButtonsOnTheScreen)
{
    std::string text;
    for (int i = 0; i < 500; ++i) text += "A long story. ";
    Prompt({.content = Text::Plain(text)});
    Run(0.5);
    auto* dialog = Find<GameDialogPrompt>();
    for (const auto& button : {dialog->buttonNo, dialog->buttonConfirm}) {
        const Box bounds = WidgetBounds(button->GetObject(), root->GetObject());
        EXPECT_GT(bounds.bottom, root->ScreenBox().bottom);
    }
    EXPECT_GE(dialog->labelContent->PrintedFontSize(), 9);
}

TEST_F(DialogsTest, WhoeverWaitsGoesOn)
{
    const auto shown = Ask("TITLE", "TEXT");
    const auto waiting = Ask("TITLE", "TEXT");
    GameUI::CloseDialog("Prompt");
    Frame();
    EXPECT_TRUE(shown.IsDone() && !shown.Get());
    EXPECT_FALSE(waiting.IsDone());
    for (int i = 0; i < 16; ++i) Ask("TITLE", "TEXT");
    const auto refused = Ask("TITLE", "TEXT");
    Frame();
    EXPECT_TRUE(refused.IsDone());
    GameUI::Objects()->GetObject().DestroyNow(); // as the restart does
    Frame();
    EXPECT_TRUE(waiting.IsDone() && !waiting.Get());
}

TEST_F(DialogsTest, AWrongRecordShowsNothingOfTheLastOne)
{
    const auto answer = MessageBox({.title = "OLD", .content = "OLD"});
    auto* dialog = Find<GameDialogMessage>();
    Tap(dialog->buttonConfirm);
    EXPECT_TRUE(answer.Get());
    Run(0.5);
    GameUI::OpenDialog("Message");
    EXPECT_EQ(Count(LogKind::Error), 1);
    EXPECT_EQ(log.back().text, "OpenDialog \"Message\" Success");
    EXPECT_EQ(dialog->labelContent->GetText(), "");
    EXPECT_EQ(dialog->labelTitle->GetText(), "Message");
    Tap(dialog->buttonConfirm);
    EXPECT_FALSE(GameUI::IsDialogOpened("Message"));
}

class Hall : public Component, public IGameScreen
{
    COMPONENT(Hall)
    Ref<UIButton> leave, stay;
    void Stay() {}
};
void Hall::Describe(Type<Self>& type)
{
    type.Button<&Self::leave>(&Self::Back);
    type.Button<&Self::stay>(&Self::Stay);
}

TEST_F(DialogsTest, TheBackKeyPressesWhatLeadsBack)
{
    Object* made = MakeUI("", TypeOf<Hall>(), root->GetObject(), UIForm::Screen);
    made->SetActive(true);
    EXPECT_EQ(UIBackButton::Last(), made->Get<Hall>()->leave->GetObject().Get<UIBackButton>());
}

TEST_F(DialogsTest, AQuestionGoesWithItsScreen)
{
    Screens screens;
    for (const char* name : {"Hall", "Stairs"}) screens.Add<Hall>(name);
    GameUI::SwitchScreen("Hall", false);
    const auto answer = Ask("TITLE", "TEXT"), waiting = Ask("TITLE", "TEXT");
    const auto news = Notice("TITLE", "TEXT");
    Run(0.5);
    GameUI::SwitchScreen("Stairs", false);
    Frame();
    EXPECT_TRUE(answer.IsDone() && !answer.Get());
    EXPECT_TRUE(waiting.IsDone());
    EXPECT_FALSE(news.IsDone()) << "it has to be read";
}

// Opens another dialog, and closes then or not.
class Porch : public Component, public IGameDialog
{
    COMPONENT(Porch)
    Ref<UIButton> knock;
    void OnOpen(const Passby&) override {}
    void Knock()
    {
        GameUI::OpenDialog("MiniPorch");
        if (closes) Close();
    }
    static inline bool closes;
};
void Porch::Describe(Type<Self>& type)
{
    type.Button<&Self::knock>(&Self::Knock);
    type.Text<&Self::knock>("YES");
}

TEST_F(DialogsTest, APressThatOpensSomethingBehindItsDialogIsAFault)
{
    Dialogs dialogs;
    for (const char* name : {"Porch", "MiniPorch"}) dialogs.Add<Porch>(name);
    for (const bool closes : {true, false}) {
        Porch::closes = closes;
        GameUI::OpenDialog("Porch");
        Run(1);
        ASSERT_TRUE(Press("knock"));
        Run(0.1);
        EXPECT_EQ(Count(LogKind::Error), closes ? 0 : 1);
        Run(1);
        GameUI::CloseDialog("MiniPorch");
        Run(1);
    }
}

TEST_F(DialogsTest, TheBackKeyIsTheTopDialogsAlone)
{
    const auto answer = Prompt({.title = "FIRST"});
    const auto above = MessageBoxTop({.canClose = true});
    Run(0.3);
    const auto press = [] {
        Input::Press(Key::Back);
        Run(0.05);
        Input::Release(Key::Back);
        Run(0.5);
    };
    press();
    EXPECT_TRUE(above.IsDone() && !above.Get());
    EXPECT_FALSE(answer.IsDone());
    ShowConnecting(true, {});
    Run(0.3);
    press();
    EXPECT_TRUE(GameUI::IsDialogOpened("Connecting")); // one has to wait
    EXPECT_FALSE(answer.IsDone());
    ShowConnecting(false, {});
    press();
    EXPECT_EQ(answer.Get(), CallbackDetail::BackEscape);
    EXPECT_TRUE(answer.IsDone());
}

TEST_F(DialogsTest, TheBackKeyConfirmsAMessageThatCantBeClosed)
{
    for (const auto show : {&MessageBoxTop, &MessageBoxLarge}) {
        const auto answer = show({.content = "A restart is needed", .canClose = false});
        Run(0.5);
        PressKey(Key::Back);
        Run(0.5);
        EXPECT_TRUE(answer.IsDone() && answer.Get());
    }
}

TEST_F(DialogsTest, ADialogOpensWhileTheGameIsPaused)
{
    Clock::SetTimeScale(0);
    const auto notice = CenterMessage({.content = "LATER"});
    Engine::Step(0, 0.3);
    Engine::Step(0, 0.3);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
    const auto answer = Prompt({.title = "RETREAT"});
    Engine::Step(0, 0.3);
    Engine::Step(0, 0.3);
    EXPECT_TRUE(GameUI::IsIdle());
    EXPECT_GT(Find<GameDialogPrompt>()->buttonNo->FinalAlpha(), 0.9f);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
    Tap(Find<GameDialogPrompt>()->buttonNo);
    Clock::SetTimeScale(1);
    Run(0.5);
    EXPECT_TRUE(GameUI::IsDialogOpened("CityNotice"));
}

TEST_F(DialogsTest, ACentreNoticeGoesByItselfOrByATap)
{
    const Vec2 middle = Vec2(Device::Facts().screenWidth, Device::Facts().screenHeight) / 2.0f;
    for (const float seconds : {1.0f, 3.0f}) {
        const auto gone = CenterMessage({.content = "NEWS", .duration = seconds});
        Run(1.5);
        PlayTest::Tap(middle); // too early
        EXPECT_FALSE(gone.IsDone()) << seconds;
        Run(std::max(seconds, 2.0f) - 1.2);
        EXPECT_TRUE(gone.Get()) << seconds;
        Run(0.5);
    }
    const auto tapped = CenterMessage({.content = "NEWS", .duration = 30});
    Run(2.5);
    PlayTest::Tap(middle); // on the notice itself
    EXPECT_TRUE(tapped.IsDone());
}

TEST_F(DialogsTest, OneCentreNoticeWaitsForEachMatter)
{
    Clock::SetTimeScale(0);
    bool isWar = true;
    const auto old = CenterMessage({.title = "MERCHANT", .content = "FIRST"});
    const auto latest = CenterMessage({.title = "MERCHANT", .content = "SECOND"});
    const auto over = CenterMessage({.title = "WAR", .content = "THIRD", .isCurrent = [&] { return isWar; }});
    const auto other = CenterMessage({.title = "WAR", .content = "FOURTH", .icon = "icon_chest"});
    EXPECT_TRUE(old.IsDone());
    EXPECT_FALSE(over.IsDone()); // another icon: another matter
    isWar = false;
    Clock::SetTimeScale(1);
    Run(0.5);
    EXPECT_EQ(Find<GameDialogCityNoticeInfo>()->noticeContent->GetText(), "<SECOND>");
    Run(4);
    EXPECT_TRUE(latest.IsDone());
    EXPECT_EQ(Find<GameDialogCityNoticeInfo>()->noticeContent->GetText(), "<FOURTH>");
    EXPECT_TRUE(over.IsDone() && !over.Get()); // the war ended while its message waited
    Run(4);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
}

TEST_F(DialogsTest, APriceThatIsTooHighCantBeConfirmed)
{
    const auto answer = PromptGemCost({.cost = 150, .canOffer = false});
    auto* dialog = Find<GameDialogStoreRefreshConfirmation>();
    Tap(dialog->buttonConfirm);
    EXPECT_TRUE(GameUI::IsDialogOpened("StoreRefreshConfirmation"));
    Tap(dialog->buttonCancel);
    EXPECT_FALSE(answer.Get());

    static proto::GameThing s_wanted;
    OnMoreWanted().Add([](const Price& price, const std::string&) { s_wanted = price.thing; });
    Run(0.5);
    ResourceRecharge({.desc = "GEMS", .thing = proto::GameGemCurrency});
    Tap(Find<GameDialogResourceRecharge>()->btnOK);
    EXPECT_EQ(s_wanted, proto::GameGemCurrency);
    OnMoreWanted().Clear();
}

TEST_F(DialogsTest, GainsShowEachThingOnce)
{
    proto::GameThingInfo gold, item;
    gold.thing = proto::GameGoldCurrency;
    gold.count = 50;
    item.thing = proto::GameItem;
    item.count = 1;
    item.key = "Potion";
    const auto closed = ShowGains({.things = ThingsOf({gold, item, gold})});
    Frame();
    auto* dialog = Find<DialogGameThingGainsNew>();
    ASSERT_EQ(dialog->rewards->Count(), 2u);
    EXPECT_EQ(dialog->rewards->Cell(0)->Shown().count, 100);
    EXPECT_FALSE(closed.IsDone());
}

TEST_F(DialogsTest, ToastsStackAndGo)
{
    for (const char* text : {"A", "B", "C"}) Toast(text);
    auto* panel = GameUI::Front<GamePanelMessage>();
    std::vector<float> heights;
    for (const Object* item : panel->GetObject().Children()) heights.push_back(item->LocalPosition().y);
    EXPECT_EQ(heights, (std::vector<float>{2 * panel->kSpacing, panel->kSpacing, 0}));
    EXPECT_LT(panel->GetObject().LocalPosition().y + heights[0], 540) << "the oldest is still on the screen";
    Run(3.1);
    EXPECT_EQ(panel->Count(), 0u);
    for (int i = 0; i < 2; ++i) Toast("D");
    EXPECT_EQ(panel->Count(), 1u) << "the same words don't pile up";
    EXPECT_EQ(panel->GetObject().Children().size(), 3u); // used again
    Run(1.1);
    UITouch::OnTouched()({}); // the player goes on
    Run(0.7);
    EXPECT_EQ(panel->Count(), 0u);
    Toast(Text::Plain("An ability can't be above its hero's level."));
    Run(1.1);
    UITouch::OnTouched()({});
    Run(0.7);
    EXPECT_EQ(panel->Count(), 1u) << "it hasn't been read yet";
    Clock::SetTimeScale(0);
    for (int i = 0; i < 90; ++i) Frame();
    EXPECT_EQ(panel->Count(), 0u) << "it also goes while the game is paused";
}

TEST_F(DialogsTest, TheScreenBlockAlwaysTellsItsEnd)
{
    auto* block = GameUI::Front<ScreenBlock>();
    const auto first = block->Block(0.2f);
    Run(0.1);
    EXPECT_FALSE(first.IsDone());
    Run(0.2);
    EXPECT_TRUE(first.Get());
    const auto again = block->Block(0.2f);
    Run(0.05);
    EXPECT_TRUE(again.Get());
    const auto freed = block->UnBlock(1, 0.5f);
    Run(1.2);
    EXPECT_FALSE(freed.IsDone());
    const auto pulse = block->Pulse(0.2f, 0.3f);
    EXPECT_TRUE(freed.IsDone() && !freed.Get()); // another one was requested
    Run(0.6);
    EXPECT_TRUE(pulse.Get());
    EXPECT_FALSE(block->IsBlocking());
}

TEST_F(DialogsTest, AButtonTakesNoTapUntilThePlayerHasSeenWhatTheAnswerChanged)
{
    static int s_taps;
    s_taps = 0;
    auto& button = Object::Make("buy", &root->GetObject()).Add<UIButton>();
    button.AddClick({[] { ++s_taps; }});
    const auto tap = [&] {
        UITouch::Down(0, root->ToScreen({0, 0}));
        UITouch::Up(0);
        return std::exchange(s_taps, 0);
    };
    Run(1);
    for (const bool isHasty : {false, true}) {
        EXPECT_EQ(tap(), 1);
        Resolver<Answer> server;
        Covered(server.GetOutcome());
        Run(1.2);
        if (isHasty) EXPECT_EQ(tap(), 0);
        server.Resolve({});
        Run(0.1);
        EXPECT_EQ(tap(), 0);
        Run(0.6);
    }
    EXPECT_EQ(tap(), 1);
}

class SomeTask : public Component, public ITask
{
    PLAIN_COMPONENT(SomeTask)
    bool TaskHasProgress() const override { return true; }
    float TaskProgress() const override { return progress; }
    std::string TaskDescription() const override { return "working"; }
    float progress = 0;
};

TEST_F(DialogsTest, ANewBackgroundTaskIsNotHiddenByTheOldOne)
{
    auto* panel = GameUI::Front<GamePanelBackgroundTask>();
    auto& task = Object::Make("task").Add<SomeTask>();
    task.progress = 1;
    panel->SetTask(task);
    Run(0.9);
    task.progress = 0.999f;
    panel->SetTask(task);
    Run(2);
    EXPECT_TRUE(panel->Label()->GetObject().IsActive());
    EXPECT_EQ(panel->Label()->GetText(), "99");
    task.progress = 1;
    Run(1.1);
    EXPECT_FALSE(panel->Label()->GetObject().IsActive());
}

} // namespace
} // namespace kelmor
