#include "modes/campaign/map/CampaignMap.h"

#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Gestures.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignRegion.h"

#include <cmath>

namespace kelmor
{

using namespace proto;

static Ref<CampaignMap> s_map;

void CampaignMap::Describe(Type<Self>& type)
{
    type.Fields<&Self::ground, &Self::worldMaskTexture, &Self::fogRoots, &Self::mapLight, &Self::fxRoot>();
}

CampaignMap* CampaignMap::Instance() { return s_map.Get(); }
void CampaignMap::Created() { s_map = *this; }
void CampaignMap::Enabled() { On(Gestures::OnTap(), &Self::OnSimpleTap); }
void CampaignMap::Disabled() { Off(Gestures::OnTap(), &Self::OnSimpleTap); }

void CampaignMap::Init(std::vector<CampaignRegionArea*> areas) { m_areas.assign(areas.begin(), areas.end()); }

CampaignRegionArea* CampaignMap::GetArea(int chapter) const
{
    for (const auto& area : m_areas)
        if (area && area->chapter == chapter) return area.Get();
    return nullptr;
}

// ---- a tap on the world

int CampaignMap::AlphaAt(Vec2 share) const
{
    const PictureRef mask = worldMaskTexture ? worldMaskTexture->GetPicture() : nullptr;
    if (!mask || share.x < 0 || share.x >= 1 || share.y < 0 || share.y >= 1) return 0;
    const int x = static_cast<int>(share.x * static_cast<float>(mask->Width()));
    const int y = static_cast<int>((1 - share.y) * static_cast<float>(mask->Height()));
    return static_cast<int>(mask->Row(std::min(y, mask->Height() - 1))[x] >> 24);
}

void CampaignMap::OnSimpleTap(const Gesture& gesture)
{
    const Camera* camera = Camera::Main();
    if (gesture.beganOnUI || !camera || !ground || GameModes::Current() != GAMEMODE_CAMPAIGN ||
        CampaignMgr::Instance().IsRegionView())
        return;
    const auto hit = ground->Meet(camera->ScreenRay(gesture.position));
    if (!hit) return;
    const Vec3 point = camera->ScreenRay(gesture.position).At(hit->distance) - ground->GetObject().Position();
    const int alpha = AlphaAt(Vec2(point.x, point.z) / ground->size + 0.5f);
    for (const auto& area : m_areas)
        if (area && area->Contain(alpha)) return TapChapter(area->chapter);
}

void CampaignMap::TapChapter(int chapter)
{
    CampaignMgr& campaign = CampaignMgr::Instance();
    if (chapter > campaign.ChapterFlag()) {
        if (campaign.CanChapterLockTip(chapter, CampaignDifficultyNormal))
            Toast(Text("TUTORIAL/NORMAL_MASK_MESSAGE_" + std::to_string(chapter)), MessageType::Warning);
        return;
    }
    if (!campaign.MayEnterChapter(chapter)) return;
    const CampaignDifficulty chosen = campaign.SelectedDifficulty();
    SwitchIn(ContextNodeType::CampaignRegion, {key::Ignore = true, key::IgnoreIdle = true});
    campaign.GoTo(chapter, campaign.CanDoChapter(chosen, chapter) ? chosen : CampaignDifficultyNormal, false);
    onChapterTap(chapter);
}

// ---- how it looks

void CampaignMap::FogCheck(int reached)
{
    for (std::size_t i = 0; i < fogRoots.size(); ++i)
        if (fogRoots[i]) fogRoots[i]->SetActive(static_cast<int>(i) + 1 > reached);
}

void CampaignMap::SetMapLightColor(const Color& color)
{
    if (!mapLight) return;
    if (m_daylight == kClear) m_daylight = mapLight->color;
    mapLight->color = m_daylight * color;
}

void CampaignMap::SetMapLightingFX(int regionNo, CampaignDifficulty difficulty)
{
    m_fx.resize(fxRoot.size());
    for (std::size_t i = 0; i < fxRoot.size(); ++i) {
        const bool isOn = difficulty == CampaignDifficultyHell && regionNo == static_cast<int>(i) + 1;
        if (!isOn)
            m_fx[i].Stop();
        else if (fxRoot[i] && !m_fx[i].IsPlaying())
            m_fx[i] = PlayEffect("fx_ui_lighting", *fxRoot[i]);
    }
}

} // namespace kelmor
