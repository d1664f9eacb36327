#include "modes/campaign/map/MapHuds.h"

#include "collection/items/LootMgr.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UITweens.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapFeatures.h"
#include "player/CampaignRecords.h"
#include "ui/UIUtility.h"

namespace kelmor
{

namespace
{
const Setting<std::string> kIdleEffect{"IdleUIFX", "fx_ui_idle_chest"}, kIdleIcon{"IdleChestIcon", "icon_box"};
const Setting<float> kClaimCooldown{"ClieckIdleChesetCooldown", 5};
constexpr double kLooksAgain = 30; // seconds until the chest may have become ready

// At the anchor's own "Top", if it has one.
void FollowTop(Component& hud, Object& anchor)
{
    Object* top = anchor.Child("Top");
    hud.GetObject().GetOrAdd<UIFollow>().Follow(top ? *top : anchor);
}

template <class Hud>
Hud* MakeHud(const char* source, Object& anchor)
{
    Object* made = UIHudRoot::Make(source);
    if (!made) return nullptr;
    auto& hud = *made->Get<Hud>();
    FollowTop(hud, anchor);
    return &hud;
}
} // namespace

// ---- a chapter's

void UIMapRegionInfo::Describe(Type<Self>& type)
{
    type.Parts<&Self::plate, &Self::chapterNo, &Self::chapterName, &Self::iconTran, &Self::lockTran, &Self::noticeNewTran>();
    type.Fields<&Self::root>();
}

UIMapRegionInfo* UIMapRegionInfo::Create(Object& region) { return MakeHud<UIMapRegionInfo>("Game/hud_mapRegion", region); }

void UIMapRegionInfo::SetContext(const UIChapterInfoBaseInfo& info)
{
    const bool isOpen = !info.locked && !info.lockedTip;
    chapterNo->SetText(UIUtility::GetLocal("CAMPAIGN/CHAPTER") + " " + info.chapterNumStr);
    chapterName->SetText(Text(info.chapterName));
    UIUtility::SetImage(*iconTran, info.chapterIcon);
    iconTran->GetObject().SetActive(isOpen && !info.chapterIcon.empty());
    lockTran->GetObject().SetActive(!isOpen);
    if (root) root->SetActive(!isOpen || info.inChapter);
}

void UIMapRegionInfo::Show()
{
    GetObject().SetActive(true);
    if (!std::exchange(m_isShown, true) && root) {
        if (auto* tween = root->Get<AlphaTween>()) tween->ToStart().PlayForward();
    }
}

void UIMapRegionInfo::Hide()
{
    m_isShown = false;
    GetObject().SetActive(false);
}

// ---- a node's

void UICampaignHUD::Describe(Type<Self>& type)
{
    type.Parts<&Self::plate, &Self::labelName, &Self::stars, &Self::reward>();
    type.Button<&Self::btnClaim>(&Self::Claim, "CampaignIdleClaim");
    type.Fields<&Self::idleTran, &Self::idleObj>();
}

UICampaignHUD* UICampaignHUD::Create(Object& anchor) { return MakeHud<UICampaignHUD>("Game/hud_campaign", anchor); }
void UICampaignHUD::ResetFollowTarget(Object& anchor) { FollowTop(*this, anchor); }

void UICampaignHUD::SetContext(UICampaignHUDInfo info)
{
    using enum UICampaignHUDType;
    m_info = std::move(info);
    labelName->GetObject().SetActive(m_info.hudType == World_Name);
    labelName->SetText(Text(m_info.strValue));
    plate->GetObject().SetActive(m_info.hudType == World_Name);
    plate->SetSize({labelName->PrintedSize().x + 36, plate->Height()});
    stars->GetObject().SetActive(m_info.hudType == Region_Stars);
    stars->SetStars(m_info.intValue);
    const bool hasReward = m_info.hudType == Region_Reward && !m_info.rewards.empty();
    reward->GetObject().SetActive(hasReward);
    if (hasReward) {
        reward->Show(m_info.rewards.front());
        reward->SetTouchable(false); // a tap is meant for the node
    }
    const int chests = m_info.hudType == Region_Idle ? m_info.stage : 0;
    if (idleTran) idleTran->SetActive(chests > 0);
    for (std::size_t i = 0; i < idleObj.size(); ++i) {
        if (!idleObj[i]) continue;
        idleObj[i]->SetActive(static_cast<int>(i) * kIdleStages < chests * static_cast<int>(idleObj.size()));
        if (auto* icon = idleObj[i]->Get<UISprite>()) icon->SetName(kIdleIcon);
    }
    m_fx.Stop();
    PlayFX();
}

void UICampaignHUD::PlayFX()
{
    const IIdleReward* idle = MapFeatures::s_idle;
    const bool canClaim = m_info.stage > 0 && idle && idle->CanClaim();
    btnClaim->SetText(Text(canClaim ? "IDLE/CLAIM" : "IDLE/LOOK"));
    btnClaim->SetRole(canClaim ? ButtonRole::Main : ButtonRole::Usual);
    Cancel(&Self::PlayFX);
    if (m_info.stage > 0 && !canClaim) Later(kLooksAgain, &Self::PlayFX);
    if (!m_fx.IsPlaying() && canClaim) m_fx = PlayEffect(kIdleEffect.Get(), GetObject());
}

void UICampaignHUD::Claim()
{
    if (m_lastClickTime > 0 && Clock::Real() - m_lastClickTime <= kClaimCooldown) return;
    m_lastClickTime = Clock::Real();
    IIdleReward* idle = MapFeatures::s_idle;
    if (!idle) return;
    if (!idle->CanClaim()) return idle->ShowInfo();
    idle->Claim();
    m_fx.Stop();
    Cancel(&Self::PlayFX);
    Later(kLooksAgain, &Self::PlayFX);
}

void CampaignNodeHud::Describe(Type<Self>& type) { type.Fields<&Self::extra_hud_anchor, &Self::extra_bottom_hud_anchor>(); }

void CampaignNodeHud::OnAwake()
{
    On(node_owner->onRegionBobFinish, &Self::ShowHud);
    On(node_owner->onRefresh, &Self::UpdateHUD);
    On(node_owner->onSinkStart, &Self::HideHud);
}

Object& CampaignNodeHud::Anchor() const
{
    if (extra_hud_anchor && !node_owner->IsFinished()) return *extra_hud_anchor;
    return extra_bottom_hud_anchor ? *extra_bottom_hud_anchor : node_owner->Top();
}

void CampaignNodeHud::ShowHud()
{
    if (!m_hud && IsActive()) m_hud = UICampaignHUD::Create(Anchor());
    UpdateHUD();
}

void CampaignNodeHud::UpdateHUD()
{
    if (!m_hud) return;
    m_hud->ResetFollowTarget(Anchor());
    m_hud->SetContext(Content());
}

void CampaignNodeHud::HideHud()
{
    if (m_hud) m_hud->GetObject().Destroy();
    m_hud = nullptr;
}

UICampaignHUDInfo CampaignNodeHud::Content() const
{
    using enum UICampaignHUDType;
    const ResCampaignInfo* info = node_owner->Info();
    if (!info) return {};
    if (info->difficulty == proto::CampaignDifficultyUnknown) return {.hudType = World_Name, .strValue = info->DisplayName};
    if (node_owner->IsFinished()) return {.hudType = Region_Stars, .intValue = CampaignRecords::StarsAt(info->uniqueName)};
    if (info->difficulty != proto::CampaignDifficultyNormal || !info->isBossNode || info->firstConqueringLoot.empty())
        return {};
    auto guarded = LootMgr::GetCombatRewardsFromLoots(info->firstConqueringLoot, true);
    if (guarded.empty() || guarded.front().icon.empty()) return {};
    guarded.resize(1);
    return {.hudType = Region_Reward, .rewards = std::move(guarded)};
}

void IdleNodeHud::Describe(Type<Self>& type) { type.Fields<&Self::anchor, &Self::chapterName>(); }

UICampaignHUDInfo IdleNodeHud::Content() const
{
    return {.hudType = UICampaignHUDType::Region_Idle,
            .intValue = 1,
            .stage = MapFeatures::s_idle ? MapFeatures::s_idle->ChestCount(chapterName) : 0};
}

} // namespace kelmor
