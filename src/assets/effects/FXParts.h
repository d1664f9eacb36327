#pragma once

#include "engine/Camera.h"
#include "engine/Material.h"

// Components for parts of effects.
namespace kelmor
{

// An animated part. When the effect ends, it plays its end animation. The last event of that animation ends the part.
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

// A particle emitter or trail that remains after its effect has ended, until its particles have disappeared. Effects with such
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

// A material that changes by itself, such as a moving band of light. These values are frozen while the battle is paused.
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
    std::vector<std::pair<MaterialKey, float>> m_originals; // while paused
};

// A permanent effect on a character's model. Statues and previews show only some of them.
class StaticFx : public Component
{
    COMPONENT(StaticFx)
    bool visibleOnStatue = false, visibleOnPreview = false;
};

// Turns the object towards its camera, or towards the main camera if it has none.
class FXBillboard : public Component
{
    COMPONENT(FXBillboard)
    Ref<Camera> facingCamera;

protected:
    void LateUpdate() override;
};

// Keeps the object at a fixed height above the ground, whatever it is attached to.
class FXSnapToGround : public Component
{
    COMPONENT(FXSnapToGround)
    float offset = 0;

protected:
    void LateUpdate() override;
};

} // namespace kelmor
