/*
 * Plays sequences in game time and checks when their events fire and how a camera moves along a
 * path. At hangs cues below the sequence's object, and playing the sequence calls back into them;
 * each cue counts its firings and keeps the latest elapsed time.
 */
#include "engine/Sequence.h"
#include "engine/CameraPathAnimator.h"
#include "engine/Geometry.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

class Cue : public SequenceEvent
{
    PLAIN_COMPONENT(Cue)
    int fired = 0;
    float latest = -1;

protected:
    void FireEvent() override { ++fired; }
    void ProcessEvent(float elapsed) override { latest = elapsed; }
};

class SequenceTest : public EngineTest
{
protected:
    Cue& At(float time, float duration = 0)
    {
        auto& cue = Object::Make("cue", &object).Add<Cue>();
        cue.fireTime = time;
        cue.duration = duration;
        return cue;
    }
    // Has to be declared before sequence, which is added to it during construction.
    Object& object = Object::Make("sequence");
    Sequence& sequence = object.Add<Sequence>();
};

TEST_F(SequenceTest, WhatHappensComesOnceAndAgainWhenItIsPlayedAgain)
{
    Cue &first = At(0), &long_ = At(0.5f, 0.3f), &last = At(1), &never = At(2);
    sequence.duration = 1;
    for (int plays = 1; plays <= 2; ++plays) {
        // Rewinding makes the cues ready to fire again in the second round.
        sequence.SetRunningTime(0);
        sequence.Play();
        Run(0.7);
        // Time counts from the cue's own start: 0.7 - 0.5 is 0.2. The cue at 1 hasn't fired yet in
        // this round.
        EXPECT_NEAR(long_.latest, 0.2f, 0.02f);
        EXPECT_EQ(last.fired, plays - 1);
        Run(1.5);
        EXPECT_FALSE(sequence.IsPlaying());
        for (const Cue* cue : {&first, &long_, &last}) EXPECT_EQ(cue->fired, plays) << cue->fireTime;
    }
    EXPECT_EQ(never.fired, 0);
}

// The speed is constant although the distances between the points differ.
TEST_F(SequenceTest, ACameraFliesEvenlyAlongUnevenPoints)
{
    object.Add<CameraPath>().points = {{{0, 0, 0}}, {{10, 0, 0}}, {{30, 0, 0}}, {{40, 0, 0}}};
    auto& path = object.Add<CameraPathAnimator>();
    Object& camera = Object::Make("camera");
    path.animationObject = camera;
    path.pathSpeed = 10;
    // The four points end at index 3, so index 4 moves the last one from 40 to 60 and the gaps
    // become 10, 20 and 30.
    path.SetPointPosition(4, {60, 0, 0}); // behind the last: the last
    path.Play();
    Frame();
    for (float before = camera.Position().x; path.IsPlaying(); before = camera.Position().x) {
        Frame(0.1);
        // At speed 10 a frame of 0.1 seconds covers 1. The frame that reaches the end may cover
        // less and is left out.
        if (path.IsPlaying()) ASSERT_NEAR(camera.Position().x - before, 1, 0.35f) << before;
    }
    EXPECT_NEAR(camera.Position().x, 60, 0.01f);
}

} // namespace
} // namespace kelmor
