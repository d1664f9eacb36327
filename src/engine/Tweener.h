#pragma once

#include "engine/Curve.h"
#include "engine/Easing.h"
#include "engine/Object.h"

namespace kelmor
{

enum class TweenStyle
{
    Once,
    Loop,
    PingPong
};

// Tweens that stand in a layout, from one value to another, and are played forward and back. They run only while active
// and enabled; one with the style Once switches itself off at its end.
//     panelTween->PlayBackward().Then(*this, &Self::Closed);
class Tweener : public Component
{
    COMPONENT(Tweener)

    float duration = 1;
    float delay = 0;
    Ease ease = Ease::Linear;
    Curve curve; // instead of the ease: the share of the way over the share of the time
    TweenStyle style = TweenStyle::Once;
    bool followsTimeScale = true;

    // From where it stands.
    Tweener& PlayForward() { return Play(true); }
    Tweener& PlayBackward() { return Play(false); }
    Tweener& Play(bool forward);
    Tweener& ToStart() { return SetShare(0); }
    Tweener& SetShare(float share); // of the time
    float Share() const { return m_share; }

    Event<> onFinished; // at the end of a run in either direction
    // For this run only: playing again drops it.
    template <class Listener, class Call>
    void Then(Listener& listener, Call call)
    {
        m_then.push_back(Callback<>(listener, Method<>(call)));
    }

protected:
    void Enabled() override;

private:
    virtual void Apply(float share) = 0;
    static void StepAll();
    void Begin();
    void Step();
    void Finish();

    float m_share = 0;
    float m_wait = 0;
    std::uint32_t m_begunIn = 0; // the frame: time passes from the next one on
    bool m_forward = true;
    bool m_isListed = false;
    std::vector<Callback<>> m_then;
};

class PositionTween : public Tweener
{
    COMPONENT(PositionTween)
    Vec3 from{0}, to{0};

private:
    void Apply(float share) override;
};

class RotationTween : public Tweener
{
    COMPONENT(RotationTween)
    Vec3 from{0}, to{0}; // angles

private:
    void Apply(float share) override;
};

class ScaleTween : public Tweener
{
    COMPONENT(ScaleTween)
    Vec3 from{1}, to{1};

private:
    void Apply(float share) override;
};

// From one object's place, turn and scale to another's.
class PlaceTween : public Tweener
{
    COMPONENT(PlaceTween)
    Ref<Object> from, to;

private:
    void Apply(float share) override;
};

} // namespace kelmor
