#include "alliance/war/BonusRewards.h"
#include "alliance/war/GameScreenAllianceWar.h"
#include "battle/team/GameScreenEditTeam.h"
#include "core/Game.h"
#include "core/GameCore.h"
#include "core/NodeTable.h"
#include "core/Nodes.h"
#include "core/Starts.h"
#include "net/Answers.h"

namespace kelmor
{

using namespace proto;

namespace
{
void RegisterAnswers(Answers& answers)
{
    answers.On(MSG_ALLIANCE_WAR_INFO_RSP, &AllianceWarMgr::HandleInfo);
    answers.On(MSG_ALLIANCE_WAR_START_RSP, &AllianceWarMgr::HandleStart);
    answers.On(MSG_ALLIANCE_WAR_LEADER_BOARD_RSP, &AllianceWarMgr::HandleLeaderBoard);
    answers.On(MSG_ALLIANCE_WAR_DETAIL_RSP, &AllianceWarMgr::HandleDetail, Errors::Mine);
    answers.On(MSG_ALLIANCE_WAR_NODE_DETAIL_RSP, &AllianceWarMgr::HandleNode);
    answers.On(MSG_ALLIANCE_WAR_RETREAT_NODE_RSP, &AllianceWarMgr::HandleRetreat);
    answers.On(MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_RSP, &AllianceWarMgr::HandleDefence);
    answers.On(MSG_ALLIANCE_WAR_SET_CORE_NODE_RSP, &AllianceWarMgr::HandleSetCoreNodeRsp);
    for (const MessageId id :
         {MSG_ALLIANCE_WAR_NODE_DETAIL_RSP, MSG_ALLIANCE_WAR_RETREAT_NODE_RSP, MSG_ALLIANCE_WAR_SAVE_DEFENSE_TEAM_RSP})
        answers.OnError(id, [](ErrorCode error) { AllianceWarMgr::Instance().HandleRefusal(error); });
}
} // namespace

const Feature allianceWar = [](Game& game) {
    RegisterAnswers(game.answers);
    game.starts.Add("AllianceWarMgr", &AllianceWarMgr::Init);
    GameCore::OnApplicationInFocusNetworkRequest().Add([] {
        if (GameModes::Current() == GAMEMODE_ALLIANCE_WAR) AllianceWarMgr::Instance().RequestWarDetails();
    });
    game.screens.Add<GameScreenAllianceWar>("AllianceWarMap", {.prefab = "Game/screen_alliancewar", .seeThrough = true})
        .sample = [] { AllianceWarMgr::Instance().EnterMap(); };
    game.screens
        .Add<GameScreenAllianceWarNodeOverView>(
            "AllianceWarNodeOverView", {.prefab = "Game/screen_alliancewaroverview", .indoors = true, .place = "alliance"})
        .sample = [] { GameUI::SwitchWhenIdle("AllianceWarNodeOverView", AllianceWarMgr::Instance()); };
    game.screens.Add<GameScreenBasicEditTeam>("BattleAllianceWarEditTeam",
                                              {.prefab = "Game/screen_editteam", .indoors = true, .place = "field"});
    game.nodes.AddMode(GAMEMODE_ALLIANCE_WAR, &AllianceWarMgr::Instance);
    for (const ContextNodeType place : {ContextNodeType::AllianceWarMap, ContextNodeType::AllianceWarNodeOverView})
        game.nodes.Add(place, {.passby = &AllianceWarMgr::Instance});
    game.nodes.Add(ContextNodeType::AllianceWarEditTeam, {.passby = &AllianceWarMgr::Team});
    game.dialogs
        .Add<UIAllianceRaidBonusRewardPopPanel>(
            "AllianceRaidsBonusReward",
            {.prefab = "Game/dialog_bonusrewards", .ofScreen = true, .indoors = true, .place = "alliance"})
        .sample = [] { AllianceWarMgr::Instance().ExplainWar(); };
};

} // namespace kelmor
