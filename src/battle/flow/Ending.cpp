#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "player/CampaignRecords.h"
#include "player/PlayerMgr.h"
#include "ui/GameUI.h"

// The last cheers, the server's answer, the report.
namespace kelmor
{
using namespace proto;

void CombatMgr::EnterEndBattle(StateName)
{
    GameUI::SwitchScreen("Empty", true);
    m_watchdog = 6;
    m_sm->WaitTime = std::max(Battle::Current().mode->endDelay, 1.0f);
}

void CombatMgr::UpdateEndBattle()
{
    const auto& minds = CombatObjMgr::GetAllAIs();
    if (std::ranges::any_of(minds, [](const ArmyAI* mind) { return mind->IsRunning(); })) {
        m_watchdog -= static_cast<float>(Clock::Frame());
        if (m_watchdog > 0) return;
        LogError("EndBattle force shutdown - {} armies still act", minds.size());
    }
    m_sm->Transition(kBattleReport);
}

void CombatMgr::EnterBattleReport(StateName)
{
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs())) mind->EndCombat();
    CommandRunner::ProcessCommands();
    SendServerResults();
}

void CombatMgr::SendServerResults()
{
    const Battle& battle = Battle::Current();
    if (battle.mode->end == EndRule::Never) return;
    MsgCombatEndReq request{.battleId = battle.id,
                            .result = BattleMgr::Result(),
                            .score = BattleMgr::Score(),
                            .progress = 0.0f,
                            .duration = RoundUp(m_combatTime),
                            .teamEnergy = Truncate(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy())};
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const int most = army->ICO_Stats.MaxHp(), left = army->Health();
        request.heroStatus.push_back({.heroId = army->GetHero().info.id,
                                      .hp = left,
                                      .troopCount = 0,
                                      .causalty = most - left,
                                      .hpRate = most < 1 ? 0 : RoundUp(static_cast<double>(left) / most * 10000),
                                      .ownedBy = army->ICO_Team});
    }
    CombatCommandSender::EndCombat(std::move(request));
}

void CombatMgr::HandleCombatResult(MsgCombatEndRsp* result, ErrorCode error)
{
    if (error != NONE || !result) {
        Notice("ERROR/EXCEPTION_TITLE", Text("ERROR/EXCEPTION_TEXT", {std::to_string(error)}), {.yes = "OKAY"});
        m_sm->Transition(kIdle);
        CombatObjMgr::Clear();
        return static_cast<void>(SwitchTo(ContextNodeType::Manor));
    }
    m_result = std::move(*result);
    if (Player* player = PlayerMgr::GetLocalPlayer(); player && m_result.record.Has())
        player->Get<CampaignRecords>().UpdateCampaignHistory(m_result.record);
    if (m_sm->IsState(kBattleReport)) ShowReport();
}

void CombatMgr::ShowReport()
{
    m_sm->Transition(kIdle);
    GameUI::SwitchWhenIdle("CombatReport", *this, "screen_combat_replayend");
}

} // namespace kelmor
