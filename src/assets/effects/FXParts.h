#pragma once

#include "engine/Object.h"

// Small parts of effects, for their templates.
namespace kelmor
{

// An animated part: told to end, it plays its end animation, whose last event says that it is over.
class FXAnimWatcher : public Component
{
    COMPONENT(FXAnimWatcher)
    bool Done() const { return m_isDone; }
    void FXEndEvent() { m_isDone = true; }
    void EndAnimator();
    void Pause();
    void Unpause();
    void Restart();

private:
    bool m_isDone = false;
};

// An emitter or trail that outlives its effect: it stays where it is until nothing of it flies any more. Effects with such
// parts aren't reusable.
class FXAnimPSCtrl : public Component
{
    PLAIN_COMPONENT(FXAnimPSCtrl)
    void Detach();

protected:
    void LateUpdate() override;

private:
    bool m_isDetached = false;
    double m_since = 0;
};

// Faces the camera.
class FXBillboard : public Component
{
    PLAIN_COMPONENT(FXBillboard)

protected:
    void LateUpdate() override;
};

// Stays so high above the ground, whatever it is tied to.
class FXSnapToGround : public Component
{
    COMPONENT(FXSnapToGround)
    float offset = 0;

protected:
    void LateUpdate() override;
};

} // namespace kelmor
