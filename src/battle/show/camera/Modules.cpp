#include "battle/show/camera/Modules.h"

#include "battle/show/CameraPathMgr.h"
#include "battle/show/camera/CameraInfo.h"
#include "config/SceneTools.h"
#include "engine/Engine.h"
#include "engine/Geometry.h"
#include "engine/Input.h"
#include "engine/Log.h"

#include <cmath>

namespace kelmor
{
namespace
{
using DampSpeed = CameraDampBase::DampSpeed;

Vec3 Flat(const Vec3& direction) { return Direction(Vec3(direction.x, 0, direction.z)); }

// The distance on the ground to the point at the centre of the view. None if the camera looks horizontally.
std::optional<float> ReachOf(float height, float pitch)
{
    const float slope = std::tan(glm::radians(pitch));
    return slope > 0.02f ? std::optional(height / slope) : std::nullopt;
}
} // namespace

// ---- the normal view

void CombatCameraModuleNormal::SetLimits(float zoomMin, float zoomMax, float angleMin, float angleMax)
{
    m_dampDistance.SetLimits(zoomMin, zoomMax);
    m_nearest = zoomMin;
    m_angleMin = angleMin;
    m_angleMax = angleMax;
}

void CombatCameraModuleNormal::SetView(float rotation, float fov)
{
    m_rotation = rotation;
    m_fov = fov;
}

void CombatCameraModuleNormal::SetStartingValues(float distance, const Vec3& target)
{
    m_dampTargetPoint.SetCurrent(target);
    m_dampDistance.SetCurrent(distance);
    m_isZoomed = false;
    ResetBattleDistance();
}

void CombatCameraModuleNormal::SetStartingDistance(float distance)
{
    if (!m_isZoomed) m_dampDistance.SetTarget(distance, DampSpeed::Medium);
}

void CombatCameraModuleNormal::SetTargetPoint(const Vec3& point) { m_dampTargetPoint.SetTarget(point, DampSpeed::Medium); }

void CombatCameraModuleNormal::ResetBattleDistance() { m_dampBattleDistance.SetCurrent(0); }
void CombatCameraModuleNormal::NormalizeBattleDistance()
{
    m_dampBattleDistance.SetCurrent(m_dampDistance.GetValue());
    if (!m_isZoomed) m_dampDistance.SetTarget(m_nearest, DampSpeed::Medium);
}
void CombatCameraModuleNormal::SetBattleDistance(float distance, bool fast)
{
    const bool comesNearer = distance < m_dampBattleDistance.GetValue();
    if (m_active) m_dampBattleDistance.SetTarget(distance, fast || comesNearer ? DampSpeed::Medium : DampSpeed::Slow);
}

CameraPose CombatCameraModuleNormal::PoseAt(const Vec3& target, float zoomRatio, float distance) const
{
    const Quat turn = TurnOf({Blend(m_angleMin, m_angleMax, zoomRatio), m_rotation, 0});
    return {target - turn * kForward * distance, turn, m_fov};
}

CameraPose CombatCameraModuleNormal::TargetPose() const
{
    return PoseAt(m_dampTargetPoint.GetTarget(), m_dampDistance.GetTargetRatio(),
                  std::max(m_dampDistance.GetTarget(), m_dampBattleDistance.GetTarget()));
}

void CombatCameraModuleNormal::AlignCamera()
{
    m_pose = PoseAt(m_dampTargetPoint.GetValue(), m_dampDistance.GetRatio(), GetCurrentDistance());
}

// Begins where the camera is, so that it doesn't leap after a transition, and glides on to the target.
void CombatCameraModuleNormal::OnActivate()
{
    m_active = true;
    m_dampDistance.SetCurrent(m_dampDistance.GetTarget());
    m_dampBattleDistance.SetCurrent(m_dampBattleDistance.GetTarget());
    const Vec3 target = m_dampTargetPoint.GetTarget();
    m_dampTargetPoint.SetCurrent(m_pose.position + m_pose.rotation * kForward * GetCurrentDistance());
    m_dampTargetPoint.SetTarget(target, DampSpeed::Medium);
}

void CombatCameraModuleNormal::PanCamera(Vec2 movement)
{
    m_dampTargetPoint.AddTarget(TurnAbout(kUp, m_rotation) * Vec3(movement.x, 0, movement.y), DampSpeed::Fast);
}

void CombatCameraModuleNormal::ZoomCamera(float distance)
{
    m_isZoomed = true;
    m_dampDistance.AddTarget(distance, DampSpeed::Fast);
}

void CombatCameraModuleNormal::Update(float seconds)
{
    m_dampDistance.UpdateValue(seconds);
    m_dampTargetPoint.UpdateValue(seconds);
    m_dampBattleDistance.UpdateValue(seconds);
    AlignCamera();
}

// ---- in between

void CombatCameraModuleTransition::SetTransition(const CameraPose& to, float seconds)
{
    m_from = m_pose;
    m_to = to;
    m_time = seconds;
    m_lerpPos = m_lerpDampV = 0;
    m_complete = false;
}

// Aims beyond the end, because smoothing would never quite reach it.
void CombatCameraModuleTransition::Update(float seconds)
{
    m_lerpPos = std::clamp(Smooth(m_lerpPos, 1.05f, m_lerpDampV, m_time, seconds), 0.0f, 1.0f);
    m_pose = CameraPath::Between(m_from, m_to, m_lerpPos);
    m_complete = m_lerpPos >= 1;
}

// ---- over the field

CombatCameraModuleWalk::CombatCameraModuleWalk(CameraPose& pose, Object* parent)
    : CombatCameraModuleBase(pose), m_walkObj(Object::Make("Flyover Object", parent))
{}

bool CombatCameraModuleWalk::BeginWalk(std::string_view name, const Vec3& overrideEndPoint, std::function<void()> onWalkEnd,
                                       std::function<void()> onWalkAlmostDone)
{
    ReleaseWalker();
    CameraPathAnimator* path = CameraPathMgr::GetAnimPath(name);
    if (!path) {
        LogError("Faile to find CameraPath \"{}\"!", name);
        return false;
    }
    const CameraDeployInfo info = CameraInfo::GetDeployInfo();
    m_walker = path;
    m_onWalkEnd = std::move(onWalkEnd);
    m_onWalkAlmostDone = std::move(onWalkAlmostDone);
    m_accelerating = m_panning = false;
    path->GetObject().SetActive(true);
    path->animationObject = m_walkObj;
    path->pathSpeed = info.FlyOverSpeed;
    m_originalEndPoint = path->PointPosition(path->NumberOfPoints());
    path->SetPointPosition(path->NumberOfPoints(), overrideEndPoint);
    path->Seek(0);
    path->Play();
    m_pose.fieldOfView = info.FOV;
    return true;
}

void CombatCameraModuleWalk::SetEnd(const Vec3& place)
{
    if (m_walker)
        m_walker->SetPointPosition(m_walker->NumberOfPoints(), place);
    else if (m_walkObj)
        m_walkObj->SetPosition(place);
}

void CombatCameraModuleWalk::ReleaseWalker()
{
    if (m_walker && m_originalEndPoint) m_walker->SetPointPosition(m_walker->NumberOfPoints(), *m_originalEndPoint);
    m_originalEndPoint.reset();
    m_walker = nullptr;
}

void CombatCameraModuleWalk::TellAlmostDone()
{
    if (const auto tell = std::exchange(m_onWalkAlmostDone, nullptr)) tell();
}

void CombatCameraModuleWalk::AccelerateWalk()
{
    if (std::exchange(m_accelerating, true)) return;
    TellAlmostDone();
    if (m_walker) m_walker->pathSpeed *= 3;
}

void CombatCameraModuleWalk::OnDeactivate()
{
    m_complete = false;
    ReleaseWalker();
    m_onWalkEnd = m_onWalkAlmostDone = nullptr;
}

void CombatCameraModuleWalk::PanCamera(Vec2 movement)
{
    const float pitch = AnglesOf(m_pose.rotation).x, ground = KUtility::SampleTerrainHeight(m_pose.position);
    const auto reach = ReachOf(m_pose.position.y - ground, pitch);
    if (!reach) return;
    if (!m_panning) {
        const Vec3 below(m_pose.position.x, ground, m_pose.position.z);
        m_dampTargetPoint.SetCurrent(below + Flat(m_pose.rotation * kForward) * *reach);
        m_panning = true;
        AccelerateWalk();
    }
    constexpr float kStep = 20; // the speed increases with the height, in whole steps
    movement *= std::max(1.0f, std::floor(m_pose.position.y / kStep));
    const float yaw = AnglesOf(m_pose.rotation).y;
    m_dampTargetPoint.AddTarget(TurnAbout(kUp, yaw) * Vec3(movement.x, 0, movement.y), DampSpeed::Fast);
}

// The path determines height and direction, the player only the target.
void CombatCameraModuleWalk::Update(float seconds)
{
    if (m_walker && m_walker->Percentage() > 0.5f) TellAlmostDone();
    if (m_walker && !m_walker->IsPlaying()) {
        ReleaseWalker();
        if (const auto tell = std::exchange(m_onWalkEnd, nullptr)) tell();
    }
    if (!m_walkObj) return;
    m_pose.rotation = m_walkObj->Rotation();
    m_pose.position = m_walkObj->Position();
    if (!m_panning) return;
    m_dampTargetPoint.UpdateValue(seconds);
    const Vec3 place = m_dampTargetPoint.GetValue();
    const auto reach = ReachOf(m_pose.position.y - place.y, AnglesOf(m_pose.rotation).x);
    if (!reach) return;
    const Vec3 behind = place - Flat(m_pose.rotation * kForward) * *reach;
    m_pose.position = {behind.x, m_pose.position.y, behind.z};
}

// ---- over the winners

void CombatCameraModuleWinners::SetView(const View& to, float distance, float drift)
{
    m_from = {m_pose.position + m_pose.rotation * kForward * distance, m_pose.rotation, distance};
    m_to = to;
    m_drift = drift;
    m_since = 0;
}

void CombatCameraModuleWinners::Update(float seconds)
{
    constexpr float kWay = 1.6f, kDrifts = 5; // seconds
    m_since += seconds;
    const float way = std::min(m_since / kWay, 1.0f), share = way * way * (3 - 2 * way);
    const float distance = std::lerp(m_from.distance, m_to.distance, share);
    m_pose.rotation =
        TurnAbout(kUp, m_drift * (1 - std::exp(-m_since / kDrifts))) * Blend(m_from.rotation, m_to.rotation, share);
    m_pose.position = Blend(m_from.target, m_to.target, share) - m_pose.rotation * kForward * distance;
}

// ---- by keys

void CombatCameraModuleMarketing::OnActivate()
{
    m_dampPosition.SetCurrent(m_pose.position);
    m_dampRotation.SetCurrent(AnglesOf(m_pose.rotation));
    m_since = Clock::Real();
}

void CombatCameraModuleMarketing::Update(float)
{
    const auto seconds = static_cast<float>(Clock::Real() - std::exchange(m_since, Clock::Real()));
    KeyProcess(seconds);
    m_dampPosition.UpdateValue(seconds);
    m_dampRotation.UpdateValue(seconds);
    m_pose.position = m_dampPosition.GetValue();
    m_pose.rotation = TurnOf(m_dampRotation.GetValue());
}

void CombatCameraModuleMarketing::KeyProcess(float seconds)
{
    if (Input::IsDown(Key::Control)) return;
    const float step = seconds * 10; // units, or degrees
    const Vec3 ahead = Flat(m_pose.rotation * kForward) * step, right = Flat(m_pose.rotation * kRight) * step;
    const struct
    {
        Key key;
        Vec3 movement, turn;
    } keys[]{
        {Key('W'), ahead, {}},          {Key('S'), -ahead, {}},         {Key('A'), -right, {}},
        {Key('D'), right, {}},          {Key::Up, {}, {-step, 0, 0}},   {Key::Down, {}, {step, 0, 0}},
        {Key::Left, {}, {0, -step, 0}}, {Key::Right, {}, {0, step, 0}}, {Key('E'), {0, step, 0}, {}},
        {Key('C'), {0, -step, 0}, {}},
    };
    for (const auto& [key, movement, turn] : keys) {
        if (!Input::IsDown(key)) continue;
        m_dampPosition.AddTarget(movement, DampSpeed::MediumFast);
        m_dampRotation.AddTarget(turn, DampSpeed::MediumFast);
        return;
    }
}

} // namespace kelmor
