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

// Base for tweens that are defined in layouts. They change between two values and can be played forwards and backwards. They
// only run while active and enabled. With the style Once, a tweener disables itself at the end.
//     panelTween->PlayBackward().Then(*this, &Self::Closed);
class Tweener : public Component
{
    COMPONENT(Tweener)

    float duration = 1;
    float delay = 0;
    Ease ease = Ease::Linear;
    Curve curve; // used instead of the ease if set; both axes from 0 to 1
    TweenStyle style = TweenStyle::Once;
    bool followsTimeScale = true;

    // From the current value.
    Tweener& PlayForward() { return Play(true); }
    Tweener& PlayBackward() { return Play(false); }
    Tweener& Play(bool forward);
    Tweener& ToStart() { return SetShare(0); }
    Tweener& SetShare(float share); // fraction of the time

    Event<> onFinished; // raised at the end in either direction
    // Calls a method at the end of the current run. Playing again cancels it.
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
    std::uint32_t m_begunIn = 0; // frame number; time passes from the next frame on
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
    Vec3 from{0}, to{0}; // in degrees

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

// Moves, rotates and scales an object from the place of one object to that of another.
class PlaceTween : public Tweener
{
    COMPONENT(PlaceTween)
    Ref<Object> from, to;

private:
    void Apply(float share) override;
};

} // namespace kelmor
