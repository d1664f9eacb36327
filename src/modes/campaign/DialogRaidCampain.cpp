#include "modes/campaign/DialogRaidCampain.h"

#include "modes/campaign/CampaignMgr.h"
#include "ui/ButtonHabits.h"
#include "ui/UIUtility.h"

namespace kelmor
{

using namespace proto;

void DialogRaidCampain::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::icon, &Self::labelCount, &Self::foodCost, &Self::tokensCost, &Self::chellangeCost>();
    type.Button<&Self::btnReduce>(&Self::Reduce);
    type.Button<&Self::btnAdd>(&Self::Add);
    type.Part<&Self::btnReduce>(RepeatsWhileHeld);
    type.Part<&Self::btnAdd>(RepeatsWhileHeld);
    type.Button<&Self::btnMax>(&Self::Max);
    type.Text<&Self::btnMax>("CAMPAIGN/SWEEP_MAX");
    type.Button<&Self::btnRaid>(&Self::Raid, "RaidCampaign");
    type.Text<&Self::btnRaid>("CAMPAIGN/SWEEP");
    type.Button<&Self::btnClose>(&Self::Close);
}

void DialogRaidCampain::Fill(const UICampaignInfo& info)
{
    title->SetText(info.campaignName);
    const std::string chapter = UIUtility::GetChapterIconById(info.chapter);
    icon->SetName(chapter);
    icon->GetObject().SetActive(Atlas::Default()->Has(chapter));
    Choose(1);
}

void DialogRaidCampain::Max()
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(Info().link);
    Choose(node ? CampaignMgr::GetMaxRaidCount(*node) : 1);
}

// At least one sweep can be chosen; if something is missing for it, the player is told when starting it.
void DialogRaidCampain::Choose(int count)
{
    const ResCampaignInfo* node = CampaignMgr::Nodes().Find(Info().link);
    if (!node) return;
    const int most = std::max(CampaignMgr::GetMaxRaidCount(*node), 1);
    m_raidCounts = std::clamp(count, 1, most);
    const bool isHarder = node->difficulty != CampaignDifficultyNormal;
    labelCount->SetText(std::to_string(m_raidCounts));
    foodCost->Show(Price{.thing = GameFoodCurrency, .amount = CampaignMgr::GetFootCost(*node, m_raidCounts)});
    tokensCost->Show(CampaignMgr::GetRaidTicket(m_raidCounts));
    chellangeCost->GetObject().SetActive(isHarder);
    foodCost->GetObject().SetLocalPosition({isHarder ? -230.0f : -115.0f, -66, 0});
    tokensCost->GetObject().SetLocalPosition({isHarder ? 0.0f : 115.0f, -66, 0});
    chellangeCost->Show(CampaignMgr::GetChallengeTicket(m_raidCounts));
    btnReduce->PaintDisabled(m_raidCounts == 1);
    btnAdd->PaintDisabled(m_raidCounts == most);
}

void DialogRaidCampain::Raid()
{
    const std::string node = Info().link;
    Reply(true);
    CampaignMgr::Instance().RaidCampaignWithName(node, m_raidCounts);
}

} // namespace kelmor
