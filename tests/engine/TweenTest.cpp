#include "engine/ui/UITweens.h"
#include "engine/ui/UIWidget.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{
class Listener : public Component
{
    PLAIN_COMPONENT(Listener)
    std::vector<float> steps;
    std::vector<std::string> story;
    Ref<Tweener> tween;
    void Step(float value) { steps.push_back(value); }
    void Begun() { story.push_back("begun"); }
    void Ended() { story.push_back("ended"); }
    void Again()
    {
        story.push_back("again");
        tween->PlayBackward();
    }
    void Fail() { throw std::runtime_error("no"); }
};

class TweenTest : public EngineTest
{
protected:
    Object& object = Object::Make("Moved");
    Listener& listener = Object::Make("Listener").Add<Listener>();
    static void Tenth() { Frame(0.1); }
};

TEST(Easing, BeginsAtTheStartAndEndsAtTheEnd)
{
    for (int i = 0; i <= static_cast<int>(Ease::Punch); ++i) {
        const Ease ease = static_cast<Ease>(i);
        EXPECT_NEAR(EaseAt(ease, 0), 0, 1e-6) << i;
        EXPECT_EQ(EaseAt(ease, 1), ease == Ease::Punch ? 0 : 1) << i;
        EXPECT_NEAR(EaseAt(ease, 0.9999f), EaseAt(ease, 1), 0.03) << i << ": no jump at the end";
        for (int step = 0; step <= 100; ++step) EXPECT_NEAR(EaseAt(ease, static_cast<float>(step) / 100), 0.5, 1.3) << i;
    }
    EXPECT_FLOAT_EQ(EaseAt(Ease::OutQuad, 0.5f), 0.75f);
    EXPECT_FLOAT_EQ(EaseAt(Ease::InOutCubic, 0.25f), 0.0625f);
    EXPECT_FLOAT_EQ(EaseAt(Ease::OutExpo, 0.5f), 0.96875f);
    EXPECT_LT(EaseAt(Ease::InBack, 0.3f), 0);
    EXPECT_EQ(static_cast<int>(Ease::Linear), 21);
    EXPECT_EQ(static_cast<int>(Ease::InBounce), 23);
    EXPECT_EQ(static_cast<int>(Ease::Punch), 32);
}

TEST(Curve, PassesThroughItsKeys)
{
    const auto curve = Curve::Parse("0 0, 1 10, 2 0");
    ASSERT_TRUE(curve);
    EXPECT_EQ(curve->At(-1), 0);
    EXPECT_EQ(curve->At(1), 10);
    EXPECT_EQ(curve->At(5), 0);
    EXPECT_FLOAT_EQ(Curve::Through({{1, 4}, {0, 2}}).At(0.25f), 2.5f) << "two points give a line";
    EXPECT_FLOAT_EQ(Curve::Parse("0 0 0 0, 1 1 0 0")->At(0.25f), 0.15625f);
    for (const char* bad : {"", "1", "0 0, 1 1 0 0", "a b", "0 0,"}) EXPECT_FALSE(Curve::Parse(bad)) << bad;
    EXPECT_EQ(Curve().At(3), 0);
}

TEST_F(TweenTest, ValueRunsOnAnInactiveObjectAndEndsExactly)
{
    object.SetActive(false);
    Tweens::Value(object, 2.0f, 4.0f, {.seconds = 0.2, .delay = 0.1, .ease = Ease::Linear})
        .OnStep(listener, &Listener::Step)
        .OnStart(listener, &Listener::Begun)
        .OnEnd(listener, &Listener::Ended);
    for (int i = 0; i < 5; ++i) Tenth();
    ASSERT_EQ(listener.steps.size(), 3u);
    EXPECT_FLOAT_EQ(listener.steps[1], 3);
    EXPECT_EQ(listener.steps[2], 4);
    EXPECT_EQ(listener.story, (std::vector<std::string>{"begun", "ended"}));
}

TEST_F(TweenTest, ReplacedOrStoppedNeverTellsItsEnd)
{
    const TweenPlan plan{.seconds = 0.1, .name = "Up"};
    const auto first = Tweens::Move(object, {5, 0, 0}, plan).OnEnd(listener, &Listener::Ended);
    EXPECT_TRUE(Tweens::IsRunning(object, "Up"));
    Tweens::Move(object, {1, 0, 0}, plan);
    EXPECT_FALSE(first.IsRunning());
    Tenth();
    Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(1, 0, 0));
    Tweens::Move(object, {9, 0, 0}, plan).OnEnd(listener, &Listener::Ended);
    Tweens::Stop(object, "Up");
    Tenth();
    Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(1, 0, 0));
    EXPECT_TRUE(listener.story.empty());

    Tweens::Scale(object, Vec3(2), {.seconds = 0}).OnEnd(listener, &Listener::Ended);
    EXPECT_EQ(object.LocalScale(), Vec3(1));
    Tenth();
    EXPECT_EQ(object.LocalScale(), Vec3(2));
    EXPECT_EQ(listener.story.size(), 1u) << "no length ends likewise";
}

