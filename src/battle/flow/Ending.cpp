#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/FieldCamera.h"
#include "battle/flow/OwnRules.h"
#include "core/Ask.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "platform/Trace.h"
#include "ui/GameUI.h"

#include <fmt/format.h>

// The end of a battle: victory animations, then the report to the server.
namespace kelmor
{
using namespace proto;

static Process CloseScreen(CombatMgr& battle, double delay)
{
    if (delay > 0) co_await Seconds(delay);
    if (battle.IsEnding()) GameUI::SwitchScreen("Empty", true);
}

void CombatMgr::EnterEndBattle(StateName)
{
    const float barStays = Battle::Current().rules ? Battle::Current().rules->BarStays() : 0;
    CloseScreen(*this, barStays);
    m_watchdog = 6;
    const CombatResult result = BattleMgr::Result();
    if (result != CombatResult_Retreat && !IsTimeOut()) CombatTimebase::LastBlow();
    if (result != CombatResult_Retreat && IFieldCamera::s_current)
        IFieldCamera::s_current->ShowWinners(result == CombatResult_Victory ? TEAM_FRIEND : TEAM_ENEMY);
    m_sm->WaitTime = barStays + std::max(Battle::Current().mode->endDelay, 1.0f);
}

void CombatMgr::UpdateEndBattle()
{
    std::string actives;
    const bool isTimeOut = IsTimeOut(); // then towers shoot on
    for (const ArmyAI* mind : CombatObjMgr::GetAllAIs())
        if (const Ref<Army> army = mind->MyArmy; army && mind->IsRunning() && !(isTimeOut && army->ICO_IsTower()))
            actives += fmt::format("{}-{} {}, ", army->ICO_HeroId(), army->ICO_Team == TEAM_FRIEND ? "F" : "E",
                                   army->ArmyState().Text());
    if (!actives.empty()) {
        m_watchdog -= static_cast<float>(Clock::Frame());
        if (m_watchdog > 0) return;
        LogError("EndBattle force shutdown -  Actives: {}", actives);
    }
    Battle::Current().isDebug ? RestartDebug() : m_sm->Transition(kBattleReport);
}

void CombatMgr::EnterBattleReport(StateName)
{
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs())) mind->EndCombat();
    for (Army* army : CombatObjMgr::GetAllArmies()) army->CurrentTarget = nullptr; // otherwise its soldiers would strike on
    CommandRunner::ProcessCommands();
    SendServerResults();
}

// Without an answer the rewards would be lost and the player couldn't continue, so the player can send the report again.
Process CombatMgr::TellServer(MsgCombatEndReq report)
{
    m_reported = {.id = report.battleId, .mode = Battle::Current().mode};
    const auto isAwaited = [this, id = report.battleId] { return m_sm->IsState(kBattleReport) && Battle::Current().id == id; };
    for (co_await CombatCommandSender::EndCombat(report); isAwaited(); co_await CombatCommandSender::EndCombat(report)) {
        const bool again =
            co_await Ask("ERROR/EXCEPTION_TITLE", "COMBAT/REPORT_LOST", {.yes = "COMBAT/REPORT_RETRY", .no = "EXIT"});
        if (!isAwaited()) co_return;
        if (!again) co_return Leave();
    }
}

void CombatMgr::SendServerResults()
{
    const Battle& battle = Battle::Current();
    if (battle.mode->end == EndRule::Never) return;
    MsgCombatEndReq request{.battleId = battle.id,
                            .result = BattleMgr::Result(),
                            .score = BattleMgr::Score(),
                            .progress = BattleMgr::Progress(),
                            .duration = RoundUp(m_combatTracker.CombatTime),
                            .teamEnergy = Truncate(EnergyMgr::Of(TEAM_FRIEND).CurrentEnergy()),
                            .battleTrack = m_combatTracker.LoadBattleTracking(),
                            .playerCmdHeroId = m_entry.playerCmdHeroId,
                            .opponentCmdHeroId = m_entry.opponentCmdHeroId};
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        if (battle.rules && !battle.rules->Counts(*army)) continue;
        const int most = army->ICO_Stats.MaxHp(), left = army->Health();
        request.heroStatus.push_back({.heroId = army->GetHero().info.id,
                                      .hp = left,
                                      .troopCount = army->Soldiers.Count(),
                                      .causalty = most - left,
                                      .hpRate = most < 1 ? 0 : RoundUp(static_cast<double>(left) / most * 10000),
                                      .power = PowerOfArmy(*army),
                                      .ownedBy = army->ICO_Team});
    }
    TellServer(std::move(request));
    Lessons::Trigger(TutorialEventTrigger::CombatEnd);
    Trace("battle_result", {{"encounter_name", GetCombatBattleName()},
                            {"encounter_result", ToLower(EnumName(BattleMgr::Result()))},
                            {"time_length", fmt::format("{}", Clock::Real() - m_combatStartTime)}});
}

} // namespace kelmor
