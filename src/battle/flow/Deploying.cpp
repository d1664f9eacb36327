#include "battle/deploy/Deploying.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/show/CombatCamera.h"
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
    DeployMgr::Begin();
    CombatCamera::Begin();
    Lessons::Trigger(TutorialEventTrigger::DeployEnter);
}

void CombatMgr::FinishDeploy()
{
    if (!IsInDeploy()) return;
    DeployMgr::Finish();
    DeployArea::Save();
    m_combatStartTime = Clock::Real();
    Trace("battle_initiated", {{"encounter_name", GetCombatBattleName()}});
    m_sm->Transition(kStartBattle);
}

} // namespace kelmor
