#include "engine/Device.h"
#include "engine/Localisation.h"
#include "engine/ui/UIBackButton.h"
#include "engine/ui/UILayouts.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

std::vector<std::string> s_heard;

class Ear : public Component
{
    COMPONENT(Ear)
    void Press(const bool& down) { s_heard.push_back(GetObject().Name() + (down ? " down" : " up")); }
    void Click() { s_heard.push_back(GetObject().Name() + " click"); }
    void DragStart() { s_heard.push_back(GetObject().Name() + " start"); }
    void Drag(const Vec2& by) { s_heard.push_back(GetObject().Name() + " drag " + std::to_string(static_cast<int>(by.x))); }
    void Over(const Ref<Object>&) { s_heard.push_back(GetObject().Name() + " over"); }
    void Out(const Ref<Object>&) { s_heard.push_back(GetObject().Name() + " out"); }
    void Drop(const Ref<Object>& what) { s_heard.push_back(GetObject().Name() + " gets " + what->Name()); }
    void DragEnd() { s_heard.push_back(GetObject().Name() + " end"); }
    void CountClick() { ++clicks; }
    void Disable()
    {
        ++clicks;
        GetObject().Get<UIButton>()->SetClickable(false);
    }
    void SetBack() { GetObject().Get<UIToggle>()->SetSilently(false); }
    int clicks = 0;
};
void Ear::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnClick_, &Self::Click);
    type.On(OnDragStart_, &Self::DragStart);
    type.On(OnDrag_, &Self::Drag);
    type.On(OnDragOver_, &Self::Over);
    type.On(OnDragOut_, &Self::Out);
    type.On(OnDrop_, &Self::Drop);
    type.On(OnDragEnd_, &Self::DragEnd);
}

class ToolkitTest : public EngineTest
{
protected:
    ToolkitTest()
    {
        s_heard.clear();
        Device::Facts().screenWidth = 1920;
        Device::Facts().screenHeight = 1080;
        root = &Object::Make("root");
        root->SetLayer(LayerNumber("UI"));
        root->Add<UIRoot>();
    }
    ~ToolkitTest() override { Device::Reset(); }
    UIWidget& Widget(const char* name, Vec2 place, int depth = 0, Object* parent = nullptr)
    {
        Object& object = Object::Make(name, parent ? parent : root);
        object.SetLocalPosition(Vec3(place, 0));
        auto& widget = object.Add<UIWidget>();
        widget.SetTouchable(true);
        widget.SetDepth(depth);
        return widget;
    }
    static Vec2 Pixel(float x, float y) { return {960 + x, 540 + y}; }
    using Lines = std::vector<std::string>;
    static Lines Heard() { return std::exchange(s_heard, {}); }
    Object* root;
};

TEST_F(ToolkitTest, TheTopmostWidgetTakesTheTouch)
{
    Widget("low", {0, 0}, 5).GetObject().Add<Ear>();
    Widget("high", {40, 0}, 6).GetObject().Add<Ear>();
    EXPECT_TRUE(UITouch::Down(0, Pixel(20, 0)));
    UITouch::Up(0);
    EXPECT_EQ(Heard(), (Lines{"high down", "high up", "high click"}));
    EXPECT_FALSE(UITouch::Down(0, Pixel(300, 0))); // belongs to the world

    // A drag cancels the click and ignores widgets below the finger.
    UITouch::Down(0, Pixel(80, 0));
    UITouch::Move(0, Pixel(75, 0));
    EXPECT_EQ(Heard(), Lines{"high down"});
    UITouch::Move(0, Pixel(-30, 0));
    UITouch::Up(0);
    EXPECT_EQ(Heard(), (Lines{"high start", "high over", "high drag -110", "high out", "low over", "low gets high", "low out",
                              "high end", "high up"}));
}

TEST_F(ToolkitTest, AHiddenWidgetLetsGo)
{
    UIWidget& held = Widget("held", {0, 0});
    held.GetObject().Add<Ear>();
    UITouch::Down(0, Pixel(0, 0));
    held.GetObject().SetActive(false);
    Frame();
    EXPECT_EQ(Heard(), (Lines{"held down", "held up"}));
    UITouch::Up(0);
    EXPECT_TRUE(Heard().empty());

    held.GetObject().SetActive(true);
    UITouch::Down(0, Pixel(0, 0));
    UITouch::Move(0, Pixel(20, 0));
    Heard();
    held.GetObject().SetActive(false);
    Frame();
    EXPECT_EQ(Heard(), (Lines{"held end", "held up"}));
}

