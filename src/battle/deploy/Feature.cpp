#include "battle/deploy/DeployMgr.h"
#include "battle/deploy/DeployWays.h"
#include "battle/deploy/GameScreenDeployNew.h"
#include "battle/flow/Defences.h"
#include "battle/flow/Replays.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/team/FortressEditTeam.h"
#include "battle/team/GameScreenEditTeam.h"
#include "core/Game.h"
#include "core/Nodes.h"

namespace kelmor
{

// Before a replay the ways are shown, too, though no army can be moved.
static void ShowWays(const bool& areShown)
{
    static Ref<Object> s_ways;
    if (s_ways) s_ways->Destroy();
    if (!areShown) return;
    s_ways = Object::Make("ways");
    s_ways->Add<DeployWays>();
}

const Feature deploying = [](Game& game) {
    game.screens.Add<GameScreenDeployNew>("CombatDeploy", {.prefab = "Game/screen_deploy", .seeThrough = true});
    game.screens.Add<GameScreenDefendDeploy>("DefenderDeploy", {.prefab = "Game/screen_defenddeploy", .seeThrough = true});
    for (const char* name : {"BattleFortressEditTeam", "BattleTestPvpEditTeam"})
        game.screens.Add<GameScreenBasicEditTeam>(name, {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.nodes.Add(ContextNodeType::PvpDefTeam, {.passby = [] { return std::make_shared<FortressEditTeamSnapshot>(); }});
    game.nodes.Add(ContextNodeType::DefendTestEditTeam,
                   {.passby = [] { return std::make_shared<TestDefenderPvpBattleEditTeamSnapshot>(); }});
    game.nodes.Add(ContextNodeType::DefendDeploy, {.open = [](NodeParameters& place) {
                       CombatMgr::Instance().DeployDefender(place.Get(key::Defence), place.Get(key::DefendedPlace));
                   }});
    CombatMgr::OnDeploying.Add(&DeployMgr::Show);
    OnReplayOpening.Add(&ShowWays);
    CombatCameraControl::s_isMovingArmy = &DeployMgr::IsMovingArmy;
};

} // namespace kelmor
