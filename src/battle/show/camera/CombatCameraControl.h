#pragma once

#include "battle/abilities/Ability.h"
#include "battle/flow/FieldCamera.h"
#include "battle/show/camera/CameraInfo.h"
#include "battle/show/camera/CloseUps.h"
#include "battle/show/camera/Framing.h"
#include "engine/Gestures.h"

#include <deque>

namespace kelmor
{

// The battle's camera. One module controls it at a time; when it is finished, the next one in the queue takes over, and finally
// the normal view, with a smooth transition. The normal view follows the armies until the player moves it.
class CombatCameraControl : public GestureListener, public IAbilityCamera, public IFieldCamera
{
    PLAIN_COMPONENT(CombatCameraControl)
    static void Watch();                    // on the scene's main camera
    static CombatCameraControl* Instance(); // null: there is no battlefield

    void SetNormalCamera(); // at once
    static void SetMarketingCamera();
    void SetNormalBounds(const Rect& ground); // where the views may look: world x and z
    void SetDeployBounds(const Rect& ground);

    bool AutoCenterSuspend() const { return m_battleCenterSuspend; } // the player looks elsewhere
    void ResumeAutoCenter() { m_battleCenterSuspend = false; }

    // IFieldCamera
    bool BeginDeploy(Walk walk, std::function<void()> onWalkAlmostDone, std::function<void()> onWalkEnd) override;
    void EndDeploy() override;
    void ShowWinners(proto::Team team) override;

    // IAbilityCamera
    void Begin(ICombatObject& caster, const AbilityDataFXPack& look, const Targets& targets) override;
    void End(std::function<void()> whenOver) override;
    void Shake(ScreenShakeSize size) override;

    // True while an army is dragged: the camera then ignores the finger.
    inline static bool (*s_isMovingArmy)() = nullptr;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void LateUpdate() override;

private:
    void Switch(CombatCameraModuleBase& module);
    void MoveOn();
    void InitializeFromData();
    void ResetWatcher();
    void WatchArmies();
    void WatchSizeSoon();
    void EnableBattleSizeWatcher();
    void EnableBattleSizeFast();
    void FinishPresentation();
    void Apply();
    void OnSwipe(const Gesture& gesture);
    void OnPinch(const Gesture& gesture);

    Ref<Camera> m_camera;
    CameraPose m_pose;
    struct Modules;
    std::shared_ptr<Modules> m_modules;
    CombatCameraModuleBase* m_current = nullptr; // one of the modules
    std::deque<CombatCameraModuleBase*> m_queue; // of them
    Ref<Object> m_shaker;                        // its place is added to the camera's
    CameraAspect m_aspect{};                     // of the screen for which the sheets were read
    Walk m_walk{};                               // the latest flight
    bool m_battleCenterSuspend = false, m_watchesSize = false, m_watchesFast = false;
};

} // namespace kelmor
