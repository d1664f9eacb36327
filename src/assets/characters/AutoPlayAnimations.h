#pragma once

#include "engine/AnimationPlayer.h"
#include "engine/Object.h"

namespace kelmor
{

// Plays whatever clip it is told to, without states.
class ClipPlayer : public AnimationPlayer
{
    COMPONENT(ClipPlayer)

    AnimatorControllerPtr clips;
    void Play(Name clip);
    Moment Now() const override { return {m_current, m_time}; }

protected:
    void Advance(float seconds) override;

private:
    const AnimationClip* m_current = nullptr;
    float m_time = 0;
};

// On a model that stands on a stage and has such a player: now this, now that. Without clips it goes.
class AutoPlayAnimations : public Component
{
    COMPONENT(AutoPlayAnimations)
    float interval = 5; // seconds

protected:
    void Created() override;
    void Update() override;

private:
    Ref<ClipPlayer> m_anim;
    double m_nextPlayTime = 0;
};

} // namespace kelmor
