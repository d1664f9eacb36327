#include "assets/AnimatorProxy.h"
#include "assets/characters/BakedControllers.h"
#include "engine/Animator.h"
#include "support/EngineTest.h"

#include <set>

namespace kelmor
{
namespace
{

const Message<> DEF_ExecuteEvent_{"DEF_ExecuteEvent"}, DEF_CastEvent_{"DEF_CastEvent"};

class Struck : public Component
{
    COMPONENT(Struck)
    std::vector<double> blows;
    int casts = 0;
    void Strike() { blows.push_back(std::round(Clock::Game() * 1000) / 1000); }
    void Cast() { ++casts; }
};
void Struck::Describe(Type<Self>& type)
{
    type.On(DEF_ExecuteEvent_, &Self::Strike);
    type.On(DEF_CastEvent_, &Self::Cast);
}

struct CycleCounter : Component
{
    PLAIN_COMPONENT(CycleCounter)
    int ends = 0;
    void End() { ++ends; }
};

struct SoldierMoves : EngineTest
{
    SoldierMoves()
    {
        Object& model = Object::Make("soldier");
        struck = model.Add<Struck>();
        player = model.Add<GIAnimationUnified>();
        player->config = FindController("characters/Soldier");
        controller = model.Add<GIAnimatorControllerCombat>();
        proxy = AnimatorProxy(model);
    }
    std::string State() const { return controller->State().Text(); }
    void Set(std::initializer_list<const char*> triggers)
    {
        for (const char* trigger : triggers) proxy.SetTrigger(trigger);
    }