TEST_F(ToolkitTest, WhatComesOverAWidgetTakesItsClick)
{
    Widget("held", {0, 0}).GetObject().Add<Ear>();
    UITouch::Down(0, Pixel(0, 0));
    Widget("over", {0, 0}, 9);
    UITouch::Up(0);
    EXPECT_EQ(Heard(), (Lines{"held down", "held up"}));
}

TEST_F(ToolkitTest, ATouchBesideAButtonIsMeantForIt)
{
    enum class Ground
    {
        Idle,
        List,
        Small, // reacts to taps
        Large  // the same
    };
    for (const Ground ground : {Ground::Idle, Ground::List, Ground::Small, Ground::Large}) {
        SCOPED_TRACE(static_cast<int>(ground));
        Object& page = ground == Ground::List ? Object::Make("ground", root) : Widget("ground", {0, 0}, -9).GetObject();
        UIScrollView* list = ground == Ground::List ? &page.Add<UIScrollView>() : nullptr;
        if (list) list->Frame().SetClip(Box::Around(Vec2(0), {600, 300}));
        if (list) Widget("rows", {0, -700}, -9, &page).SetSize({600, 1700});
        if (!list) page.Get<UIWidget>()->SetSize(ground == Ground::Large ? Vec2(1900, 1000) : Vec2(600, 300));
        if (ground > Ground::List) page.Add<Ear>();
        for (const float x : {-100.0f, 100.0f}) {
            Object& button = Object::Make(x < 0 ? "back" : "next", &page);
            button.SetLocalPosition({x, 0, 0});
            button.Add<UIButton>().SetSize({100, 80});
            button.Add<Ear>();
            if (x < 0) button.Add<UIBackButton>();
        }
        Run(1);
        const auto tap = [](float x) {
            UITouch::Down(0, Pixel(x, 0));
            UITouch::Up(0);
            return Heard();
        };
        const auto clicked = [](const std::string& name) { return Lines{name + " down", name + " up", name + " click"}; };
        const bool hasUse = ground > Ground::List;
        EXPECT_EQ(tap(-20), ground == Ground::Small ? clicked("ground") : clicked("back"));
        EXPECT_EQ(tap(20), hasUse ? clicked("ground") : clicked("next"));
        EXPECT_EQ(tap(-200), hasUse ? clicked("ground") : Lines()); // too far away

        UITouch::Down(0, Pixel(20, 0));
        UITouch::Move(0, Pixel(20, 100));
        UITouch::Up(0);
        const Lines heard = Heard();
        EXPECT_EQ(std::ranges::count(heard, "next click"), 0);
        EXPECT_EQ(std::ranges::count(heard, "ground start"), hasUse);
        if (list) EXPECT_GT(page.LocalPosition().y, 90) << "a drag still scrolls";
        for (Object* made : std::vector(root->Children().begin(), root->Children().end())) made->DestroyNow();
    }
}

// Thumbs land low. So a touch between a card and the button below it is meant for the card, even if the button is nearer.
TEST_F(ToolkitTest, ATouchBelowAThingIsMeantForIt)
{
    Widget("ground", {0, 0}, -9).SetSize({900, 500});
    Widget("card", {0, 100}).GetObject().Add<Ear>();
    Object& button = Object::Make("button", root);
    button.SetLocalPosition({0, -50, 0});
    button.Add<UIButton>().SetSize({100, 100});
    button.Add<Ear>();
    Run(1);
    const auto tapped = [](float y) {
        UITouch::Down(0, Pixel(0, y));
        UITouch::Up(0);
        const Lines heard = Heard();
        return heard.empty() ? std::string() : heard.back();
    };
    EXPECT_EQ(tapped(20), "card click");
    EXPECT_EQ(tapped(-10), "button click");
    EXPECT_EQ(tapped(-150), "button click");
    EXPECT_EQ(tapped(-170), "") << "too far away";
    button.Get<UIButton>()->SetClickable(false);
    EXPECT_EQ(tapped(-115), "button click") << "a grey button";
}

