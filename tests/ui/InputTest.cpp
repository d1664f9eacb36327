#include "engine/Input.h"
#include "engine/Device.h"
#include "engine/Geometry.h"
#include "engine/Gestures.h"
#include "engine/Physics.h"
#include "engine/ui/UIEffects.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UIInput.h"
#include "support/PlayTest.h"

namespace kelmor
{
namespace
{

class InputTest : public EngineTest
{
protected:
    InputTest()
    {
        Device::Facts().screenWidth = 1920;
        Device::Facts().screenHeight = 1080;
        root = &Object::Make("root");
        root->SetLayer(LayerNumber("UI"));
        root->Add<UIRoot>();
        Gestures::Reset();
    }
    ~InputTest() override
    {
        Gestures::Reset();
        Device::Reset();
    }
    template <class Widget>
    Widget& Make(Vec3 place = Vec3(0))
    {
        Object& object = Object::Make("widget", root);
        object.SetLocalPosition(place);
        return object.Add<Widget>();
    }
    void Tap(Vec2 pixels)
    {
        Input::Press(0, pixels);
        Input::Release(0);
        Frame();
    }
    Object* root;
};

// Refuses capitals, turns blanks into underlines and knows no pictographs.
char16_t Allow(const std::string&, std::size_t, char16_t added)
{
    if (added == u' ') return u'_';
    return (added >= u'A' && added <= u'Z') || added == 0xD83D ? 0 : added;
}

TEST_F(InputTest, TypingGoesToTheSelectedField)
{
    auto& field = Make<UIInput>();
    int changes = 0, submits = 0;
    field.onChanged.Add([&changes] { ++changes; });
    field.onSubmit.Add([&submits] { ++submits; });
    Input::Type("nobody hears");
    Tap({960, 540});
    ASSERT_TRUE(field.IsSelected());
    Input::Type("añ漢");
    Input::Press(Key::Left);
    Input::Press(Key::Backspace);
    Input::Type("b\n");
    Input::Press(Key::Enter);
    Frame();
    EXPECT_EQ(field.Value(), "ab漢");
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(submits, 1);

    field.SetSilently("");
    EXPECT_EQ(changes, 3);
    field.limit = 4;
    field.validator = Allow;
    Input::Type("x Y😀𝄞zz"); // two units each for the last two signs
    Frame();
    EXPECT_EQ(field.Value(), "x_𝄞");

    Tap({10, 10});
    EXPECT_FALSE(field.IsSelected());
}

TEST_F(InputTest, PastedLinesFitIntoOne)
{
    auto& field = Make<UIInput>();
    field.Select();
    Input::Type("\r\nsee you\r\n\r\nat\teight\n");
    Frame();
    EXPECT_EQ(field.Value(), "see you at eight");
}

TEST_F(InputTest, AClickInALongTextHitsItsLetter)
{
    auto& field = Make<UIInput>();
    std::string text;
    for (int word = 0; word < 50; ++word) text += "words ";
    field.SetSilently(text);
    Tap({960, 540}); // the middle of what is shown
    Input::Type("|");
    Frame();
    EXPECT_LT(field.Value().find('|'), 30u);
}

TEST_F(InputTest, ArrowsMoveFromLineToLine)
{
    auto& field = Make<UIInput>();
    field.SetSize({600, 300});
    field.hasLines = true;
    field.SetSilently("ooo\nooo\nooo");
    field.Select();
    for (const Key key : {Key::Up, Key::Home, Key::Up, Key::End, Key::Down}) {
        Input::Press(key);
        Input::Type("a");
    }
    Frame();
    EXPECT_EQ(field.Value(), "oaooa\naoooaa\nooo");
}

TEST_F(InputTest, TouchesOnTheInterfaceDontReachTheWorld)
{
    auto& button = Make<UIInput>({-500, 0, 0});
    static std::string heard;
    heard.clear();
    const auto hear = [](Event<const Gesture&>& event, const char* name) {
        event.Add([name](const Gesture& gesture) { heard += fmt::format("{}{} ", name, gesture.movement.x); });
    };
    hear(Gestures::OnTap(), "tap");
    hear(Gestures::OnSwipe(), "swipe");
    hear(Gestures::OnDragStart(), "start");
    hear(Gestures::OnDrag(), "drag");
    hear(Gestures::OnDragEnd(), "end");
    const auto pull = [](Vec2 from) {
        Input::Press(0, from);
        for (const float x : {5.0f, 20.0f, 50.0f}) Input::Move(0, from + Vec2(x, 0)); // 5 is no movement yet
        Input::Release(0);
        Frame();
        return std::exchange(heard, "");
    };
    Tap({460, 540});
    EXPECT_EQ(heard, "");
    EXPECT_EQ(pull({460, 540}), "");
    EXPECT_TRUE(button.IsSelected());
    Tap({1500, 200});
    EXPECT_EQ(std::exchange(heard, ""), "tap0 ");
    EXPECT_EQ(pull({1500, 200}), "swipe20 swipe30 ");

    Object& eye = Object::Make("camera");
    eye.Add<Camera>();
    eye.Add<SwipeListener>();
    Object& army = Object::Make("army");
    army.SetLocalPosition({0, 0, 20});
    army.Add<BoxCollider>().size = Vec3(100, 100, 1);
    Gestures::GetSettings().pickable = MaskOf({"Default"});
    EXPECT_EQ(pull({1500, 200}), "start20 drag20 drag30 end0 ");
    Input::Press(0, {1500, 200});
    Input::Move(0, {1530, 200}); // in the empty world, it would still be a tap
    Input::Release(0);
    Frame();
    EXPECT_EQ(std::exchange(heard, ""), "start30 drag30 end0 ");
    Gestures::GetSettings().swipeWhileDragging = true;
    EXPECT_EQ(pull({1500, 200}), "start20 drag20 swipe20 drag30 swipe30 end0 ");
    army.DestroyNow();
    Gestures::GetSettings().alsoOnUI = true;
    EXPECT_EQ(pull({460, 540}), "swipe20 swipe30 ");
}

TEST_F(InputTest, AnInterruptedTouchIsNoTap)
{
    static int taps;
    taps = 0;
    Gestures::OnTap().Add([](const Gesture&) { ++taps; });
    auto& button = Make<UIButton>({-500, 0, 0});
    button.AddClick({[] { ++taps; }});
    for (const Vec2 place : {Vec2(460, 540), Vec2(1500, 200)}) {
        Input::Press(0, place);
        Frame();
        Input::Clear(); // the window has lost the focus
        Frame();
    }
    Input::Press(0, {1500, 200});
    Frame();
    Make<UIButton>({540, -340, 0}); // a message
    Input::Release(0);
    Frame();
    EXPECT_EQ(taps, 0);
}

TEST_F(InputTest, TwoFingersPinch)
{
    static float pinch, distance;
    pinch = 0;
    Gestures::OnPinch().Add([](const Gesture& gesture) {
        pinch += gesture.pinch;
        distance = gesture.distance;
    });
    Input::Press(1, {900, 500});
    Input::Press(2, {1000, 500});
    Input::Move(1, {870, 500});
    Input::Move(2, {1050, 500});
    Frame();
    EXPECT_FLOAT_EQ(pinch, 80);
    EXPECT_FLOAT_EQ(distance, 180);
    EXPECT_EQ(Input::Fingers(), 2);
    Input::Clear();
    Frame();
    EXPECT_EQ(Input::Fingers(), 0);
}

// 1.1 mm are 18 pixels here, 2.5 mm are 41.5.
TEST_F(InputTest, ATouchInTheWorldIsATapUnlessItGoesFarOrLasts)
{
    static std::string heard;
    Gestures::OnTap().Add([](const Gesture& tap) { heard += fmt::format("tap at {} ", tap.position.x); });
    Gestures::OnSwipe().Add([](const Gesture& swipe) { heard += fmt::format("swipe {} ", swipe.movement.x); });
    struct Case
    {
        std::vector<float> way; // from the start
        double seconds;
        const char* expected;
    };
    for (const Case& one : {Case{{17}, 0.5, "tap at 1500 "},
                            {{30}, 0.5, "swipe 30 tap at 1500 "},
                            {{30, 40, 20}, 0.5, "swipe 30 swipe 10 swipe -20 tap at 1500 "},
                            {{42}, 0.1, "swipe 42 "},
                            {{42, 0}, 0.1, "swipe 42 swipe -42 "},
                            {{0}, 1.1, ""},
                            {{30}, 1.1, "swipe 30 "}}) {
        heard.clear();
        Input::Press(0, {1500, 200});
        Frame();
        for (const float way : one.way) Input::Move(0, {1500 + way, 200});
        Run(one.seconds);
        Input::Release(0);
        Frame();
        EXPECT_EQ(heard, one.expected) << one.way[0] << " " << one.seconds;
    }
}

TEST_F(InputTest, AThumbThatRestsDoesntCount)
{
    static int taps, pinches;
    Gestures::OnTap().Add([](const Gesture&) { ++taps; });
    Gestures::OnPinch().Add([](const Gesture&) { ++pinches; });
    struct Case
    {
        Vec2 thumb, rolls;
        double since;
        bool rests;
    };
    for (const Case& one : {Case{{30, 400}, {0, 0}, 0.5, true},
                            {{900, 1060}, {0, 0}, 0.5, true},
                            {{30, 400}, {0, 0}, 0.1, false},
                            {{300, 400}, {0, 0}, 0.7, false}, // the first finger of a pinch
                            {{300, 400}, {0, 0}, 0.9, true},
                            {{300, 400}, {30, 0}, 0.9, true},
                            {{300, 400}, {60, 0}, 0.9, false}}) {
        taps = pinches = 0;
        Input::Press(1, one.thumb);
        Input::Move(1, one.thumb + one.rolls);
        Run(one.since);
        for (int tap = 0; tap < 2; ++tap) Tap({1500, 200});
        EXPECT_EQ(taps, one.rests ? 2 : 0) << one.thumb.x << " " << one.since;
        Input::Press(0, {1500, 200});
        Input::Move(0, {1400, 200});
        Input::Release(0);
        Input::Release(1);
        Frame();
        EXPECT_EQ(pinches, one.rests ? 0 : 1) << one.thumb.x << " " << one.since;
        EXPECT_EQ(taps, one.rests ? 2 : 0) << "lifting the thumb is no tap";
    }
}

TEST_F(InputTest, KeysGoDownOnce)
{
    Input::Press(Key::Back);
    Frame();
    EXPECT_TRUE(Input::WentDown(Key::Back));
    Input::Press(Key::Back); // the key repeats
    Frame();
    EXPECT_FALSE(Input::WentDown(Key::Back));
    EXPECT_TRUE(Input::IsDown(Key::Back));
    Input::Release(Key::Back);
    Frame();
    EXPECT_FALSE(Input::IsDown(Key::Back));
}

TEST_F(InputTest, CameraPointsGoBothWays)
{
    Object& eye = Object::Make("camera");
    auto& camera = eye.Add<Camera>();
    eye.SetTag("MainCamera");
    EXPECT_EQ(Camera::Main(), &camera);
    eye.SetLocalPosition({3, 20, -30});
    eye.SetLocalRotation(TurnOf({35, 20, 0}));
    for (const bool orthographic : {false, true}) {
        camera.isOrthographic = orthographic;
        camera.area = orthographic ? Rect{0.25f, 0, 0.5f, 1} : Rect{0, 0, 1, 1};
        const Vec3 point{4, 1, 7}, seen = camera.WorldToScreen(point), back = camera.ScreenToWorld(seen);
        EXPECT_NEAR(glm::length(back - point), 0, 1e-3f);
        const Ray ray = camera.ScreenRay(Vec2(seen));
        EXPECT_NEAR(glm::length(glm::cross(point - ray.origin, ray.direction)), 0, 1e-3f);
        // A point straight ahead is at the centre, and a higher one above it.
        const Vec3 ahead = eye.Position() + eye.Rotation() * Vec3(0, 0, 10);
        EXPECT_NEAR(camera.WorldToViewport(ahead).x, 0.5f, 1e-4f);
        EXPECT_NEAR(camera.WorldToViewport(ahead).z, 10, 1e-3f);
        EXPECT_GT(camera.WorldToViewport(ahead + Vec3(0, 1, 0)).y, 0.5f);
        EXPECT_GT(camera.WorldToViewport(ahead + eye.Rotation() * Vec3(1, 0, 0)).x, 0.5f);
    }
}

TEST_F(InputTest, FollowersStayOverTheirTarget)
{
    Object& eye = Object::Make("camera");
    auto& camera = eye.Add<Camera>();
    eye.SetTag("MainCamera");
    Object& target = Object::Make("target");
    target.SetLocalPosition({2, 1, 10});
    auto& follow = Make<UIFollow>();
    Object& child = Object::Make("bar", &follow.GetObject());
    follow.Follow(target);
    EXPECT_TRUE(child.IsActive());
    const Vec2 screen = root->Get<UIRoot>()->ToScreen(Vec2(follow.GetObject().LocalPosition()));
    EXPECT_NEAR(glm::length(screen - Vec2(camera.WorldToScreen(target.Position()))), 0, 0.01f);

    const float before = follow.GetObject().LocalPosition().x;
    Device::Facts().screenWidth /= 2;
    camera.aspect = 1; // in which a place of the world has another share of the screen
    Frame();
    EXPECT_NE(follow.GetObject().LocalPosition().x, before);

    UIHudRoot::rests = true; // behind a blurred picture
    camera.SetEnabled(false);
    Frame();
    camera.SetEnabled(true);
    UIHudRoot::rests = false;
    Frame();
    EXPECT_TRUE(child.IsActive());

    target.SetLocalPosition({2, 1, -10}); // behind the camera
    Frame();
    EXPECT_FALSE(follow.IsVisible());
    EXPECT_FALSE(child.IsActive());
    const Ref<UIFollow> reference = follow;
    target.DestroyNow();
    Frame();
    Frame();
    EXPECT_FALSE(reference);
}

TEST_F(InputTest, TypewriterWritesAtItsPace)
{
    auto& label = Make<UILabel>();
    label.SetText("[FF0000]" + std::string(30, 'x') + "[-]" + std::string(30, 'y'));
    auto& typewriter = label.GetObject().Add<UITypewriter>();
    static int finished;
    finished = 0;
    typewriter.onFinished.Add([] { ++finished; });
    Run(1.9);
    EXPECT_TRUE(typewriter.IsWriting());
    Run(0.2);
    EXPECT_EQ(finished, 1);
    label.SetText("another");
    Frame();
    EXPECT_TRUE(typewriter.IsWriting());
    typewriter.Finish();
    EXPECT_EQ(finished, 2);
}

using Journey = PlayTest;

TEST_F(Journey, TouchesOnlyWhatCanBeSeen)
{
    Object& root = Object::Make("root");
    root.SetLayer(LayerNumber("UI"));
    root.Add<UIRoot>();
    static int fights;
    fights = 0;
    auto& fight = Object::Make("buttonFight", &root).Add<UIButton>();
    fight.SetText("To battle");
    fight.AddClick({[] { ++fights; }});
    auto& name = Object::Make("name", &root).Add<UIInput>();
    name.GetObject().SetLocalPosition({0, 300, 0});
    name.SetSilently("nobody");
    EXPECT_TRUE(Press("buttonFight"));
    EXPECT_TRUE(Press("To battle"));
    EXPECT_EQ(fights, 2);
    EXPECT_TRUE(Type("name", "Kara"));
    EXPECT_EQ(name.Value(), "Kara");
    EXPECT_FALSE(Press("buttonShop"));

    auto& cover = Object::Make("mask", &root).Add<UIWidget>();
    cover.SetSize({400, 400});
    cover.SetDepth(9);
    cover.SetTouchable(true);
    const auto refused = Press("buttonFight");
    EXPECT_FALSE(refused);
    EXPECT_NE(std::string(refused.message()).find("mask"), std::string::npos);
}

} // namespace
} // namespace kelmor
