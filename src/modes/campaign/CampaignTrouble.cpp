#include "modes/campaign/CampaignTrouble.h"

#include "engine/Object.h"
#include "player/CampaignRecords.h"

namespace kelmor
{

void CampaignTrouble::Describe(Type<Self>& type) { type.Fields<&Self::keyName>(); }

void CampaignTrouble::Created()
{
    On(CampaignRecords::OnCampaignRecordsChanged, &Self::EndIfWon);
    EndIfWon();
}

void CampaignTrouble::EndIfWon()
{
    if (CampaignRecords::IsCampaignFinished(keyName)) GetObject().Destroy();
}

} // namespace kelmor