TEST_F(ToolkitTest, ARollingThumbStillTaps)
{
    enum class Around
    {
        Nothing,
        ShortList,
        LongList,
        Page // turns with the finger
    };
    struct Case
    {
        Around around;
        float rolls; // pixels
        bool taps;
    };
    for (const Case& one : {Case{Around::Nothing, 35, true}, Case{Around::Nothing, 50, false},
                            Case{Around::ShortList, 35, true}, Case{Around::LongList, 15, true},
                            Case{Around::LongList, 35, false}, Case{Around::Page, 35, true}, Case{Around::Page, 50, false}}) {
        Object& above = Object::Make("above", root);
        if (one.around == Around::Page) above.Add<Ear>();
        if (one.around == Around::ShortList || one.around == Around::LongList) {
            above.Add<UIScrollView>().Frame().SetClip(Box::Around(Vec2(0), {400, 300}));
            Widget("rows", {0, 0}, -9, &above).SetSize({400, one.around == Around::LongList ? 900.0f : 200.0f});
        }
        static int taps;
        taps = 0;
        auto& button = Object::Make("button", &above).Add<UIButton>();
        button.SetSize({100, 100});
        button.AddClick({[] { ++taps; }});
        Run(1);
        UITouch::Down(0, Pixel(0, 49)); // the thumb leaves the widget
        UITouch::Move(0, Pixel(0, 49 + one.rolls));
        Frame();
        UITouch::Up(0);
        EXPECT_EQ(taps, one.taps) << static_cast<int>(one.around) << " " << one.rolls;
        above.DestroyNow();
    }
}

TEST_F(ToolkitTest, WhatHasJustAppearedTakesNoSecondTap)
{
    const auto tap = [](Vec2 pixel) {
        UITouch::Down(0, pixel);
        return UITouch::Up(0);
    };
    struct Case
    {
        bool isBack;
        double pause; // from the moment at which the next button appears
        Vec2 place;
        bool counts;
    };
    for (const Case& next : {Case{false, 0.4, {0, 0}, false}, Case{false, 0.4, {40, 0}, false}, Case{false, 0.4, {90, 0}, true},
                             Case{false, 0.6, {0, 0}, true}, Case{true, 0.2, {0, 0}, false}, Case{true, 0.3, {0, 0}, true}}) {
        UIWidget &first = Widget("first", {0, 0}), &second = Widget("second", {0, 0}, 9);
        for (UIWidget* button : {&first, &second}) {
            button->SetSize({200, 100});
            if (next.isBack) button->GetObject().Add<UIBackButton>();
        }
        second.GetObject().SetActive(false);
        Run(1);
        for (int i = 0; i < 3; ++i) EXPECT_TRUE(tap(Pixel(0, 0))) << "the same button";
        Run(1); // the server answers
        second.GetObject().SetActive(true);
        Run(next.pause);
        EXPECT_EQ(tap(Pixel(next.place.x, 0)), next.counts) << next.isBack << " " << next.pause << " " << next.place.x;
        Run(1);
        EXPECT_TRUE(tap(Pixel(0, 0)));
        second.GetObject().DestroyNow();
        first.GetObject().DestroyNow();
        EXPECT_FALSE(tap(Pixel(0, 0))) << "the world behind a closed dialog";
        Run(1);
        EXPECT_TRUE(tap(Pixel(0, 0)));
    }
}

TEST_F(ToolkitTest, AClickRunsTheWholeList)
{
    Object& object = Object::Make("button", root);
    auto& button = object.Add<UIButton>();
    auto& ear = object.Add<Ear>();
    button.OnPressed(ear, &Ear::Disable);
    button.OnPressed(ear, &Ear::CountClick);
    button.OnPressed(ear, &Ear::CountClick);
    object.Tell(OnClick_);
    EXPECT_EQ(ear.clicks, 2);
    object.Tell(OnClick_); // disabled meanwhile
    EXPECT_EQ(ear.clicks, 2);

    button.SetClickable(true);
    button.PaintDisabled(true); // looks disabled, clicks all the same
    UIButton::Clicks taken = button.TakeClicks();
    object.Tell(OnClick_);
    EXPECT_EQ(ear.clicks, 2);
    button.SetClicks(std::move(taken));
    object.Tell(OnClick_);
    EXPECT_EQ(ear.clicks, 4);
}

