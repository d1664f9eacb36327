#include "modes/campaign/GameScreenCampaign.h"

#include "engine/Localisation.h"

namespace kelmor
{

void GameScreenCampaign::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelStory>();
    type.Button<&Self::buttonFight>(&Self::Fight, "CampaignFight");
    type.Button<&Self::buttonBack>(&Self::Back, "CampaignBack");
    type.Text<&Self::buttonFight>("CAMPAIGN/FIGHT");
}

void GameScreenCampaign::Fill(CampaignMgr& campaign)
{
    const ResCampaignInfo* node = campaign.NextNode();
    if (!node) return;
    labelTitle->SetText(node->numstr + "  " + Localisation::Get(node->DisplayName));
    labelStory->SetText(Localisation::Get(node->Description));
    buttonFight->SetRole(ButtonRole::Main);
}

void GameScreenCampaign::Fight()
{
    if (CampaignMgr* campaign = GetProvider()) campaign->Fight();
}

} // namespace kelmor
