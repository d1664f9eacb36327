#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/Ways.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/IncompleteBattle.h"
#include "battle/show/camera/CombatCameraControl.h"
#include "battle/ui/CombatArmyHUD.h"
#include "core/Game.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "net/PlayerMessage.h"
#include "proto/player.pb.h"

namespace kelmor
{
using namespace proto;

// The player comes back to a finished battle, for example from the shop.
static Process LeadOn(CombatMgr& combat)
{
    co_await NextFrame(); // not while this place is being entered
    const auto plan = Battle::Current().plan;
    const bool canRepeat = plan && plan->mayRepeat && plan->mayRepeat();
    combat.Leave(canRepeat ? BattleWay{} : WayOf(Battle::Current(), combat.Result()));
}

const Feature battle = [](Game& game) {
    CombatMgr::OnFieldSeen.Add(&CombatCameraControl::Watch);
    CombatMgr::OnArmySeen.Add(&CombatArmyHUD::Create);
    game.nodes.AddMode(GAMEMODE_BATTLE, &CombatMgr::Instance);
    game.nodes.Add(ContextNodeType::Battle, {.open = [](NodeParameters&) {
                       CombatMgr& combat = CombatMgr::Instance();
                       if (combat.Result().result != CombatResult_Unknown) LeadOn(combat);
                   }});
    game.answers.On(MSG_COMBAT_INIT_RSP, &CombatMgr::HandleLoadBattle);
    game.answers.On(MSG_COMBAT_REPLAY_SEGMENT_RSP, &CombatCommandSender::HandleCombatReplaySegmentRsp);
    for (const MessageId id : {MSG_COMBAT_REPLAY_SEGMENT_REQ, MSG_COMBAT_REPLAY_SEGMENT_RSP}) // servers use either
        game.answers.OnError(id, [](ErrorCode) {});                                           // the segment is sent again
    game.answers.On(MSG_COMBAT_END_RSP, &CombatMgr::HandleCombatResult, Errors::Mine);
    game.answers.OnError(MSG_COMBAT_END_REQ, [](ErrorCode error) { CombatMgr::Instance().HandleCombatResult(nullptr, error); });
    PlayerMessage::OnPlayerDataAsked().Add([](MsgPlayerDataReq& request) {
        if (const auto battle = GetIncompleteBattle())
            request.incompleteBattle = IncompleteBattle{
                .battleId = battle->battleId, .aliveHero = battle->aliveHero, .oppoAliveHero = battle->oppoAliveHero};
    });
};

} // namespace kelmor
