#include "modes/campaign/map/CampaignConfig.h"

#include "engine/Camera.h"
#include "engine/Geometry.h"
#include "engine/Log.h"
#include "engine/ui/UIRoot.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignRegion.h"

namespace kelmor
{

static Ref<CampaignConfig> s_config;

void CampaignConfig::Describe(Type<Self>& type)
{
    type.Fields<&Self::zoomLevels, &Self::chapters, &Self::camera_zoomin_ease_type, &Self::fieldOfView,
                &Self::zoom_in_visual_time, &Self::zoom_in_look_at_param, &Self::zoom_in_default_param, &Self::map>();
}

CampaignConfig* CampaignConfig::Instance() { return s_config.Get(); }
void CampaignConfig::Created()
{
    s_config = *this;
    Fit();
    On(UIRoot::OnScreenResized(), &Self::Fit);
}

// Keeps the visible width of a chapter on narrower screens.
void CampaignConfig::Fit()
{
    auto* camera = GetObject().Get<Camera>();
    if (!camera) return;
    constexpr float kUsual = 16.0f / 9;
    const float aspect = std::min(camera->Aspect(), kUsual);
    camera->fieldOfView = glm::degrees(2 * std::atan(std::tan(glm::radians(fieldOfView / 2)) * kUsual / aspect));
}

void CampaignConfig::SetCurrentLevel(int levelIndex)
{
    m_currentLevelIndex = std::clamp(levelIndex, 0, std::max(static_cast<int>(zoomLevels.size()) - 1, 0));
}

void CampaignConfig::SetBackground(int chapter, CampaignRegionBG* background)
{
    m_backgrounds.resize(chapters.size());
    m_backgrounds.at(static_cast<std::size_t>(chapter - 1)) = background;
}

void CampaignConfig::StopMoving()
{
    Tweens::StopAll(GetObject());
    m_backgroundIn.Stop();
}

void CampaignConfig::Place(const Vec3& position, const Quat& turn)
{
    GetObject().SetPosition(position);
    GetObject().SetRotation(turn);
}

// ---- into a chapter

CampaignConfig::PathUnion::PathUnion(const Vec3& from, const Quat& turn, const CameraPath& path)
    : m_from(from), m_fromRot(turn), m_path(const_cast<CameraPath&>(path))
{
    constexpr int kPieces = 16;
    float length = 0;
    for (int i = 0; i < kPieces; ++i)
        length += glm::distance(path.At(static_cast<float>(i) / kPieces).position,
                                path.At(static_cast<float>(i + 1) / kPieces).position);
    const float before = glm::distance(from, path.At(0).position);
    m_pre = before + length > 0 ? before / (before + length) : 0; // a path without length ends at once
}

CameraPath::View CampaignConfig::PathUnion::At(float share) const
{
    if (!m_path) return {m_from, m_fromRot};
    if (share >= m_pre) return m_path->At(m_pre < 1 ? (share - m_pre) / (1 - m_pre) : 1);
    CameraPath::View view = m_path->At(0);
    view.position = Blend(m_from, view.position, share / m_pre);
    view.rotation = Blend(m_fromRot, view.rotation, share / m_pre);
    return view;
}

void CampaignConfig::GetInRegion(int chapter, float time)
{
    if (chapter < 1 || chapter > static_cast<int>(chapters.size()))
        return LogError("Region Error get out of range {}", chapter);
    StopMoving();
    const RegionConfig& region = chapters[static_cast<std::size_t>(chapter - 1)];
    const bool isAtOnce = time <= 0;
    m_initDir = GetObject().Rotation();
    m_lookAtPos = region.lookAtTrans ? region.lookAtTrans->Position() : region.pos + kForward;
    m_finalDir = TurnOf(region.rotation);
    const TweenPlan move{.seconds = time, .ease = camera_zoomin_ease_type};
    if (region.ctrlType == CtrlType::PathUnion) {
        if (!region.path) return LogError("region camera path not exist :{}", chapter);
        m_currentPath = PathUnion(GetObject().Position(), m_initDir, *region.path);
        if (isAtOnce)
            OnPathUpdate(1);
        else
            Tweens::Value(GetObject(), 0.0f, 1.0f, move).OnStep(*this, &Self::OnPathUpdate);
    } else if (isAtOnce) {
        Place(region.pos, region.ctrlType == CtrlType::LookAt ? LookAlong(m_lookAtPos - region.pos) : m_finalDir);
    } else {
        Tweens::MoveInWorld(GetObject(), region.pos, move);
        if (region.ctrlType == CtrlType::LookAt)
            Tweens::Value(GetObject(), 0.0f, 1.0f, {.seconds = time, .ease = Ease::Linear})
                .OnStep(*this, &Self::OnRotationLookAtUpdate);
        else
            Tweens::Value(GetObject(), 0.0f, 1.0f, {.seconds = time}).OnStep(*this, &Self::OnRotationUpdate);
    }
    m_backgroundIn = BackgroundIn(chapter - 1, time);
}

void CampaignConfig::OnPathUpdate(const float& value)
{
    const CameraPath::View view = m_currentPath.At(value);
    Place(view.position, view.rotation);
}

// At the beginning of the flight the camera looks down a little.
void CampaignConfig::OnRotationUpdate(const float& value)
{
    static const Quat kDown = TurnOf({90, 0, 0});
    const float dive = zoom_in_default_param - value;
    const Quat target = dive > 0 ? Blend(m_finalDir, kDown, dive) : m_finalDir;
    GetObject().SetRotation(Blend(m_initDir, target, value));
}

void CampaignConfig::OnRotationLookAtUpdate(const float& value)
{
    Quat target = LookAlong(m_lookAtPos - GetObject().Position());
    const float rest = zoom_in_look_at_param - value;
    if (rest > 0) target = Blend(target, GetObject().Rotation(), rest);
    GetObject().SetRotation(Blend(m_initDir, target, value));
}

Process CampaignConfig::BackgroundIn(int regionIndex, float time)
{
    const std::size_t index = static_cast<std::size_t>(regionIndex);
    const Ref<CampaignRegionBG> background = index < m_backgrounds.size() ? m_backgrounds[index] : Ref<CampaignRegionBG>();
    if (!background) co_return;
    if (const float wait = time - background->fade_enter_time; wait > 0) co_await Seconds(wait);
    if (background) background->OpenRegionBG(time <= 0);
}

// ---- and back

void CampaignConfig::ExitRegion(int chapter, float time, bool bgInstant)
{
    ResetViewToCurrentLevel(time);
    CloseBackground(chapter - 1, bgInstant);
}

void CampaignConfig::ResetViewToCurrentLevel(float time)
{
    StopMoving();
    if (zoomLevels.empty()) return;
    const ZoomLevelConfig& level = zoomLevels[static_cast<std::size_t>(m_currentLevelIndex)];
    if (time <= 0) return Place(level.pos, TurnOf(level.rotation));
    Tweens::Turn(GetObject(), level.rotation, {.seconds = time});
    Tweens::MoveInWorld(GetObject(), level.pos, {.seconds = time});
}

void CampaignConfig::CloseBackground(int regionIndex, bool instant)
{
    if (regionIndex < 0 || regionIndex >= static_cast<int>(m_backgrounds.size())) return;
    if (const auto& background = m_backgrounds[static_cast<std::size_t>(regionIndex)]) background->CloseRegionBG(instant);
}

} // namespace kelmor
