#include "collection/units/Reveals.h"
#include "config/Session.h"
#include "core/ButtonMgr.h"
#include "core/GameCore.h"
#include "engine/Camera.h"
#include "engine/Input.h"
#include "engine/Screen.h"
#include "engine/ui/UIInput.h"
#include "support/ScreensTest.h"
#include "ui/ButtonHabits.h"
#include "ui/ContextMenuBase.h"
#include "ui/HUDText.h"
#include "ui/Selectors.h"
#include "ui/SlideShow.h"
#include "ui/Tabs.h"
#include "ui/TextInput.h"
#include "ui/UIFxRootBase.h"
#include "ui/UILoadingPicSlider.h"
#include "ui/UIScreenBlur.h"

#include <map>

namespace kelmor
{
namespace
{

class SharedWidgetsTest : public ScreensTest
{
protected:
    template <class T>
    T& Make(const char* name = "thing")
    {
        return Object::Make(name, &root->GetObject()).Add<T>();
    }
};

class TabScreen : public Component
{
    COMPONENT(TabScreen)
    Ref<UIToggle> tabHeroes, tabTroops;
    Ref<UILabel> heroes, troops;
    void ShowTab(const std::string& filter) { told.push_back(filter); }
    std::vector<std::string> told;
};
void TabScreen::Describe(Type<Self>& type)
{
    type.Parts<&Self::heroes, &Self::troops>();
    type.Part<&Self::tabHeroes>(IsTab("hero", &Self::heroes));
    type.Part<&Self::tabTroops>(IsTab("troop", &Self::troops));
    type.On(OnTabFilterChanged_, &Self::ShowTab);
}

TEST_F(SharedWidgetsTest, TabsShowOneContentAndTellTheScreen)
{
    using Told = std::vector<std::string>;
    Object* made = MakeUI("", TypeOf<TabScreen>(), root->GetObject(), UIForm::Screen);
    auto& screen = *made->Get<TabScreen>();
    made->SetActive(true);
    Frame();
    EXPECT_EQ(screen.told, Told({"hero"}));
    EXPECT_TRUE(screen.heroes->IsActive());
    EXPECT_FALSE(screen.troops->IsActive());
    for (int i = 0; i < 2; ++i) screen.tabTroops->GetObject().Tell(OnClick_);
    EXPECT_EQ(screen.told, Told({"hero", "troop"})) << "the chosen one stays";
    EXPECT_TRUE(screen.troops->IsActive());
    EXPECT_FALSE(screen.tabHeroes->IsOn());
    auto& tabs = *made->Get<TabManager>();
    EXPECT_FALSE(tabs.SwitchToTab("tower"));
    EXPECT_TRUE(tabs.SwitchToTab("hero", false));
    EXPECT_EQ(screen.told.size(), 2u);
    EXPECT_EQ(tabs.Current(), "hero");
}

TEST_F(SharedWidgetsTest, TellsATabThatWasChosenBeforeTheScreenIsShown)
{
    Object* made = MakeUI("", TypeOf<TabScreen>(), root->GetObject(), UIForm::Screen);
    made->Get<TabManager>()->SwitchToTab("troop");
    made->SetActive(true);
    Frame();
    EXPECT_EQ(made->Get<TabScreen>()->told, std::vector<std::string>({"troop"}));
}

TEST_F(SharedWidgetsTest, TheTutorialMayHoldBackTheFirstLookAtTheGuardians)
{
    auto& tabs = Make<TabManager>("tabs");
    auto &heroes = Make<UIToggle>("heroes"), &guardians = Make<UIToggle>("guardians");
    tabs.Add(heroes, "hero");
    tabs.Add(guardians, "guardian");
    tabs.guardiansNotic = Object::Make("new", &tabs.GetObject());
    Frame();
    const auto gate = std::exchange(UIButton::s_gate.mayPress, [](const std::string&) { return false; });
    guardians.GetObject().Tell(OnClick_);
    EXPECT_EQ(tabs.Current(), "hero");
    EXPECT_FALSE(guardians.IsOn());
    EXPECT_FALSE(tabs.guardiansNotic->IsActive());
    guardians.GetObject().Tell(OnClick_);
    EXPECT_EQ(tabs.Current(), "guardian") << "asked once";
    UIButton::s_gate.mayPress = gate;
}

class MenuItem : public Component
{
    COMPONENT(MenuItem)
    Ref<UILabel> Label;
};
void MenuItem::Describe(Type<Self>& type) { type.Parts<&Self::Label>(); }

TEST_F(SharedWidgetsTest, AMenuOfButtonsStandsRoundItsPlace)
{
    auto& menu = Make<ContextMenuBase>("menu");
    menu.GetObject().Add<UIGrid>().cell = {100, 100};
    menu.yOffset = 30;
    menu.itemTemplate = FindTemplate("MenuItem");
    ASSERT_TRUE(menu.itemTemplate);
    Object* first = menu.AddItem("CONFIRM");
    EXPECT_EQ(first->Name(), "0_CONFIRM");
    EXPECT_EQ(first->Child("Label")->Get<UILabel>()->GetText(), "OK");
    EXPECT_EQ(menu.AddItem("CANCEL")->Name(), "1_CANCEL");
    menu.AddItem("INFO");
    menu.Reposition();
    EXPECT_EQ(menu.GetObject().LocalPosition(), Vec3(-100, 30, 0));
    menu.Clear();
    menu.Reposition();
    EXPECT_EQ(menu.GetObject().LocalPosition(), Vec3(0));
}

TEST_F(SharedWidgetsTest, ALabelGrowsUpToAWidth)
{
    auto& label = Make<UILabel>();
    label.SetOverflow(Overflow::Grow);
    auto& tool = label.GetObject().Add<UILabelLengthTool>();
    tool.maxWidth = 200;
    label.SetText("short");
    Frame();
    EXPECT_EQ(label.GetOverflow(), Overflow::Grow);
    label.SetText("a text that is a good deal longer than it may be");
    Frame();
    EXPECT_EQ(label.GetOverflow(), Overflow::Shrink);
    EXPECT_EQ(label.Width(), 200);
}

TEST_F(SharedWidgetsTest, DotsMoveOnAndBeginAnewAfterAPause)
{
    UIDotDotDot dots(0.5f, 5);
    for (const char* wanted : {"      ", ".     ", "..    ", "...   "}) {
        EXPECT_EQ(dots.GetDots(), wanted);
        Frame(0.51);
    }
    Frame(3.5);
    EXPECT_EQ(dots.GetDots(), "      ");
}

TEST_F(SharedWidgetsTest, ARankGlowsWhereItCanBeSeen)
{
    auto& view = Make<UIScrollView>("view");
    view.SetRoom({300, 300});
    Object& cell = Object::MakeInactive("cell", &view.GetObject());
    auto& glow = cell.Add<UIFrameFx>();
    glow.displayInScroll = true;
    for (const char* rank : {"none", "green", "blue"}) glow.colorRankFxTran.emplace_back(Object::Make(rank, &cell));
    cell.SetActive(true);
    const auto glows = [&] { return glow.colorRankFxTran[2]->IsActive(); };
    glow.SetColorRank(2);
    Run(0.1);
    EXPECT_TRUE(glows());
    EXPECT_FALSE(glow.colorRankFxTran[1]->IsActive());
    cell.SetLocalPosition({0, -400, 0});
    Run(1.1);
    EXPECT_FALSE(glows());
    cell.SetLocalPosition({0, 0, 0});
    Run(1.1);
    EXPECT_TRUE(glows());

    GameUI::OpenDialog("Rule");
    Run(1.1);
    EXPECT_FALSE(glows()) << "it would shine through the dialog";
    GameUI::CloseDialog("Rule");
    EXPECT_TRUE(glows());
}

TEST_F(SharedWidgetsTest, FloatingTextsComeGoAndAreUsedAgain)
{
    auto& text = Make<HUDText>();
    text.Add(-12.5f, theme::kBad, 1);
    text.Add(0.4f, kWhite, 1);
    text.Add("MISS", kWhite, 1);
    const auto labels = text.GetObject().GetAllBelow<UILabel>();
    ASSERT_EQ(labels.size(), 3u);
    EXPECT_EQ(labels[0]->GetText(), "-12");
    EXPECT_EQ(labels[1]->GetText(), "+0");
    EXPECT_EQ(labels[2]->GetText(), "MISS");
    Run(0.5);
    EXPECT_EQ(labels[0]->GetObject().LocalScale().x, 1);
    EXPECT_EQ(labels[0]->GetObject().LocalPosition().y, 0) << "it stays first";
    Run(2);
    EXPECT_GT(labels[0]->GetObject().LocalPosition().y, 10);
    Run(1.6);
    EXPECT_FALSE(text.isVisible());
    text.Add(7, kWhite, 0);
    EXPECT_EQ(text.GetObject().Children().size(), 3u);
    text.SetEnabled(false);
    text.Add(8, kWhite, 0);
    EXPECT_EQ(text.GetObject().GetAllBelow<UILabel>().size(), 0u) << "nothing floats on";
    text.SetEnabled(true);
    Frame();
    EXPECT_EQ(text.GetObject().GetAllBelow<UILabel>().size(), 1u) << "what had begun goes on";
}

TEST_F(SharedWidgetsTest, ButtonsRestAfterATapAndRepeatWhileHeld)
{
    int presses = 0;
    auto& button = Make<UIButton>();
    button.AddClick(Callback<>([&] { ++presses; }));
    auto& rest = button.GetObject().Add<UIButtonCooldown>();
    for (int i = 0; i < 2; ++i) button.GetObject().Tell(OnClick_);
    EXPECT_EQ(presses, 1);
    Run(0.6);
    button.GetObject().Tell(OnClick_);
    EXPECT_EQ(presses, 2);
    rest.DestroyNow();
    EXPECT_TRUE(button.IsClickable()) << "at once when the habit goes";

    presses = 0;
    button.GetObject().Add<UIButtonPresser>();
    Input::Press(0, root->ToScreen({0, 0}));
    Run(0.45);
    EXPECT_EQ(presses, 0);
    Run(0.55);
    EXPECT_NEAR(presses, 10, 2);
    const int held = presses;
    Input::Release(0);
    Run(0.5);
    EXPECT_EQ(presses, held) << "letting go is no further press";

    ButtonMgr::GuardButtons();
    button.SetName("UseItem");
    ButtonMgr::SetButtonEnable("UseItem", false); // by a lesson
    Input::Press(0, root->ToScreen({0, 0}));
    Run(1);
    Input::Release(0);
    Frame();
    EXPECT_EQ(presses, held);
}

class Days : public Component, public ISelectorWheelCtx
{
    PLAIN_COMPONENT(Days)
    Object* CreateWheelItem() override { return ++made, &Object::Make("day"); }
    void OnWheelUpdate(Object& item, int index) override
    {
        shown[&item] = index;
        lowest = std::min(lowest, index);
    }
    void OnWheelSelect(Object& item) override { chosen = shown.at(&item); }
    std::map<const Object*, int> shown;
    int made = 0, lowest = 0, chosen = -1;
};

TEST_F(SharedWidgetsTest, AWheelTurnsWithoutEnd)
{
    for (const auto& [index, wrapped] : {std::pair{-1, 4}, {-5, 0}, {7, 2}, {0, 0}})
        EXPECT_EQ(UISelectorWheel::IndexWrap(index, 5), wrapped);
    EXPECT_EQ(UISelectorWheel::IndexWrap(3, 0), 0);

    auto& view = Make<UIScrollView>("view");
    view.movement = UIScrollView::Movement::Horizontal;
    view.keepWithin = false;
    view.SetRoom({300, 100});
    auto& wheel = Object::Make("wheel", &view.GetObject()).Add<UISelectorWheel>();
    for (int i = 0; i < 5; ++i) Object::Make("slot", &wheel.GetObject()).Add<UISelectorClick>().SetSize({100, 100});
    auto& days = Make<Days>("days");
    auto& control = Make<UISelectorWheelCtrl>("control");
    control.AttachWheel(wheel);
    control.LoadCtx(Ref<ISelectorWheelCtx>(days), false);
    Run(1); // it glides into the middle
    EXPECT_EQ(days.made, 5);
    EXPECT_EQ(days.chosen, 0) << "the first one, at the start";
    for (int i = 0; i < 30; ++i) {
        view.ScrollBy({50, 0});
        Frame();
    }
    EXPECT_EQ(days.made, 5);
    EXPECT_LT(days.lowest, -5) << "it goes on where the slots end";
    Object& slot = *wheel.GetObject().Children().front();
    slot.Tell(OnClick_);
    EXPECT_EQ(days.chosen, days.shown[slot.Children().front()]);
    control.UnloadCtx();
    EXPECT_TRUE(slot.Children().empty());
}

TEST_F(SharedWidgetsTest, AnUprightWheelIsReadDownwards)
{
    auto& view = Make<UIScrollView>("view");
    view.movement = UIScrollView::Movement::Vertical;
    view.SetRoom({100, 300});
    auto& wheel = Object::Make("wheel", &view.GetObject()).Add<UISelectorWheel>();
    for (int i = 0; i < 5; ++i) Object::Make(std::to_string(i), &wheel.GetObject()).Add<UISelectorClick>().SetSize({100, 100});
    std::map<std::string, int> shown;
    wheel.onItem.Add([&](Object& slot, int index) { shown[slot.Name()] = index; });
    wheel.RefreshContents(false);
    Frame();
    EXPECT_EQ(shown["1"], 1);
    EXPECT_EQ(shown["2"], 2);
}

TEST_F(SharedWidgetsTest, AGridHasAsManyColumnsAsFit)
{
    auto& view = Make<UIScrollView>("view");
    view.SetRoom({1000, 500});
    auto& grid = Object::Make("grid", &view.GetObject()).Add<UISelectorGrid>();
    grid.cell = {300, 100};
    grid.adjustMaxLine = true;
    Object* chosen = nullptr;
    grid.onItemSelected.Add([&](Object& item) { chosen = &item; });
    for (const char* name : {"a", "b", "c", "d"}) grid.AddItem(Object::Make(name), name);
    Frame();
    EXPECT_EQ(grid.perLine, 3);
    EXPECT_EQ(grid.GetObject().LocalPosition().x, -300);
    Object& last = *grid.GetObject().Children().back();
    EXPECT_EQ(last.LocalPosition(), Vec3(0, -100, 0));
    EXPECT_EQ(last.Get<UISelectorClick>()->Name(), "SelectorClick_d");
    grid.SetFocus(*last.Children().front());
    ASSERT_NE(chosen, nullptr);
    EXPECT_EQ(chosen->Name(), "d");
}

TEST_F(SharedWidgetsTest, KeepsPictographsOutOfTypedTexts)
{
    auto& input = Make<UIInput>();
    input.validator = &CharacterValidator::OnInputValidateCommon;
    input.Select();
    Input::Type("a😀b™c☀dㄅeℙ㊙f㊚❤️g\U000E0067");
    Frame();
    EXPECT_EQ(input.Value(), "abcdeℙf㊚g");
}

TEST_F(SharedWidgetsTest, PicturesSlideEvenIfThereAreNone)
{
    auto& empty = Make<UILoadingPicSlider>("empty");
    Object& object = Object::MakeInactive("three", &root->GetObject());
    auto& slider = object.Add<UILoadingPicSlider>();
    slider.slideTextures = {"loading_dawn", "", "loading_night", "loading_dusk"};
    object.SetActive(true);
    ASSERT_EQ(object.Children().size(), 3u);
    Run(slider.interval + slider.moveTime + 0.1);
    EXPECT_EQ(object.Children()[0]->LocalPosition(), slider.exitLocalPosition);
    EXPECT_EQ(object.Children()[1]->LocalPosition(), slider.startLocalPosition);
    EXPECT_TRUE(empty.GetObject().Children().empty());
    EXPECT_EQ(Count(LogKind::Exception), 0);
}

TEST_F(SharedWidgetsTest, TheWorldRestsAsLongAsSomethingBlursIt)
{
    Object& world = Object::Make("Main Camera");
    world.SetTag("MainCamera");
    auto& camera = world.Add<Camera>();
    Object& first = Object::Make("first");
    Object& second = Object::Make("second");
    UIScreenBlur::Set(first, true);
    UIScreenBlur::Set(second, true);
    EXPECT_TRUE(UIScreenBlur::IsVisible());
    EXPECT_FALSE(camera.IsEnabled());
    first.DestroyNow();
    EXPECT_FALSE(camera.IsEnabled());
    UIScreenBlur::SetAllowed(false);
    EXPECT_TRUE(camera.IsEnabled());
    UIScreenBlur::SetAllowed(true);
    EXPECT_FALSE(camera.IsEnabled());

    SessionBase::DropAll(); // a restart: previous marks don't count any more, even if they end later
    camera.SetEnabled(true);
    second.DestroyNow();
    Object& third = Object::Make("third");
    UIScreenBlur::Set(third, true);
    EXPECT_FALSE(camera.IsEnabled());
    UIScreenBlur::Set(third, false);
    EXPECT_TRUE(camera.IsEnabled());
}

TEST_F(SharedWidgetsTest, ABrokenStoryHoldsUpNobody)
{
    Ref<Object> show = Make<UILoadingSlideMgr>("show").GetObject();
    show->Get<UILoadingSlideMgr>()->groups = {nullptr};
    Run(1);
    EXPECT_EQ(Count(LogKind::Exception), 1);
    ASSERT_TRUE(show) << "the game isn't ready yet";
    GameCore::Instance().SetReady();
    Run(0.1);
    EXPECT_FALSE(show);
    EXPECT_TRUE(UILoadingSlideMgr::NeedSlideShow()) << "it is tried again";
}

TEST_F(SharedWidgetsTest, TheGrandRevealIsForWhatIsRareAndNew)
{
    const auto opened = [this](auto open) {
        open();
        const std::string& line = log.back().text; // OpenDialog "NAME" NotFound
        return line.substr(line.find('"') + 1, line.rfind('"') - line.find('"') - 1);
    };
    for (const auto& [info, hero, tower] :
         {std::tuple{UIHeroSummonedInfo{.star = 2}, "HeroSummoned", "TowerSummoned"},
          {UIHeroSummonedInfo{.star = 5}, "HeroSummonedEx", "TowerSummonedEx"},
          {UIHeroSummonedInfo{.star = 5, .chestRelic = true}, "HeroSummoned", "TowerSummoned"}}) {
        EXPECT_EQ(opened([&] { Reveal(info); }), hero);
        UIHeroSummonedInfo built = info;
        built.unitType = proto::TOWER;
        EXPECT_EQ(opened([&] { Reveal(built); }), tower);
        built.towerUpgraded = true;
        EXPECT_EQ(opened([&] { Reveal(built); }), "TowerSummoned");
    }
}

} // namespace
} // namespace kelmor