TEST_F(ToolkitTest, ANamedButtonAsksFirst)
{
    Object& object = Object::Make("toggle", root);
    auto& toggle = object.Add<UIToggle>();
    toggle.SetName("Forbidden");
    UIButton::s_gate.mayPress = [](const std::string& name) { return name != "Forbidden"; };
    object.Tell(OnClick_);
    EXPECT_FALSE(toggle.IsOn());
    UIButton::s_gate = {};
    object.Tell(OnClick_);
    EXPECT_TRUE(toggle.IsOn());

    auto& ear = object.Add<Ear>();
    toggle.SetSilently(false);
    ear.On(toggle.onChanged, &Ear::SetBack);
    toggle.Set(true);
    EXPECT_FALSE(toggle.IsOn());
}

TEST_F(ToolkitTest, AnotherLanguageTurnsOnlyWhatWasSaidAsAKey)
{
    Localisation::Clear();
    Localisation::Add("English", "GO = Go");
    Localisation::Add("German", "GO = Los");
    Localisation::SetLanguage("English");
    auto& button = Object::Make("go", root).Add<UIButton>();
    auto& label = Object::Make("label", root).Add<UILabel>();
    const auto language = [&](const char* name) {
        Localisation::SetLanguage(name);
        return button.GetText() + ", " + label.GetText();
    };
    button.SetText(Text("GO"));
    label.SetText(Text("GO"));
    EXPECT_EQ(language("German"), "Los, Los");
    button.SetText("3");
    label.SetText("3");
    EXPECT_EQ(language("English"), "3, 3");
    Localisation::Clear();
}

TEST_F(ToolkitTest, GridAndTablePlaceWhatIsShown)
{
    Object& list = Object::Make("list", root);
    auto& grid = list.Add<UIGrid>();
    grid.perLine = 2;
    grid.cell = {50, 30};
    std::vector<UIWidget*> cells;
    for (const char* name : {"a", "b", "c", "d"}) cells.push_back(&Widget(name, {7, 7}, 0, &list));
    cells[1]->GetObject().SetActive(false);
    Frame();
    EXPECT_EQ(cells[2]->GetObject().LocalPosition(), Vec3(50, 0, 0));
    EXPECT_EQ(cells[3]->GetObject().LocalPosition(), Vec3(0, -30, 0));

    Object& rows = Object::Make("rows", root);
    auto& table = rows.Add<UITable>();
    table.columns = 2;
    table.padding = {5, 0};
    std::vector<UIWidget*> entries;
    for (const Vec2 size : {Vec2(100, 20), Vec2(40, 60), Vec2(10, 10)}) {
        entries.push_back(&Widget("entry", {0, 0}, 0, &rows));
        entries.back()->SetSize(size);
    }
    table.Layout();
    EXPECT_EQ(entries[1]->GetObject().LocalPosition(), Vec3(135, -30, 0)); // centre of 40 x 60 beside 110
    EXPECT_EQ(entries[2]->GetObject().LocalPosition(), Vec3(10, -65, 0));
}

TEST_F(ToolkitTest, AnchorsFollowTheScreen)
{
    UIWidget& corner = Widget("corner", {0, 0});
    corner.Anchor(UIWidget::Edge::Right, *root, 1, -10);
    corner.Anchor(UIWidget::Edge::Left, *root, 1, -110);
    corner.UpdateAnchorsEachFrame();
    Frame();
    EXPECT_EQ(corner.GetObject().LocalPosition().x, 960 - 60);
    Device::Facts().screenWidth = 1440;
    Frame();
    EXPECT_EQ(corner.GetObject().LocalPosition().x, 720 - 60);
}

