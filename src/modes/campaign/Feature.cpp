#include "core/Game.h"
#include "core/Nodes.h"
#include "modes/campaign/GameScreenCampaign.h"

namespace kelmor
{

const Feature campaign = [](Game& game) {
    game.screens.Add<GameScreenCampaign>("Campaign", {.prefab = "Game/screen_campaign", .seeThrough = true});
    game.nodes.AddMode(proto::GAMEMODE_CAMPAIGN, &CampaignMgr::Instance);
    for (const ContextNodeType place : {ContextNodeType::Campaign, ContextNodeType::CampaignRegion})
        game.nodes.Add(place, {.passby = &CampaignMgr::Instance});
};

} // namespace kelmor