TEST_F(TweenTest, KeepsTheClockItWasGiven)
{
    Clock::SetTimeScale(0);
    Tweens::Move(object, {1, 0, 0}, {.seconds = 0.1});
    Tweens::Scale(object, Vec3(3), {.seconds = 0.1, .realTime = true});
    Tenth();
    Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(0));
    EXPECT_EQ(object.LocalScale(), Vec3(3));
    Clock::SetTimeScale(1);
}

TEST_F(TweenTest, MovesTurnsAndComesToRest)
{
    object.SetLocalRotation(TurnOf({0, 350, 0}));
    Tweens::Turn(object, {0, 10, 0}, {.seconds = 0.2, .ease = Ease::Linear});
    Tenth();
    EXPECT_LT(AngleBetween(object.LocalRotation(), kNoTurn), 0.01f) << "the short way round";
    Tenth();
    Tweens::TurnBy(object, {0, 0.25f, 0}, {.seconds = 0});
    Tenth();
    EXPECT_NEAR(AnglesOf(object.LocalRotation()).y, 100, 0.01);

    const Vec3 rest(1, 2, 3);
    for (const bool shakes : {true, false}) {
        object.SetLocalPosition(rest);
        shakes ? Tweens::Shake(object, Vec3(2), {.seconds = 0.3}) : Tweens::Punch(object, Vec3(2, 0, 0), {.seconds = 0.3});
        Frame(0.04);
        EXPECT_NE(object.LocalPosition(), rest);
        for (int i = 0; i < 4; ++i) Tenth();
        EXPECT_EQ(object.LocalPosition(), rest);
    }
    Tweens::MoveAlong(object, {{1, 2, 13}, {11, 2, 13}}, {.speed = 10, .ease = Ease::Linear});
    Tenth();
    EXPECT_GT(object.Position().z, 3.5f);
    for (int i = 0; i < 20; ++i) Tenth();
    EXPECT_EQ(object.Position(), Vec3(11, 2, 13));
}

TEST_F(TweenTest, EndsWithItsObjectAndOutlivesAFailure)
{
    Tweens::Value(object, 0.0f, 1.0f, {.seconds = 0.1}).OnStep(listener, &Listener::Fail).OnEnd(listener, &Listener::Ended);
    Tenth();
    Tenth();
    EXPECT_EQ(listener.story.size(), 1u);
    EXPECT_EQ(Count(LogKind::Exception), 1);

    Tweens::Value(object, 0.0f, 1.0f, {.seconds = 0.1}).OnStep(listener, &Listener::Step).OnEnd(listener, &Listener::Ended);
    object.DestroyNow();
    Tenth();
    Tenth();
    EXPECT_TRUE(listener.steps.empty());
    EXPECT_EQ(listener.story.size(), 1u);
}

TEST_F(TweenTest, ComponentPlaysForwardAndBack)
{
    auto& tween = object.Add<PositionTween>();
    tween.to = {10, 0, 0};
    tween.duration = 0.2f;

    tween.PlayForward().Then(listener, &Listener::Ended);
    for (int i = 0; i < 4; ++i) Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(10, 0, 0));
    EXPECT_FALSE(tween.IsEnabled());
    EXPECT_EQ(listener.story, (std::vector<std::string>{"ended"}));

    tween.PlayBackward();
    Tenth();
    EXPECT_FLOAT_EQ(object.LocalPosition().x, 5);
    object.SetActive(false);
    Tenth();
    EXPECT_FLOAT_EQ(object.LocalPosition().x, 5) << "only while active";
    object.SetActive(true);
    Tenth();
    Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(0));
    EXPECT_EQ(listener.story.size(), 1u) << "told only for the run it was asked for";

    listener.tween = tween;
    tween.PlayForward().Then(listener, &Listener::Again);
    for (int i = 0; i < 6; ++i) Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(0)) << "a handler may play it again";
}

TEST_F(TweenTest, ComponentIsNeverSeenBeforeItsFirstValue)
{
    auto& tween = object.Add<PositionTween>();
    object.SetLocalPosition({3, 0, 0});
    tween.from = {5, 0, 0};
    tween.to = {7, 0, 0};
    tween.duration = 0;
    tween.delay = 0.1f;
    tween.PlayForward();
    Frame(0.05);
    EXPECT_EQ(object.LocalPosition(), Vec3(3, 0, 0));
    Tenth();
    EXPECT_EQ(object.LocalPosition(), Vec3(7, 0, 0));

    Object& window = Object::MakeInactive("Window");
    window.Add<PositionTween>().from = {5, 0, 0};
    Engine::Post([&window] { window.SetActive(true); });
    Frame();
    EXPECT_EQ(window.LocalPosition(), Vec3(5, 0, 0)) << "in the frame that shows it";
}

TEST_F(TweenTest, ComponentLoopsAndFades)
{
    auto& widget = object.Add<UIWidget>();
    auto& tween = object.Add<AlphaTween>();
    tween.from = 0;
    tween.duration = 1;
    tween.style = TweenStyle::PingPong;
    tween.SetShare(0.75f);
    for (const float alpha : {0.95f, 0.85f, 0.65f}) {
        Frame(0.2);
        EXPECT_NEAR(widget.Alpha(), alpha, 1e-4);
    }
    tween.DestroyNow();
    Tweens::Fade(object, 0.25f, {.seconds = 0});
    Tenth();
    EXPECT_EQ(widget.Alpha(), 0.25f);
}
} // namespace
} // namespace kelmor