TEST_F(ToolkitTest, AScrollViewMovesUnderItsFrame)
{
    Object& frame = Object::Make("view", root);
    auto& view = frame.Add<UIScrollView>();
    view.Frame().SetClip(Box::Around(Vec2(0), {200, 300}));
    Object& list = Object::Make("list", &frame);
    auto& wrap = list.Add<UIWrapContent>();
    wrap.itemSize = 100;
    wrap.lowest = -999;
    for (int i = 0; i < 6; ++i) Widget("row", {0, 0}, 0, &list);
    std::map<int, int> seen;
    static std::map<int, int>* s_seen;
    s_seen = &seen;
    wrap.onItem.Add([](Object&, int index) { ++(*s_seen)[index]; });
    Frame();
    Frame();
    view.ResetPosition();
    EXPECT_NEAR(WidgetBounds(list, frame).top, view.Frame().FinalClip().top, 0.01f);

    UITouch::Down(0, Pixel(0, 0));
    for (int y = 20; y <= 400; y += 20) {
        UITouch::Move(0, Pixel(0, static_cast<float>(y)));
        Frame();
    }
    const float moved = frame.LocalPosition().y;
    EXPECT_FLOAT_EQ(view.Frame().ClipOffset().y, -moved); // the frame doesn't move
    UITouch::Up(0);
    ASSERT_TRUE(Wait("the view to come to rest", [&] { return !view.IsMoving(); }));
    EXPECT_GT(frame.LocalPosition().y, moved); // momentum
    view.ScrollBy({0, 50000});
    EXPECT_LT(seen.begin()->first, -500);
    EXPECT_LT(seen.size(), 60u); // what was jumped over was never shown
    EXPECT_EQ(list.Children().size(), 6u);
}

TEST_F(ToolkitTest, WhatASwipeOrTheWheelBringsTakesTheNextTap)
{
    const auto tap = [] {
        UITouch::Down(0, Pixel(0, 0));
        return UITouch::Up(0);
    };
    auto& list = Object::Make("list", root).Add<UIScrollView>();
    list.effect = UIScrollView::Effect::Stop;
    list.Frame().SetClip(Box::Around(Vec2(0), {200, 300}));
    for (int row = 0; row < 9; ++row)
        Widget("row", {0, -100 * static_cast<float>(row)}, 0, &list.GetObject()).SetSize({200, 100});
    Run(1);
    for (const bool isSwipe : {true, false}) {
        EXPECT_TRUE(tap());
        const UIWidget* tapped = UITouch::Topmost(Pixel(0, 0));
        if (isSwipe) {
            UITouch::Down(0, Pixel(0, 0));
            UITouch::Move(0, Pixel(0, 100));
            UITouch::Up(0);
        } else
            UITouch::Scroll(Pixel(0, 0), -2);
        Frame();
        EXPECT_NE(UITouch::Topmost(Pixel(0, 0)), tapped);
        EXPECT_TRUE(tap());
    }
}

TEST_F(ToolkitTest, TheSameWindowAgainTakesNoHastyTap)
{
    const auto tap = [] {
        UITouch::Down(0, Pixel(0, 0));
        return UITouch::Up(0);
    };
    Object& button = Widget("yes", {0, 0}).GetObject();
    Run(1);
    EXPECT_TRUE(tap());
    button.SetActive(false);
    Frame();
    button.SetActive(true); // with another question
    Frame();
    EXPECT_FALSE(tap());
    Run(0.6);
    EXPECT_TRUE(tap());
}

TEST_F(ToolkitTest, TheSameButtonAgainTakesTheTapOfAPatientPlayer)
{
    struct Case
    {
        bool isReplaced, isRenewed, counts; // isReplaced: another button was there in between
    };
    for (const Case& one : {Case{false, false, true}, Case{true, false, false}, Case{false, true, false}}) {
        const auto tap = [] {
            UITouch::Down(0, Pixel(0, 0));
            return UITouch::Up(0);
        };
        Widget("page", {0, 0}, -9);
        Object &button = Widget("again", {0, 0}).GetObject(), &other = Widget("other", {0, 0}).GetObject();
        other.Add<Ear>();
        other.SetActive(false);
        Run(1);
        EXPECT_TRUE(tap());
        button.SetActive(false);
        other.SetActive(one.isReplaced);
        Run(1.4);
        other.SetActive(false);
        button.SetActive(true);
        if (one.isRenewed) UITouch::Renew();
        Frame();
        EXPECT_EQ(tap(), one.counts) << one.isReplaced << one.isRenewed;
        Run(0.6);
        EXPECT_TRUE(tap());
        for (Object* made : std::vector(root->Children().begin(), root->Children().end())) made->DestroyNow();
    }
}

