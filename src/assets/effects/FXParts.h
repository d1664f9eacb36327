#pragma once

#include "engine/Camera.h"
#include "engine/Material.h"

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

// A material that moves by itself, such as a band of light that scrolls: these of its numbers stand still with the battle.
class FXMatWatcher : public Component
{
    COMPONENT(FXMatWatcher)
    struct MaterialPropertyCfg
    {
        std::string name;
        float pausedValue = 0;
        using Members = MemberList<&MaterialPropertyCfg::name, &MaterialPropertyCfg::pausedValue>;
    };
    std::vector<MaterialPropertyCfg> properties{{"_XSpeed"}, {"_YSpeed"}};
    void Pause();
    void Unpause();

private:
    std::vector<std::pair<MaterialKey, float>> m_originals; // while it is paused
};

// A part of a character's model that is always there. Statues and previews show only some of them.
class StaticFx : public Component
{
    COMPONENT(StaticFx)
    bool visibleOnStatue = false, visibleOnPreview = false;

protected:
    void Created() override;
};

// Faces the camera: its own, or the main one.
class FXBillboard : public Component
{
    COMPONENT(FXBillboard)
    Ref<Camera> facingCamera;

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
