#include "modes/campaign/map/CampaignRegion.h"

#include "core/GameModes.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Physics.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignNode.h"
#include "modes/campaign/map/MapHuds.h"
#include "platform/Sound.h"
#include "ui/Entrances.h"

namespace kelmor
{

using namespace proto;

// ---- details that are only visible in the chapter

void CampaignRegionBG::Describe(Type<Self>& type)
{
    type.Fields<&Self::type, &Self::fade_enter_time, &Self::fade_exit_time, &Self::content>();
}

void CampaignRegionBG::OpenRegionBG(bool immediately)
{
    Content().SetActive(true);
    m_isClosing = false;
    if (type == CampaignRegionBgType::Fade) TweenFade(1, immediately ? 0 : fade_enter_time);
}

void CampaignRegionBG::CloseRegionBG(bool instant)
{
    m_isClosing = true;
    if (type == CampaignRegionBgType::Fade) return TweenFade(0.01f, instant ? 0 : fade_exit_time);
    Content().SetActive(false);
}

void CampaignRegionBG::TweenFade(float to, float time)
{
    constexpr const char* kTween = "Background";
    Tweens::Stop(GetObject(), kTween);
    if (time <= 0) {
        TweenRegionBgScaleUpdate(to);
        return TweenRegionEnd();
    }
    Tweens::Value(GetObject(), m_share, to, {.seconds = time, .ease = Ease::InOutCubic, .name = kTween})
        .OnStep(*this, &Self::TweenRegionBgScaleUpdate)
        .OnEnd(*this, &Self::TweenRegionEnd);
}

void CampaignRegionBG::TweenRegionBgScaleUpdate(const float& value)
{
    Object& content = Content();
    if (m_orgY == 0) m_orgY = content.LocalScale().y;
    m_share = value;
    content.SetLocalScale({content.LocalScale().x, m_orgY * value, content.LocalScale().z});
}

void CampaignRegionBG::TweenRegionEnd()
{
    if (std::exchange(m_isClosing, false)) Content().SetActive(false);
}

// ---- a chapter, seen from the world

void CampaignRegionArea::Describe(Type<Self>& type)
{
    type.Fields<&Self::chapter, &Self::minAlphaNum, &Self::maxAlphaNum, &Self::guideArea, &Self::background>();
}

std::vector<CampaignNode*> CampaignRegionArea::Nodes() const { return GetObject().GetAllBelow<CampaignNode>(true); }

std::optional<UIChapterInfoBaseInfo> CampaignRegionArea::GetChapterUiInfo() const
{
    const CampaignMgr& campaign = CampaignMgr::Instance();
    const ResChapterInfo* row = CampaignMgr::GetChapterInfo(chapter);
    if (!row) return std::nullopt;
    return UIChapterInfoBaseInfo{.chapterName = row->name,
                                 .chapterIcon = row->icon,
                                 .chapterNumStr = row->numStr,
                                 .locked = campaign.IsChapterLvLocked(chapter) > 0,
                                 .lockedTip = campaign.CanChapterLockTip(chapter, CampaignDifficultyNormal),
                                 .inChapter = campaign.ChapterFlag() >= chapter};
}

void CampaignRegionArea::Created()
{
    On(CampaignMgr::Instance().onChapterEnter, &Self::OnChapterEnter);
    On(CampaignMgr::Instance().onChapterExit, &Self::OnChapterExit);
    On(GameModes::Instance().onGameModeChanged, &Self::OnGameModeChanged);
    for (const auto& [name, entrance] : Entrances::All())
        if (entrance.chapter && entrance.onUpdate) On(entrance.onUpdate(), &Self::NewsChanged);
}

void CampaignRegionArea::NewsChanged()
{
    if (IsActive()) HandleExitChapter();
}

void CampaignRegionArea::Enabled() { HandleExitChapter(); }
void CampaignRegionArea::Disabled()
{
    Cancel(&Self::HandleExitChapter);
    if (m_hud) m_hud->GetObject().Destroy(); // it isn't below the map, so it would stay when the map is unloaded
}

void CampaignRegionArea::HandleExitChapter()
{
    const auto info = GetChapterUiInfo();
    const CampaignMgr& campaign = CampaignMgr::Instance();
    if (!guideArea || !info || campaign.IsRegionView() || GameModes::Current() != GAMEMODE_CAMPAIGN) return;
    if (!m_hud) m_hud = UIMapRegionInfo::Create(*guideArea);
    if (!m_hud) return;
    m_hud->SetContext(*info);
    m_hud->UpdateNoticeNew(info->inChapter && (std::ranges::any_of(kPlayedDifficulties,
                                                                   [&](CampaignDifficulty difficulty) {
                                                                       return campaign.GetChapterNotice(difficulty, chapter);
                                                                   }) ||
                                               MapFeatures::HasNews(chapter)));
    m_hud->Show();
}

void CampaignRegionArea::OnChapterEnter()
{
    Cancel(&Self::HandleExitChapter);
    if (m_hud) m_hud->Hide();
}

void CampaignRegionArea::OnChapterExit(const float& visualTime)
{
    Cancel(&Self::HandleExitChapter);
    Later(visualTime * 0.65, &Self::HandleExitChapter);
}

void CampaignRegionArea::OnGameModeChanged(const GameMode&, const GameMode& to)
{
    if (to != GAMEMODE_CAMPAIGN)
        OnChapterEnter();
    else if (!CampaignMgr::Instance().IsRegionView())
        OnChapterExit(1);
}

// ---- things that belong to one view

void CampaignFadeObject::Describe(Type<Self>& type)
{
    type.Fields<&Self::fade_in_time, &Self::fade_out_time, &Self::fade_in_type, &Self::fade_out_type>();
    type.On(OnMapTap_, &Self::OnTap);
}

void CampaignFadeObject::Created() { On(CampaignMgr::Instance().onViewChanged, &Self::ViewChanged); }

void CampaignFadeObject::ViewChanged(const bool& isWorld, const float& deadline)
{
    isWorld == BelongsToWorld() ? FadeIn() : FadeOut(deadline);
}

void CampaignFadeObject::FadeIn()
{
    Tweens::Value(GetObject(), 0.0f, 1.0f, {.seconds = fade_in_time, .ease = fade_in_type, .name = "Fade"})
        .OnStep(*this, &Self::OnUpdateFade)
        .OnEnd(*this, &Self::OnFadeInEnd);
}

void CampaignFadeObject::FadeOut(float deadline)
{
    SetOp(false);
    Tweens::Value(GetObject(), 1.0f, 0.0f,
                  {.seconds = std::min(deadline, fade_out_time), .ease = fade_out_type, .name = "Fade"})
        .OnStep(*this, &Self::OnUpdateFade);
}

void CampaignFadeObject::OnUpdateFade(const float& value)
{
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(true))
        renderer->Override(kMainColor, renderer->MainColor().WithAlpha(value));
}

void CampaignFadeObject::SetOp(bool enable)
{
    for (Collider* collider : GetObject().GetAllBelow<Collider>(true)) collider->SetEnabled(enable);
}

void CampaignHouse::OnTap()
{
    PlayUISound("campaign_house_click");
    SwitchTo(ContextNodeType::Manor);
}

void CampaignWorldHome::OnTap() { CampaignMap::Instance()->TapChapter(1); }

void CampaignWorldCrusader::Created()
{
    CampaignWorldObject::Created();
    On(CampaignMgr::Instance().onViewChanged, &Self::ShowTower);
}

void CampaignWorldCrusader::ShowTower(const bool& isWorld, const float&)
{
    for (Object* part : GetObject().Children()) part->SetActive(isWorld);
}

void CampaignWorldCrusader::OnTap()
{
    const CampaignMgr& campaign = CampaignMgr::Instance();
    const ResCampaignInfo* gate = CampaignMgr::Nodes().Find(UniqueNodeName("Crusader", CampaignDifficultyUnknown));
    if (gate && campaign.CanDoChapter(CampaignDifficultyNormal, gate->chapter))
        CampaignMap::Instance()->TapChapter(gate->chapter);
}

} // namespace kelmor
