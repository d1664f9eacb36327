#pragma once

#include "engine/Camera.h"
#include "engine/CameraDamp.h"
#include "engine/CameraPathAnimator.h"

#include <functional>

// The modules of the battle's camera. CombatCameraControl activates one at a time.
namespace kelmor
{

using CameraPose = CameraPath::View; // position, target and field of view

class CombatCameraModuleBase
{
public:
    explicit CombatCameraModuleBase(CameraPose& pose) : m_pose(pose) {}
    virtual ~CombatCameraModuleBase() = default;
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}
    virtual void PanCamera(Vec2 /*movement*/) {} // the finger's movement on the ground: to the right, and away from the camera
    virtual void ZoomCamera(float /*distance*/) {}
    virtual void Update(float seconds) = 0; // never 0, but for the free view
    virtual bool IsFinished() const { return false; }

protected:
    CameraPose& m_pose; // the shared one, without any shaking
};

// The view of the fight from above. The player can move and zoom it; it moves back when the armies are far apart.
class CombatCameraModuleNormal : public CombatCameraModuleBase
{
public:
    using CombatCameraModuleBase::CombatCameraModuleBase;
    void SetLimits(float zoomMin, float zoomMax, float angleMin, float angleMax);
    void SetBounds(const Rect& bounds) { m_dampTargetPoint.SetLimit(bounds); } // of that point: world x and z
    void SetView(float rotation, float fov);
    void SetStartingValues(float distance, const Vec3& target);
    void SetStartingDistance(float distance); // unless the player has zoomed
    void SetTargetPoint(const Vec3& point);

    // The distance from which all armies can be seen.
    void ResetBattleDistance();     // no matter
    void NormalizeBattleDistance(); // begins from here; from now on it alone decides, unless the player has zoomed
    void SetBattleDistance(float distance, bool fast); // only while it is this module's turn

    CameraPose TargetPose() const; // where it will come to rest
    float GetCurrentDistance() const { return std::max(m_dampDistance.GetValue(), m_dampBattleDistance.GetValue()); }
    float GetTargetZoom() const { return m_dampDistance.GetTarget(); }
    void AlignCamera();

    void OnActivate() override;
    void OnDeactivate() override { m_active = false; }
    void PanCamera(Vec2 movement) override;
    void ZoomCamera(float distance) override;
    void Update(float seconds) override;

private:
    CameraPose PoseAt(const Vec3& target, float zoomRatio, float distance) const;
    CameraDampVector3 m_dampTargetPoint;
    CameraDampFloat m_dampDistance{0.1f}, m_dampBattleDistance{0.1f};
    float m_rotation = 0, m_fov = 45, m_angleMin = 30, m_angleMax = 30;
    float m_nearest = 0;
    bool m_active = false, m_isZoomed = false;
};

// Moves the camera from one view to another.
class CombatCameraModuleTransition : public CombatCameraModuleBase
{
public:
    using CombatCameraModuleBase::CombatCameraModuleBase;
    void SetTransition(const CameraPose& to, float seconds);
    void Update(float seconds) override;
    bool IsFinished() const override { return m_complete; }

private:
    CameraPose m_from, m_to;
    float m_time = 0.5f, m_lerpPos = 0, m_lerpDampV = 0;
    bool m_complete = false;
};

// A flight over the field before the fight, along a path of the scene. When the player moves the camera, the flight speeds up,
// and the player controls its target.
class CombatCameraModuleWalk : public CombatCameraModuleBase
{
public:
    CombatCameraModuleWalk(CameraPose& pose, Object* parent);
    // False if there is no such path. The flight ends at `overrideEndPoint`, not at the path's end. Both functions are called
    // once: `onWalkEnd` at the end, `onWalkAlmostDone` half-way or when the player moves the camera.
    bool BeginWalk(std::string_view name, const Vec3& overrideEndPoint, std::function<void()> onWalkEnd,
                   std::function<void()> onWalkAlmostDone);
    void SetBounds(const Rect& bounds) { m_dampTargetPoint.SetLimit(bounds); }
    void SetEnd(const Vec3& place);           // another end of the present flight, or the place after it
    void SetComplete() { m_complete = true; } // the fight begins

    void OnActivate() override { m_complete = false; }
    void OnDeactivate() override;
    void PanCamera(Vec2 movement) override;
    void Update(float seconds) override;
    bool IsFinished() const override { return m_complete; }

private:
    void ReleaseWalker();
    void AccelerateWalk();
    void TellAlmostDone();
    Ref<Object> m_walkObj; // what the path moves
    Ref<CameraPathAnimator> m_walker;
    std::function<void()> m_onWalkEnd, m_onWalkAlmostDone;
    CameraDampVector3 m_dampTargetPoint;
    std::optional<Vec3> m_originalEndPoint;
    bool m_complete = false, m_accelerating = false, m_panning = false;
};

// The winner: the camera moves down to the hero, round to the face, and then slowly a little way back.
class CombatCameraModuleWinners : public CombatCameraModuleBase
{
public:
    using CombatCameraModuleBase::CombatCameraModuleBase;
    struct View
    {
        Vec3 target{0};
        Quat rotation{1, 0, 0, 0};
        float distance = 0;
    };
    // `distance`: how far ahead the camera looks now. `drift`: degrees that it turns afterwards.
    void SetView(const View& to, float distance, float drift);
    void Update(float seconds) override;

private:
    View m_from, m_to;
    float m_since = 0, m_drift = 0;
};

// Controlled by keys, also while the game is paused: W, A, S, D, E, C and the arrow keys.
class CombatCameraModuleMarketing : public CombatCameraModuleBase
{
public:
    using CombatCameraModuleBase::CombatCameraModuleBase;
    void OnActivate() override;
    void Update(float seconds) override;

private:
    void KeyProcess(float seconds);
    CameraDampVector3 m_dampPosition, m_dampRotation;
    double m_since = 0; // real seconds
};

} // namespace kelmor