    Ref<Struck> struck;
    Ref<GIAnimationUnified> player;
    Ref<GIAnimatorControllerCombat> controller;
    AnimatorProxy proxy;
};

TEST_F(SoldierMoves, SlowedBlowLandsLater)
{
    Set({"AttackDefault"});
    for (int i = 0; i < 20; ++i) Frame(0.05);
    proxy.SetSpeed(0.5f);
    Set({"AttackDefault"});
    for (int i = 0; i < 40; ++i) Frame(0.05);
    EXPECT_EQ(struck->blows, (std::vector{0.5, 2.0}));
}

// Orders that a state doesn't look at wait; of those it looks at, the first decides.
TEST_F(SoldierMoves, OrdersHaveTheirRank)
{
    const std::pair<std::vector<const char*>, std::vector<const char*>> cases[]{
        {{"AttackDefault", "MoveStart", "Die"}, {"Die", "Die", "Die"}},
        {{"MoveStart", "Ability01"}, {"Ability01", "Locomotion", "CombatReady"}},
        {{"Victory", "AttackDefault"}, {"DefaultAttack", "DefaultAttack", "DefaultAttack"}},
        {{"Throw"}, {"ThrowAir", "ThrowAir", "ThrowAir"}},
        {{"Victory"}, {"Victory", "Victory", "Victory"}}, // it has no movement towards that
    };
    for (const auto& [triggers, states] : cases) {
        for (const char* trigger : triggers) proxy.SetTrigger(trigger);
        for (const char* state : states) {
            Frame();
            EXPECT_EQ(State(), state) << triggers.front();
        }
        controller->SetEnabled(false);
        controller->SetEnabled(true);
        Frame();
        EXPECT_EQ(State(), "Idle");
    }
}

TEST_F(SoldierMoves, ThrownOnesLandAndRise)
{
    Set({"Throw"});
    Frame();
    Set({"Die", "ThrowDown"});
    Frame();
    EXPECT_EQ(State(), "ThrowDown");
    Run(0.6);
    EXPECT_EQ(State(), "Down");
    Set({"StandUp"});
    Run(0.9);
    EXPECT_EQ(State(), "CombatReady");
    Set({"Die"});
    Run(1.1);
    EXPECT_EQ(State(), "Dead");
    Set({"Reset"});
    Frame();
    EXPECT_EQ(State(), "Idle");
}

TEST_F(SoldierMoves, StepsSuitTheSpeed)
{
    proxy.SetBool("Move", true);
    Set({"MoveStart"});
    for (const auto& [ratio, clip] :
         {std::pair{0.2f, "Locomotion"}, {0.6f, "Locomotion2"}, {1.5f, "Locomotion2"}, {-1.0f, "Locomotion"}}) {
        proxy.SetFloat("SpeedRatio", ratio);
        Frame();
        EXPECT_EQ(player->Now().clip->name.Text(), clip) << ratio;
    }
}

// The ends of cycles are reported in time, and only for the playing clip.
TEST_F(SoldierMoves, CyclesEndInTime)
{
    controller->Destroy();
    Frame(0.25);
    auto& counter = player->GetObject().Add<CycleCounter>();
    counter.On(player->OnAnimationFinished, &CycleCounter::End);
    const AnimationClip& clip = *player->config->Clip("DefaultAttack"); // 1 s
    const auto run = [&](double seconds) {
        for (double passed = 0; passed < seconds - 1e-6; passed += 0.125) Frame(0.125);
        return std::exchange(counter.ends, 0);
    };
    player->Play(clip, 2.5f);
    EXPECT_EQ(run(0.375), 0);
    EXPECT_EQ(run(0.125), 1);
    player->Play(clip, 0);
    player->ChangeSpeed(2);
    EXPECT_EQ(run(2), 4);
    player->ChangeSpeed(1); // its next end is half a second later
    EXPECT_EQ(run(0.875), 0);
    EXPECT_EQ(run(0.125), 1);
    player->ChangeSpeed(0.00001f);
    EXPECT_EQ(run(5), 0);
    player->ChangeSpeed(1);
    EXPECT_EQ(run(1), 1);
}

// A pose frozen in mid-air doesn't move, whatever the speed.
TEST_F(SoldierMoves, FrozenPoseDoesNotDrift)
{
    proxy.SetSpeed(3);
    Run(0.4);
    const float pose = player->Now().time;
    player->Frezz();
    Run(1);
    EXPECT_EQ(player->Now().time, pose);
    player->Resume();
    Frame();
    EXPECT_NE(player->Now().time, pose);
}

struct FrameByFrame : EngineTest
{
    FrameByFrame()
    {
        animator = Object::Make("model").Add<KMeshAnimator>();
        animator->config = std::make_shared<AnimatorController>();
    }
    // Frames of the clip; it begins at the given one.
    void Begin(int frames, float pace, bool loops, bool swings)
    {
        clip = {.name = "clip", .length = static_cast<float>(frames) / 30, .loops = loops, .swings = swings, .pace = pace};
        animator->Play(other);
        animator->Play(clip);
    }
    AnimationClip clip, other;
    Ref<KMeshAnimator> animator;
};

TEST_F(FrameByFrame, FramesFollowTheClock)
{
    constexpr double kFrame = 1.0 / 30;
    struct Case
    {
        bool loops, swings;
        std::vector<int> steps, frames;
    };
    for (const auto& [loops, swings, steps, frames] : {
             Case{true, false, {3, 5, 4}, {3, 8, 2}}, Case{true, true, {8, 3, 3, 6}, {8, 7, 4, 2}},
             Case{false, false, {9, 3, 2}, {9, 12, 14}}, // stays at its end
         }) {
        Begin(10, 1, loops, swings);
        for (std::size_t i = 0; i < steps.size(); ++i) {
            Frame(kFrame * steps[i]);
            EXPECT_EQ(animator->CurrentFrame(), frames[i]) << loops << swings << i;
        }
    }
    animator->playbackFPS = 10;
    Begin(100, 1, true, false);
    for (const int frame : {0, 0, 4}) {
        Frame(0.04);
        EXPECT_EQ(animator->CurrentFrame(), frame);
    }
    KMeshAnimator::s_frameInterval = 3; // at a low quality
    EXPECT_FLOAT_EQ(animator->Now().time, 0.1f);
    KMeshAnimator::s_frameInterval = 1;
}

TEST_F(EngineTest, WhatIsOnTheObjectItselfDrivesTheModel)
{
    Object &model = Object::Make("model"), &child = Object::Make("child", &model);
    child.Add<GIAnimationUnified>();
    child.Add<GIAnimatorControllerCity>();
    EXPECT_EQ(AnimatorProxy(model).DebugAnimatorState(), "GI Animation Controller - ok");
    model.Add<Animator>();
    EXPECT_EQ(AnimatorProxy(model).DebugAnimatorState(), "Animator - ok");
    EXPECT_FALSE(AnimatorProxy(Object::Make("stone")).IsValid());
}

} // namespace
} // namespace kelmor
