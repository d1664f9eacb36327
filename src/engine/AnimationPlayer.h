#pragma once

#include "engine/AnimatorController.h"
#include "engine/Component.h"

namespace kelmor
{

// Advances in the animation step of each frame, visible or not. Players advance in the order in which they were enabled.
class AnimationPlayer : public Component
{
    PLAIN_COMPONENT(AnimationPlayer)

    // At this speed or below, the animation is stopped: no time passes and no event is raised.
    static constexpr float kStopped = 0.00001f;

    struct Moment
    {
        const AnimationClip* clip = nullptr;
        float time = 0;
    };
    virtual Moment Now() const = 0; // what is displayed

protected:
    virtual void Advance(float seconds) = 0;
    void Enabled() override;
    void Disabled() override;
    static void Announce(Object& model, const AnimationClip::Event& event);

private:
    static void AdvanceAll();
};

// The common interface of everything that animates a model. Unknown names are ignored; reading them gives false or 0.
class AnimationDriver
{
public:
    virtual ~AnimationDriver() = default;
    virtual float Speed() const = 0;
    virtual void SetSpeed(float speed) = 0;
    virtual bool IsState(Name state, int layer) const = 0;
    virtual void SetTrigger(Name trigger) = 0;
    virtual void ResetTrigger(Name trigger) = 0;
    virtual void SetBool(Name flag, bool value) = 0;
    virtual bool GetBool(Name flag) const = 0;
    virtual void SetFloat(Name number, float value) = 0;
    virtual float GetFloat(Name number) const = 0;
    virtual std::string Diagnosis() const = 0;
    virtual int Precedence() const = 0; // if an object has several drivers, the lowest one animates the model
};

} // namespace kelmor
