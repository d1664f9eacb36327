#include "modes/city/UICityContextMenu.h"

#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/ButtonMgr.h"
#include "core/ICampaignMap.h"
#include "core/Nodes.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/city/CityFeatures.h"
#include "player/CampaignRecords.h"
#include "player/Lock.h"
#include "ui/ButtonEffect.h"

namespace kelmor
{

using namespace proto;

namespace
{
const Setting<bool> kRedirect{"RedirectMapEnabled", false};
const Setting<std::string> kRedirectNode{"RedirectNodeUnlock", ""};
const Lock kSiege{.version = "SiegeUnlockVersion"};
} // namespace

// ---- buttons

void UICityContextMenuButton::Describe(Type<Self>& type)
{
    type.Parts<&Self::icon, &Self::label>();
    type.Fields<&Self::message>();
}
void UICityContextMenuButtonBattle::Describe(Type<Self>& type) { type.Parts<&Self::notification>(); }
void UICityContextMenuButtonFinish::Describe(Type<Self>& type) { type.Parts<&Self::labelCost>(); }
void UICityContextMenuButtonTrain::Describe(Type<Self>& type) { type.Parts<&Self::labelTime>(); }

void UICityContextMenuButtonBattle::SetBattleNum(int count)
{
    const bool canClaim = CityFeatures::s_canClaimIdleReward && CityFeatures::s_canClaimIdleReward();
    notification->GetObject().SetActive(count > 0 || canClaim);
    notification->SetText(count > 0 ? std::to_string(count) : "!");
}

void UICityContextMenuButtonTrain::SetTrainingTimeRemaining(float seconds)
{
    m_timer.emplace(seconds, 0.5f);
    WriteTime();
}

void UICityContextMenuButtonTrain::Update()
{
    if (m_timer && m_timer->Update()) WriteTime();
}

void UICityContextMenuButtonTrain::WriteTime()
{
    if (KUtility::InRealtimeUpdateProgress()) return;
    labelTime->SetText(KUtility::GetFriendlyTimeString(m_timer->Remaining()));
    if (m_timer->Remaining() > 0) return;
    SetTimeVisible(false);
    m_timer.reset();
}

// ---- menu

void UICityContextMenu::Describe(Type<Self>& type)
{
    type.Parts<&Self::buttonSiege>();
    type.Part<&Self::buttonBattle>([](Self&, UIButton& button) { button.SetName("ManorEnterCampaign"); });
    type.Button<&Self::buttonGuideBuildings>(&Self::GuideBuildings, "CityGuide");
    type.On(OnMenuButtonClick_, &Self::OnMenuButtonClick);
}

// Places the buttons in the lower corners, for any screen width.
void UICityContextMenu::Fit()
{
    const UIRoot* root = UIRoot::Above(GetObject());
    if (!root) return;
    const float edge = root->ActiveWidth() / 2;
    const auto put = [](UIButton& button, float x) {
        button.GetObject().SetLocalPosition({x, button.GetObject().LocalPosition().y, 0});
    };
    put(*buttonBattle, edge - 40 - buttonBattle->Width() / 2);
    put(*buttonSiege, edge - 70 - buttonBattle->Width() - buttonSiege->Width() / 2);
    put(*buttonGuideBuildings, -edge + 40 + buttonGuideBuildings->Width() / 2);
}

void UICityContextMenu::GuideBuildings()
{
    if (m_infoProvider) m_infoProvider->ToggleBuildingGuides(true, false);
}

void UICityContextMenu::SetContext(BuildingType building, bool isUpdate, const std::string& context)
{
    m_selectedBuilding = building;
    buttonBattle->SetBattleNum(m_infoProvider ? m_infoProvider->BattleNum() : 0);
    buttonSiege->GetObject().SetActive(CityFeatures::s_canSiege && CityFeatures::s_canSiege());
    if (!isUpdate) Enter(context);
}

void UICityContextMenu::OnMenuButtonClick(const std::string& message)
{
    if (message == "battle")
        AfterButtonEffect(*this, &Self::EnterBattle);
    else if (message == "siege")
        AfterButtonEffect(*this, &Self::EnterSiege);
    else if (message == "enter")
        Enter("");
}

void UICityContextMenu::Enter(const std::string& context)
{
    if (m_selectedBuilding == BUILDING_NONE || !ButtonMgr::NotifyButtonActivate("EnterBuilding")) return;
    BuildingBehavior::Instance().OpenBuildingScreen(m_selectedBuilding, context.empty() ? "screen_manor_contextmenu" : context,
                                                    true);
    m_selectedBuilding = BUILDING_NONE;
    if (m_infoProvider) m_infoProvider->ResetSelection();
}

void UICityContextMenu::EnterSiege()
{
    if (!kSiege.IsOpen()) return kSiege.Explain();
    SwitchIn(ContextNodeType::SiegeSetup);
}

void UICityContextMenu::EnterBattle()
{
    const auto* map = dynamic_cast<ICampaignMap*>(GameModes::ManagerOf(GAMEMODE_CAMPAIGN));
    if (!map || !ClientContext::CanEnter(ContextNodeType::Campaign)) return Toast("CITY/NOT_BUILT");
    const auto enter = [](const ICampaignMap::Chapter& chapter) {
        if (SwitchTo(ContextNodeType::Campaign, {key::IgnoreOnce = true}))
            SwitchIn(ContextNodeType::CampaignRegion,
                     {key::EnterRegion = chapter.number, key::EnterDiff = chapter.difficulty, key::Instant = false,
                      key::OverrideLoader = true, key::IgnoreIdle = true});
    };
    if (map->IsRegionView() || map->ChapterFlag() <= 1) return enter(map->Shown());
    const ICampaignMap::Chapter last = map->LastNode();
    if (!kRedirect || last.number < 1 || !map->CanDoCampaign(kRedirectNode))
        return static_cast<void>(SwitchTo(ContextNodeType::Campaign));
    enter(last);
}

} // namespace kelmor
