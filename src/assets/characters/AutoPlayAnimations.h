#pragma once

#include "engine/AnimationPlayer.h"
#include "engine/Object.h"

namespace kelmor
{

// Plays single clips without a controller.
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

// Plays random clips on a model on a stage that has a ClipPlayer. Removes itself if there are no clips.
class AutoPlayAnimations : public Component
{
    COMPONENT(AutoPlayAnimations)
    float interval = 5; // in seconds

protected:
    void Created() override;
    void Update() override;

private:
    Ref<ClipPlayer> m_anim;
    double m_nextPlayTime = 0;
};

} // namespace kelmor
