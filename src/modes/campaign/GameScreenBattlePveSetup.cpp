#include "modes/campaign/GameScreenBattlePveSetup.h"

#include "collection/items/ItemDialogs.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "modes/campaign/CampaignInfo.h"
#include "modes/campaign/CampaignMgr.h"
#include "player/CampaignRecords.h"
#include "ui/Dialog.h"

namespace kelmor
{

static const Setting<std::string> kAddTickets{"PveAddResourceUnlock", ""}; // a node

void GameScreenBattlePveSetup::Describe(Type<Self>& type)
{
    type.Parts<&Self::stars, &Self::labelWhere, &Self::labelChallengeTicketCost>();
    type.Button<&Self::btnRaid>(&Self::Raid, "PveSetupRaid");
    type.Button<&Self::btnAddTicket>([] { ShowItemInfo(CampaignMgr::GetRaidTicket().item); }, "PveSetupAddTicket");
    type.Text<&Self::btnRaid>("CAMPAIGN/SWEEP");
}

void GameScreenBattlePveSetup::Attach(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Attach(place);
    Follow(CampaignRecords::OnCampaignRecordsChanged, &Self::Changed);
    if (auto* pve = dynamic_cast<IBattlePveInfoProvider*>(&place)) Follow(pve->OnRainComplete, &Self::Changed);
}

void GameScreenBattlePveSetup::Fill(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Fill(place);
    const auto* pve = dynamic_cast<IBattlePveInfoProvider*>(&place);
    const auto info = pve ? pve->GetNodeInfo() : std::nullopt;
    stars->GetObject().SetActive(info.has_value());
    labelWhere->GetObject().SetActive(info.has_value());
    btnRaid->GetObject().SetActive(info && info->isRaidWork && info->starLevel > 0);
    btnAddTicket->GetObject().SetActive(btnRaid->GetObject().IsActiveSelf() &&
                                        CampaignRecords::IsCampaignFinished(*kAddTickets));
    labelChallengeTicketCost->GetObject().SetActive(info && info->challengeTicketCost > 0);
    if (!info) return;
    stars->SetStars(info->starLevel);
    labelWhere->SetText(info->where);
    btnRaid->PaintDisabled(!pve->CanRaid()); // a tap still shows what is missing
    labelChallengeTicketCost->Show(CampaignMgr::GetChallengeTicket(info->challengeTicketCost));
}

void GameScreenBattlePveSetup::Raid()
{
    const auto* pve = dynamic_cast<IBattlePveInfoProvider*>(&*GetProvider());
    if (const auto info = pve ? pve->GetNodeInfo() : std::nullopt) ShowDialog("RaidCampaign", *info);
}

} // namespace kelmor
