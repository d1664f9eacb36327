#pragma once

#include "engine/AnimationPlayer.h"
#include "engine/Object.h"

namespace kelmor
{

// Controls a model's animations, whether they come from a controller's states or from baked movements. If the model isn't
// animated, all calls are ignored.
//     static const Name kAttack{"AttackDefault"};
//     m_animator = AnimatorProxy(model);
//     m_animator.SetTrigger(kAttack);
// Events in the clips, such as "DEF_ExecuteEvent", are sent to the model's object as messages:
//     inline Message<> DEF_ExecuteEvent_{"DEF_ExecuteEvent"};     type.On(DEF_ExecuteEvent_, &Self::Strike);
class AnimatorProxy
{
public:
    AnimatorProxy() = default;
    explicit AnimatorProxy(const Object& model) { FindAnimator(model); }
    void FindAnimator(const Object& model); // searches the object and its descendants; animators added later aren't found
    bool IsValid() const { return static_cast<bool>(m_driver); }

    float Speed() const { return m_driver ? m_driver->Speed() : 0; }
    void SetSpeed(float speed) const
    {
        if (m_driver) m_driver->SetSpeed(speed);
    }
    bool IsState(Name state, int layer = 0) const { return m_driver && state && m_driver->IsState(state, layer); }
    void SetTrigger(Name trigger) const
    {
        if (m_driver) m_driver->SetTrigger(trigger);
    }
    void ResetTrigger(Name trigger) const
    {
        if (m_driver) m_driver->ResetTrigger(trigger);
    }
    void SetBool(Name flag, bool value) const
    {
        if (m_driver) m_driver->SetBool(flag, value);
    }
    bool GetBool(Name flag) const { return m_driver && m_driver->GetBool(flag); }
    void SetFloat(Name number, float value) const
    {
        if (m_driver) m_driver->SetFloat(number, value);
    }
    float GetFloat(Name number) const { return m_driver ? m_driver->GetFloat(number) : 0; }
    std::string DebugAnimatorState() const { return m_driver ? m_driver->Diagnosis() : "Animator is null - Error"; }

private:
    Ref<AnimationDriver> m_driver;
};

// Controls the animation speed of a fighter. The owner updates the flags and ratios and calls UpdateSpeed each frame.
class AnimatorSpeedControl
{
public:
    static constexpr float kPaused = 0.00001f;
    static constexpr float kNominalMoveSpeed = 6; // speed at which the walking animation looks right

    AnimatorSpeedControl() = default;
    explicit AnimatorSpeedControl(AnimatorProxy animator) : m_animator(animator) {}

    bool Pause = false;
    bool AbilityState = false, MoveState = false;
    float AbilitySpeedRatio = 1, MoveSpeedRatio = 1;
    float MoveSpeed() const { return MoveSpeedRatio * kNominalMoveSpeed; }
    void SetMoveSpeed(float speed) { MoveSpeedRatio = std::max(speed / kNominalMoveSpeed, 0.0f); }

    static float OfAbility(float ratio); // limited by the settings
    float Speed() const;
    void UpdateSpeed() const { m_animator.SetSpeed(Speed()); }

private:
    AnimatorProxy m_animator;
};

} // namespace kelmor
