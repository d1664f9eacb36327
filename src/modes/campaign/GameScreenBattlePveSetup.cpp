#include "modes/campaign/GameScreenBattlePveSetup.h"

#include "player/CampaignRecords.h"
#include "player/Stars.h"

namespace kelmor
{

void GameScreenBattlePveSetup::Describe(Type<Self>& type) { type.Parts<&Self::stars>(); }

void GameScreenBattlePveSetup::Fill(IBattleBaseSetupInfoProvider& place)
{
    GameScreenCombatSetupBase::Fill(place);
    const auto info = place.GetCampaignInfo();
    const proto::CampaignRecord* record = info ? CampaignRecords::GetRecord(info->link) : nullptr;
    stars->SetStars(record ? StarsOf(record->score) : 0);
}

} // namespace kelmor