TEST_F(ToolkitTest, ATapDuringASlowPictureHitsNothingNew)
{
    const auto tap = [] {
        UITouch::Down(0, Pixel(0, 0));
        return UITouch::Up(0);
    };
    Widget("first", {0, 0});
    UIWidget& second = Widget("second", {0, 0}, 9);
    second.GetObject().SetActive(false);
    Run(1);
    EXPECT_TRUE(tap());
    second.GetObject().SetActive(true);
    Frame();
    Frame(0.8); // the first picture with the second widget took that long
    EXPECT_FALSE(tap());
    Frame();
    EXPECT_FALSE(tap());
    Run(0.5);
    EXPECT_TRUE(tap());
}

TEST_F(ToolkitTest, AListSlidesAsFarAsItWasThrownOnEachDevice)
{
    auto& list = Object::Make("list", root).Add<UIScrollView>();
    list.Frame().SetClip(Box::Around(Vec2(0), {200, 300}));
    Widget("long", {0, -9000}, 0, &list.GetObject()).SetSize({200, 20000});
    struct Case
    {
        double frame, stillFor; // in seconds; stillFor: before the finger is lifted
        int positions;          // that the device sends in a frame
        float way;
    };
    for (const Case& one : {Case{1 / 60.0, 0, 1, 265}, Case{1 / 60.0, 0, 2, 265}, Case{1 / 60.0, 0, 16, 265},
                            Case{1 / 15.0, 0, 1, 265}, Case{1 / 60.0, 0.2, 1, 0}}) {
        list.ResetPosition();
        Frame();
        UITouch::Down(0, Pixel(0, 0));
        float place = 0;
        for (int i = 0; i < 8; ++i) {
            Frame(one.frame);
            for (int position = 0; position < one.positions; ++position) {
                place += 1200 * static_cast<float>(one.frame) / static_cast<float>(one.positions);
                UITouch::Move(0, Pixel(0, place));
            }
        }
        Run(one.stillFor);
        const float lifted = list.GetObject().LocalPosition().y;
        UITouch::Up(0);
        while (list.IsMoving()) Frame(one.frame);
        EXPECT_NEAR(list.GetObject().LocalPosition().y - lifted, one.way, 50) << one.frame << " " << one.positions;
    }
}

TEST_F(ToolkitTest, AShortListLeavesTheSwipeToTheLongOneAroundIt)
{
    const auto make = [](const char* name, Object& parent, Vec2 size) -> UIScrollView& {
        auto& view = Object::Make(name, &parent).Add<UIScrollView>();
        view.Frame().SetClip(Box::Around(Vec2(0), size));
        return view;
    };
    UIScrollView& outer = make("outer", *root, {400, 300});
    Widget("long", {0, -700}, 0, &outer.GetObject()).SetSize({400, 1700});
    UIScrollView& inner = make("inner", outer.GetObject(), {200, 120});
    Widget("picture", {0, 0}, 0, &inner.GetObject());
    Frame();
    UITouch::Down(0, Pixel(0, 0));
    for (int y = 20; y <= 60; y += 20) {
        UITouch::Move(0, Pixel(0, static_cast<float>(y)));
        Frame();
    }
    UITouch::Up(0);
    EXPECT_GT(outer.GetObject().LocalPosition().y, 30);
    EXPECT_EQ(inner.GetObject().LocalPosition().y, 0);

    EXPECT_TRUE(outer.IsMoving());
    UITouch::Down(0, Pixel(0, 60));
    EXPECT_FALSE(outer.IsMoving());
    EXPECT_FALSE(UITouch::Up(0)) << "it only stops the list";

    UITouch::Down(0, Pixel(0, 60));
    UITouch::Move(0, Pixel(0, 90));
    Frame();
    UITouch::Up(0);
    Run(0.8);
    EXPECT_TRUE(outer.IsMoving());
    UITouch::Down(0, Pixel(0, 60));
    EXPECT_TRUE(UITouch::Up(0)) << "it seems to stand still already";
}

} // namespace
} // namespace kelmor
