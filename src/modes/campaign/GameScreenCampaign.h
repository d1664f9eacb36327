#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "modes/campaign/CampaignMgr.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The map of the road.
class GameScreenCampaign : public ProviderScreen<CampaignMgr>
{
    COMPONENT(GameScreenCampaign)
    Ref<UILabel> labelTitle, labelStory;
    Ref<UIButton> buttonFight, buttonBack;

protected:
    void Fill(CampaignMgr& campaign) override;

private:
    void Fight();
};

} // namespace kelmor
