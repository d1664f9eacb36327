#include "alliance/war/BonusRewards.h"

#include "config/Configurations.h"
#include "core/OpenPage.h"
#include "social/Rankings.h"

namespace kelmor
{

static const Setting<bool> kRanking{"EnableAllianceWarRank", true};

void UIAllianceRaidBonusRewardPopPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::rewardLabel, &Self::rewards, &Self::labelExplained>();
    type.Button<&Self::btnRank>(&Self::ShowRank);
    type.Text<&Self::btnRank>("ALLIANCE/TAB_RANK");
    type.Button<&Self::btnQA>(&Self::OpenPage);
    type.Text<&Self::btnQA>("RULE_QA");
    type.Button<&Self::btnClose>(&Self::Leave);
    type.On(OnTapOutside_, &Self::Leave);
}

void UIAllianceRaidBonusRewardPopPanel::Created()
{
    rewards->SetRoom({900, 204});
    rewards->centered = true;
}

void UIAllianceRaidBonusRewardPopPanel::Fill(const UIBonusRewardInfo& info)
{
    title->SetText(info.title);
    rewardLabel->SetText(info.rewardText);
    labelExplained->SetText(info.content);
    rewards->GetObject().SetActive(!info.things.empty());
    rewards.Show(info.things);
    btnRank->GetObject().SetActive(info.showRankBtn && kRanking);
    btnQA->GetObject().SetActive(!info.url.empty());
}

void UIAllianceRaidBonusRewardPopPanel::ShowRank()
{
    Leave();
    ShowRanking("AllianceWarRanking");
}
void UIAllianceRaidBonusRewardPopPanel::OpenPage() { kelmor::OpenPage(Info().url); }

} // namespace kelmor
