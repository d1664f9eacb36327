#include "engine/Tweener.h"

#include "engine/Engine.h"
#include "engine/Geometry.h"

namespace kelmor
{
namespace
{
std::vector<Ref<Tweener>> s_playing;
}

void Tweener::Describe(Type<Self>& type)
{
    type.Fields<&Self::duration, &Self::delay, &Self::ease, &Self::curve, &Self::style, &Self::followsTimeScale>();
}
void PositionTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }
void RotationTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }
void ScaleTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }
void PlaceTween::Describe(Type<Self>& type) { type.Fields<&Self::from, &Self::to>(); }

Tweener& Tweener::Play(bool forward)
{
    m_then.clear();
    m_forward = forward;
    SetEnabled(true);
    Begin();
    return *this;
}

Tweener& Tweener::SetShare(float share)
{
    m_share = std::clamp(share, 0.0f, 1.0f);
    Apply(curve.IsEmpty() ? EaseAt(ease, m_share) : curve.At(m_share));
    return *this;
}

void Tweener::Enabled()
{
    Begin();
    if (m_isListed) return;
    m_isListed = true;
    s_playing.push_back(*this);
    Engine::AddToFrame(FrameStep::Tweens, &Tweener::StepAll);
}

void Tweener::Begin()
{
    m_wait = delay;
    m_begunIn = Clock::Frames();
}

void Tweener::StepAll()
{
    const std::size_t count = s_playing.size();
    for (std::size_t i = 0; i < count; ++i) {
        Tweener* tween = s_playing[i].Get();
        if (!tween || !tween->IsActive()) continue;
        try {
            tween->Step();
        } catch (...) {
            LogFailure(tween->Who());
        }
    }
    std::erase_if(s_playing, [](const Ref<Tweener>& tween) {
        if (tween && !tween->IsActive()) tween->m_isListed = false;
        return !tween || !tween->IsActive();
    });
}

void Tweener::Step()
{
    float step = m_begunIn == Clock::Frames() ? 0 : static_cast<float>(followsTimeScale ? Clock::Frame() : Clock::RealFrame());
    m_wait -= step;
    if (m_wait > 0) return;
    step = std::min(step, -m_wait);
    m_wait = 0;

    float share = m_share;
    if (duration > 0)
        share += m_forward ? step / duration : -step / duration;
    else
        share = m_forward ? 1 : 0;
    if (const bool ended = m_forward ? share >= 1 : share <= 0; !ended) {
        SetShare(share);
    } else if (style == TweenStyle::Loop) {
        SetShare(share - std::floor(share));
    } else if (style == TweenStyle::PingPong) {
        m_forward = !m_forward;
        SetShare(share > 1 ? 2 - share : -share);
    } else {
        SetShare(share);
        Finish();
    }
}

void Tweener::Finish()
{
    SetEnabled(false); // before the event, because a handler may play it again
    for (const Callback<>& then : std::exchange(m_then, {})) {
        try {
            then();
        } catch (...) {
            LogFailure(Who());
        }
    }
    onFinished();
}

void PositionTween::Apply(float share) { GetObject().SetLocalPosition(from + (to - from) * share); }
void RotationTween::Apply(float share) { GetObject().SetLocalRotation(TurnOf(from + (to - from) * share)); }
void ScaleTween::Apply(float share) { GetObject().SetLocalScale(from + (to - from) * share); }

void PlaceTween::Apply(float share)
{
    if (!from || !to) return;
    GetObject().SetPosition(from->Position() + (to->Position() - from->Position()) * share);
    GetObject().SetRotation(Blend(from->Rotation(), to->Rotation(), share));
    GetObject().SetLocalScale(from->LocalScale() + (to->LocalScale() - from->LocalScale()) * share);
}

} // namespace kelmor
