#pragma once

#include "engine/AnimationPlayer.h"

namespace kelmor
{

class BakedController;

// Plays one clip at a time, selected by a BakedController. All models with the same look share the baked movements.
class BakedPlayer : public AnimationPlayer
{
    COMPONENT(BakedPlayer)

    AnimatorControllerPtr config; // contains the clips

    virtual void Play(const AnimationClip& clip) = 0;
    virtual float Speed() const = 0;
    virtual void ChangeSpeed(float speed) = 0;
    virtual float PlayRatio() const { return 0; } // fraction of the clip that has been played
    Event<> OnAnimationFinished;                  // raised at the end of every cycle
    Ref<Object> eventReciever;                    // receives the events of the clips; null: this object

    void SetController(BakedController& controller) { m_controller = controller; }

protected:
    void Advance(float seconds) final;
    virtual void Step(float seconds) = 0;
    void Announce(const AnimationClip::Event& event);

private:
    Ref<BakedController> m_controller; // selects the clip before the time advances
};

// For crowds. All clips are repeated, even if they aren't marked as loops.
class GIAnimationUnified : public BakedPlayer
{
    PLAIN_COMPONENT(GIAnimationUnified)

    void Play(const AnimationClip& clip) override { Play(clip, 0); }
    void Play(const AnimationClip& clip, float offset); // offset in seconds
    float Speed() const override { return m_speed; }
    void ChangeSpeed(float speed) override;
    void Frezz() { m_isFrozen = true; } // keeps the pose; no events are raised
    void Resume() { m_isFrozen = false; }
    Moment Now() const override;

protected:
    void Step(float seconds) override;

private:
    const AnimationClip* m_current = nullptr;
    double m_animTime = 0;   // time up to which events have been sent
    double m_finishTime = 0; // end of this cycle in game time; 0: never
    float m_speed = 1;
    bool m_isFrozen = false;
};

// Shows single frames at a limited rate: forwards, backwards, or both in turn.
class KMeshAnimator : public BakedPlayer
{
    COMPONENT(KMeshAnimator)

    int playbackFPS = 30;
    float bakedFPS = 30;
    static inline int s_frameInterval = 1; // shows only every nth frame; events aren't affected

    void Play();                                   // resumes
    void Play(const AnimationClip& clip) override; // continues without a restart if the clip is already playing
    void Pause() { m_isPaused = true; }
    void Queue(Name clip) { m_queue.push_back(clip); } // played when the current clip ends
    float Speed() const override { return m_speed; }
    void ChangeSpeed(float speed) override { m_speed = speed; }
    float PlayRatio() const override;
    int CurrentFrame() const { return m_frame; }
    Moment Now() const override;

protected:
    void Step(float seconds) override;
    void Enabled() override;
    void Disabled() override;

private:
    int Frames() const;
    bool EndsHere(); // raises the event for the end and continues with the next clip in the queue
    void FireEvents(int from, int to);
    const AnimationClip* m_current = nullptr;
    std::vector<Name> m_queue;
    int m_frame = 0;
    float m_elapsedTime = 0; // since the last frame, multiplied by the speed; may be slightly negative
    float m_speed = 1;
    bool m_isPaused = false;
    bool m_goesBack = false; // in a clip that plays forwards and backwards
};

} // namespace kelmor
