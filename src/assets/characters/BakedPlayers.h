#pragma once

#include "engine/AnimationPlayer.h"

namespace kelmor
{

class BakedController;

// Plays one clip at a time for a controller that chooses it: movements made once for all who look alike.
class BakedPlayer : public AnimationPlayer
{
    COMPONENT(BakedPlayer)

    AnimatorControllerPtr config; // whose clips it plays

    virtual void Play(const AnimationClip& clip) = 0;
    virtual float Speed() const = 0;
    virtual void ChangeSpeed(float speed) = 0;
    virtual float PlayRatio() const { return 0; } // how much of the clip has passed
    Event<> OnAnimationFinished;                  // at the end of every cycle
    Ref<Object> eventReciever;                    // of what the clips tell; none: this object

    void SetController(BakedController& controller) { m_controller = controller; }

protected:
    void Advance(float seconds) final;
    virtual void Step(float seconds) = 0;
    void Announce(const AnimationClip::Event& event);

private:
    Ref<BakedController> m_controller; // decides before time passes
};

// For crowds. All clips go round, whether they are said to or not.
class GIAnimationUnified : public BakedPlayer
{
    PLAIN_COMPONENT(GIAnimationUnified)

    void Play(const AnimationClip& clip) override { Play(clip, 0); }
    void Play(const AnimationClip& clip, float offset); // seconds
    float Speed() const override { return m_speed; }
    void ChangeSpeed(float speed) override;
    void Frezz() { m_isFrozen = true; } // holds the pose; nothing is told and nothing ends
    void Resume() { m_isFrozen = false; }
    Moment Now() const override;

protected:
    void Step(float seconds) override;

private:
    const AnimationClip* m_current = nullptr;
    double m_animTime = 0;   // up to which its events have been told
    double m_finishTime = 0; // of the game's clock, when this cycle ends; 0: never
    float m_speed = 1;
    bool m_isFrozen = false;
};

// Shows one frame after the other, no more often than it is allowed to; forwards, backwards and to and fro.
class KMeshAnimator : public BakedPlayer
{
    COMPONENT(KMeshAnimator)

    int playbackFPS = 30;
    float bakedFPS = 30;

    void Play();                                   // goes on
    void Play(const AnimationClip& clip) override; // the current one goes on as before
    void Pause() { m_isPaused = true; }
    void Queue(Name clip) { m_queue.push_back(clip); } // follows when the present one ends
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
    bool EndsHere(); // tells the end, and goes on with what waits
    void FireEvents(int from, int to);
    const AnimationClip* m_current = nullptr;
    std::vector<Name> m_queue;
    int m_frame = 0;
    float m_elapsedTime = 0; // since the last frame, scaled; may be a little below 0
    float m_speed = 1;
    bool m_isPaused = false;
    bool m_goesBack = false; // of a clip that goes to and fro
};

} // namespace kelmor
