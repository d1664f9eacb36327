#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/DeployArea.h"
#include "core/Lessons.h"
#include "engine/Engine.h"
#include "platform/Trace.h"
#include "ui/GameUI.h"

// The player places his armies, or just begins.
namespace kelmor
{

void CombatMgr::EnterDeploy(StateName)
{
    GameUI::SwitchWhenIdle("CombatDeploy", *this);
    OnDeploying(true);
    Lessons::Trigger(TutorialEventTrigger::DeployEnter);
}

void CombatMgr::FinishDeploy()
{
    if (!IsInDeploy()) return;
    OnDeploying(false);
    DeployArea::Save();
    m_combatStartTime = Clock::Real();
    Trace("battle_initiated", {{"encounter_name", GetCombatBattleName()}});
    m_sm->Transition(kStartBattle);
}

} // namespace kelmor
