#include "battle/team/GameScreenEditTeam.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "modes/campaign/GameScreenBattlePveSetup.h"
#include "modes/campaign/GameScreenCampaign.h"

namespace kelmor
{

const Feature campaign = [](Game& game) {
    game.screens.Add<GameScreenCampaign>("Campaign", {.prefab = "Game/screen_campaign", .seeThrough = true});
    game.screens.Add<GameScreenBattlePveSetup>("BattlePveSetup", {.prefab = "Game/screen_battlesetup", .indoors = true});
    game.screens.Add<GameScreenBasicEditTeam>("BattlePveEditTeam", {.prefab = "Game/screen_editteam", .indoors = true});
    game.nodes.AddMode(proto::GAMEMODE_CAMPAIGN, &CampaignMgr::Instance);
    for (const ContextNodeType place :
         {ContextNodeType::Campaign, ContextNodeType::CampaignRegion, ContextNodeType::CampaignNode})
        game.nodes.Add(place, {.passby = &CampaignMgr::Instance});
    game.nodes.Add(ContextNodeType::CampaignEditTeam, {.passby = [] { return CampaignMgr::Instance().TeamForSelected(); }});
};

} // namespace kelmor
