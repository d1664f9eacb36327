#pragma once

#include "battle/show/camera/Modules.h"
#include "engine/Renderer.h"

#include <vector>

// Close-ups of heroes during their active ability.
namespace kelmor
{

struct CloseUp
{
    Ref<Object> focusObject; // the casting hero
    Vec3 focusPoint{0};      // the centre of the hero
    float focusPointOffset = 0;
    float distance = 12, startingDistance = 30;
    float duration = 1;                     // seconds
    Vec3 blowPoint{0};                      // the centre of the hero's targets
    float blowDistance = 0;                 // camera distance that shows all targets; 0: there are none
    std::vector<Ref<Object>> renderObjects; // the objects that stay visible: the hero and the targets
    std::function<void()> onCameraControlDone;
};

class CombatCameraModulePresentationBase : public CombatCameraModuleBase
{
public:
    using CombatCameraModuleBase::CombatCameraModuleBase;
    virtual void SetPresentation(CloseUp closeUp) = 0;
    virtual void FinishPresentation() {} // the ability needs it no longer
    // Called once, when the close-up is over.
    void SetOwner(std::function<void()> owner) { m_closeUp.onCameraControlDone = std::move(owner); }
    std::function<void()> TakeOwner() { return std::exchange(m_closeUp.onCameraControlDone, nullptr); }

protected:
    CloseUp m_closeUp;
};

// Shows only the casting hero and the targets before a black background. The camera moves close to the hero and swings round
// it. When the ability takes effect it looks at the targets; then it returns to its previous position.
class CombatCameraModulePresentationHero : public CombatCameraModulePresentationBase
{
public:
    CombatCameraModulePresentationHero(CameraPose& pose, Camera& camera);
    void SetPresentation(CloseUp closeUp) override;
    void FinishPresentation() override { m_active = false; }
    void ShowBlow();
    void OnActivate() override;
    void OnDeactivate() override;
    void Update(float seconds) override;
    bool IsFinished() const override { return !m_active && m_done; }

private:
    void Swing(float& current, float target, const Vec3& axis);
    Ref<Camera> m_camera;
    struct Before // the close-up
    {
        CameraPose pose;
        LayerMask layers = 0;
        Camera::Clear clear{};
        Color background;
    };
    std::optional<Before> m_before;
    std::vector<std::pair<Ref<Object>, int>> m_renderObjectLayers; // as they were
    CombatCameraModuleTransition m_return;
    struct Progress
    {
        float value = 0, speed = 0;
        void Step(float time, float seconds) { value = Smooth(value, 1.0f, speed, time, seconds); }
    };
    Progress m_pan, m_zoom, m_rotation, m_blow;
    Vec3 m_startingTarget{0}, m_focus{0}, m_target{0};
    float m_horizAngleTarget = 0, m_currentHAngle = 0, m_currentVAngle = 0, m_left = 0;
    bool m_active = false, m_strikes = false, m_returns = false, m_done = false;
};

// For enemies: moves only a little nearer, and darkens the picture for a while.
class CombatCameraModulePresentationEnemy : public CombatCameraModulePresentationBase
{
public:
    CombatCameraModulePresentationEnemy(CameraPose& pose, Camera& camera);
    void SetPresentation(CloseUp closeUp) override;
    void OnDeactivate() override;
    void Update(float seconds) override;
    bool IsFinished() const override { return m_closeUp.duration <= 0; }

private:
    Ref<ScreenOverlay> m_overlay;
    CameraDampVector3 m_dampCameraPosition;
    float m_fadeTime = 0;
};

} // namespace kelmor
