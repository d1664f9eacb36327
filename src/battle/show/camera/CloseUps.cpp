#include "battle/show/camera/CloseUps.h"

#include "battle/Battlefield.h"
#include "collection/abilities/AbilityFXPacks.h"
#include "engine/Geometry.h"
#include "engine/Log.h"

namespace kelmor
{
namespace
{
constexpr float kPanIn = 0.25f, kZoomIn = 0.5f, kRotateIn = 0.5f, kTurnIn = 0.25f, kReturn = 0.5f; // seconds
constexpr float kAside = 45, kBelow = 8;                                                           // degrees of the swing
const char* const kLayer = "AbilityPresentation";
Vec3 Flat(const Vec3& direction) { return Direction(Vec3(direction.x, 0, direction.z)); }
} // namespace

// ---- all black but for them

CombatCameraModulePresentationHero::CombatCameraModulePresentationHero(CameraPose& pose, Camera& camera)
    : CombatCameraModulePresentationBase(pose), m_camera(camera), m_return(pose)
{}

void CombatCameraModulePresentationHero::SetPresentation(CloseUp closeUp)
{
    m_closeUp = std::move(closeUp);
    m_active = true;
    m_strikes = m_returns = m_done = false;
    m_left = m_closeUp.duration;
    m_pan = m_zoom = m_rotation = m_blow = {};
    m_currentHAngle = m_currentVAngle = 0;
    const Vec3 ahead = m_pose.rotation * kForward;
    m_startingTarget = m_target = m_pose.position + ahead * m_closeUp.startingDistance;

    // Leaves room beside the hero for the enemies in front, unless the camera is behind or in front of the hero.
    float offset = std::max(m_closeUp.focusPointOffset, AbilityDataFXPack::k_minOffset);
    m_horizAngleTarget = kAside;
    if (const Object* focus = m_closeUp.focusObject.Get()) {
        const Vec3 facing = Flat(focus->Rotation() * kForward);
        if (IntoFrame(focus->ToWorld(), m_pose.position).x < 0) offset = -offset;
        offset *= std::abs(glm::cross(Flat(ahead), facing).y);
        if (glm::cross(Flat(TurnAbout(kUp, -20) * ahead), facing).y < 0) m_horizAngleTarget = -kAside;
    }
    m_focus = m_closeUp.focusPoint + Battlefield::GetMarchDirection(proto::TEAM_FRIEND) * offset;
}

void CombatCameraModulePresentationHero::ShowBlow()
{
    constexpr float kWatched = 0.9f; // seconds: some blows fly
    if (m_closeUp.blowDistance <= 0 || m_returns) return;
    m_strikes = true;
    m_left = std::max(m_left, kWatched);
}

void CombatCameraModulePresentationHero::OnActivate()
{
    if (!m_camera) return;
    m_before = {m_pose, m_camera->layers, m_camera->clear, m_camera->background};
    const int layer = LayerNumber(kLayer);
    m_camera->layers = LayerMask(1) << layer;
    m_camera->clear = Camera::Clear::Plain;
    m_camera->background = kBlack;
    for (const Ref<Object>& object : m_closeUp.renderObjects) {
        if (!object || object->Layer() == layer) continue; // one of them twice
        m_renderObjectLayers.emplace_back(object, object->Layer());
        object->SetLayerOfTree(layer);
    }
}

void CombatCameraModulePresentationHero::OnDeactivate()
{
    if (m_camera && m_before) {
        m_camera->layers = m_before->layers;
        m_camera->clear = m_before->clear;
        m_camera->background = m_before->background;
    }
    m_before.reset();
    for (const auto& [object, layer] : std::exchange(m_renderObjectLayers, {}))
        object ? object->SetLayerOfTree(layer) : LogWarning("Attempt to restore render layer of deleted object.");
}

void CombatCameraModulePresentationHero::Swing(float& current, float target, const Vec3& axis)
{
    const float next = target * m_rotation.value;
    const Quat turn = TurnAbout(axis, -(next - std::exchange(current, next)));
    m_pose.position = m_target + turn * (m_pose.position - m_target);
    m_pose.rotation = turn * m_pose.rotation;
}

void CombatCameraModulePresentationHero::Update(float seconds)
{
    m_left -= seconds;
    if (m_returns) {
        if (!m_done) m_return.Update(seconds);
        m_done = m_return.IsFinished();
        return;
    }
    m_pan.Step(kPanIn, seconds);
    m_zoom.Step(kZoomIn, seconds);
    m_rotation.Step(kRotateIn, seconds);
    if (m_strikes) m_blow.Step(kTurnIn, seconds);
    m_target = Blend(Blend(m_startingTarget, m_focus, m_pan.value), m_closeUp.blowPoint, m_blow.value);
    const float distance = std::lerp(std::lerp(m_closeUp.startingDistance, m_closeUp.distance, m_zoom.value),
                                     m_closeUp.blowDistance, m_blow.value);
    m_pose.position = m_target - m_pose.rotation * kForward * distance;
    Swing(m_currentHAngle, m_horizAngleTarget, kUp);
    Swing(m_currentVAngle, kBelow, m_pose.rotation * kRight);
    if (m_left > 0 || !m_before) return;
    m_returns = true;
    m_return.SetTransition(m_before->pose, kReturn);
    OnDeactivate(); // the whole field is visible again during the way back
}

// ---- a little nearer

CombatCameraModulePresentationEnemy::CombatCameraModulePresentationEnemy(CameraPose& pose, Camera& camera)
    : CombatCameraModulePresentationBase(pose), m_overlay(camera.GetObject().GetOrAdd<ScreenOverlay>())
{
    m_overlay->blend = ScreenOverlay::Blend::Multiply;
    m_overlay->color = Color::Hex(0x7C80A8);
}

void CombatCameraModulePresentationEnemy::OnDeactivate()
{
    if (m_overlay) m_overlay->strength = 0;
}

void CombatCameraModulePresentationEnemy::SetPresentation(CloseUp closeUp)
{
    m_closeUp = std::move(closeUp);
    m_dampCameraPosition.SetCurrent(m_pose.position);
    m_fadeTime = m_closeUp.duration / 4;
}

void CombatCameraModulePresentationEnemy::Update(float seconds)
{
    constexpr float kTransitionTime = 0.625f;
    m_closeUp.duration -= seconds;
    m_overlay->strength = std::min(m_overlay->strength + seconds / std::max(m_fadeTime, 0.01f), 1.0f);
    const Vec3 ahead = m_pose.rotation * kForward;
    m_dampCameraPosition.SetTarget(m_closeUp.focusPoint - ahead * m_closeUp.distance, kTransitionTime);
    m_dampCameraPosition.UpdateValue(seconds);
    m_pose.position = m_dampCameraPosition.GetValue();
}

} // namespace kelmor
