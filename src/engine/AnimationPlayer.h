#pragma once

#include "engine/AnimatorController.h"
#include "engine/Component.h"

namespace kelmor
{

// What advances in the frame's animation step, whether anybody looks or not; in the order of being switched on.
class AnimationPlayer : public Component
{
    PLAIN_COMPONENT(AnimationPlayer)

    // Up to here it stands still: nothing happens and nothing ends.
    static constexpr float kStopped = 0.00001f;

    struct Moment
    {
        const AnimationClip* clip = nullptr;
        float time = 0;
    };
    virtual Moment Now() const = 0; // what its body shows

protected:
    virtual void Advance(float seconds) = 0;
    void Enabled() override;
    void Disabled() override;
    static void Announce(Object& model, const AnimationClip::Event& event);

private:
    static void AdvanceAll();
};

// Whatever moves a model takes the same orders. A name that it doesn't know is ignored, and reads as false or 0.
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
    virtual int Precedence() const = 0; // of several on one object the lowest drives the model
};

} // namespace kelmor
