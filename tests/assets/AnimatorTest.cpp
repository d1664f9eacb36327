#include "engine/Animator.h"
#include "assets/AnimatorProxy.h"
#include "engine/Text.h"
#include "support/EngineTest.h"

#include <gmock/gmock.h>
#include <set>

namespace kelmor
{
namespace
{

const Message<> DEF_CastEvent_{"DEF_CastEvent"}, DEF_ExecuteEvent_{"DEF_ExecuteEvent"},
    ANM_DefaultAbilityExit_{"ANM_DefaultAbilityExit"}, ANM_LocomotionEnter_{"ANM_LocomotionEnter"},
    SND_Footstep_{"SND_Footstep"};

// Records the events of the clips with their times.
class Listener : public Component
{
    COMPONENT(Listener)
    std::vector<std::string> heard;
    std::string Take() { return Join(std::exchange(heard, {}), ", "); }
    void Cast() { Hear("cast"); }
    void Strike() { Hear("strike"); }
    void Exit() { Hear("exit"); }
    void Enter() { Hear("enter"); }
    void Step() { Hear("step"); }
    void Hear(const char* what) { heard.push_back(fmt::format("{} {:.2f}", what, Clock::Game() - begun)); }
    double begun = 0;
};
void Listener::Describe(Type<Self>& type)
{
    type.On(DEF_CastEvent_, &Self::Cast);
    type.On(DEF_ExecuteEvent_, &Self::Strike);
    type.On(ANM_DefaultAbilityExit_, &Self::Exit);
    type.On(ANM_LocomotionEnter_, &Self::Enter);
    type.On(SND_Footstep_, &Self::Step);
}

struct CommanderMoves : EngineTest
{
    CommanderMoves()
    {
        Object& model = Object::Make("model", &Object::Make("commander"));
        listener = model.Add<Listener>();
        animator = model.Add<Animator>();
        animator->SetController(FindController("characters/Commander"));
        proxy = AnimatorProxy(*model.Parent());
    }
    void Order(Name trigger)
    {
        listener->begun = Clock::Game();
        proxy.SetTrigger(trigger);
    }
    std::string State() const { return animator->State().Text(); }

    Ref<Listener> listener;
    Ref<Animator> animator;
    AnimatorProxy proxy;
};

TEST_F(CommanderMoves, BlowLandsOnItsClipsEvent)
{
    ASSERT_TRUE(proxy.IsValid());
    for (const double frame : {1.0 / 60, 0.05, 0.7}) {
        for (const auto& [speed, expected] : {std::pair{1.0f, std::pair{0.5, 1.0}}, {2.0f, {0.25, 0.5}}, {0.5f, {1.0, 2.0}}}) {
            proxy.SetSpeed(speed);
            Order("AttackDefault");
            for (double passed = 0; passed < 2.2; passed += frame) Frame(frame);
            ASSERT_EQ(listener->heard.size(), 3u) << listener->Take();
            // Events are raised in the frame in which they are due.
            const auto due = [&](double time) { return std::ceil(time / frame - 1e-6) * frame; };
            EXPECT_EQ(listener->Take(),
                      fmt::format("cast {:.2f}, strike {:.2f}, exit {:.2f}", frame, due(expected.first), due(expected.second)));
            EXPECT_EQ(State(), "Idle");
        }
    }
}

TEST_F(CommanderMoves, PausedNothingIsToldUntilTheSpeedIsBack)
{
    proxy.SetSpeed(2);
    Order("AttackDefault");
    Run(0.2);
    proxy.SetSpeed(AnimatorSpeedControl::kPaused);
    Run(1000);
    EXPECT_EQ(listener->heard.size(), 1u);
    proxy.SetSpeed(2);
    Run(0.3);
    EXPECT_EQ(listener->heard.size(), 3u);
    EXPECT_TRUE(proxy.IsState("Idle"));
}

TEST_F(CommanderMoves, MarchesWithSteps)
{
    proxy.SetBool("Move", true);
    Order("MoveStart");
    Frame(0.5);
    EXPECT_TRUE(proxy.IsState("Locomotion"));
    Frame(1.5);
    EXPECT_EQ(listener->Take(), "enter 0.50, step 0.50, step 2.00, enter 2.00, step 2.00, step 2.00");
    proxy.SetBool("Move", false);
    Frame();
    EXPECT_EQ(State(), "Idle");
}

// Orders that come together are carried out one a frame, in this order; those that can't be wait.
TEST_F(CommanderMoves, OrdersHaveTheirRank)
{
    for (const char* trigger : {"Victory", "AttackDefault", "MoveStart", "Ability01"}) proxy.SetTrigger(trigger);
    proxy.SetBool("Stun", true);
    proxy.SetBool("Move", true);
    std::string states;
    for (int i = 0; i < 6; ++i) {
        Frame(0.01);
        states += State() + " ";
    }
    EXPECT_THAT(states,
                testing::MatchesRegex("Ability01 Locomotion (DefaultAttack|AttackDefault0[1-3]) Stun Victory Victory "));
    proxy.SetTrigger("MoveStart");
    Frame();
    EXPECT_EQ(State(), "Victory");
    proxy.SetTrigger("Reset");
    Frame();
    EXPECT_EQ(State(), "Idle");
    Frame();
    EXPECT_EQ(State(), "Locomotion");
}

TEST_F(CommanderMoves, StunLastsAsLongAsEitherFlag)
{
    proxy.SetBool("Stun", true);
    Frame();
    proxy.SetBool("Turtle", true);
    proxy.SetBool("Stun", false);
    Run(1.5);
    EXPECT_EQ(State(), "Stun");
    proxy.SetBool("Turtle", false);
    Frame();
    EXPECT_EQ(State(), "Idle");
}

// A model from the cache starts again instead of lying dead on the ground.
TEST_F(CommanderMoves, WhoIsSwitchedOnBeginsAnew)
{
    proxy.SetTrigger("Die");
    proxy.SetBool("Stun", true);
    Frame();
    EXPECT_EQ(State(), "Die");
    animator->GetObject().SetActive(false);
    animator->GetObject().SetActive(true);
    Frame();
    EXPECT_EQ(State(), "Idle");
}

TEST_F(CommanderMoves, EveryAttackIsSeen)
{
    std::set<std::string> seen;
    for (int i = 0; i < 60; ++i) {
        Order("AttackDefault");
        Frame();
        seen.insert(State());
        Frame(1);
    }
    EXPECT_EQ(seen.size(), 4u);
}

TEST(SpeedControl, PauseGoesFirstThenAbilityThenMovement)
{
    Engine::Begin();
    auto& model = Object::Make("model");
    auto& animator = model.Add<Animator>();
    AnimatorSpeedControl speed{AnimatorProxy(model)};
    const auto now = [&] {
        speed.UpdateSpeed();
        return animator.Speed();
    };
    EXPECT_EQ(now(), 1);
    speed.MoveState = true;
    speed.SetMoveSpeed(18);
    EXPECT_EQ(now(), 3);
    speed.SetMoveSpeed(-1);
    EXPECT_EQ(now(), 0);
    speed.AbilityState = true;
    speed.AbilitySpeedRatio = 8;
    EXPECT_EQ(now(), 5);
    speed.Pause = true;
    EXPECT_EQ(now(), 0.00001f);
}

} // namespace
} // namespace kelmor
