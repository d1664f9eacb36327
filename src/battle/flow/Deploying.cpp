#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "ui/GameUI.h"

// The player places his armies, or just begins.
namespace kelmor
{

void CombatMgr::EnterDeploy(StateName) { GameUI::SwitchWhenIdle("CombatDeploy", *this); }

void CombatMgr::FinishDeploy()
{
    if (IsInDeploy()) m_sm->Transition(kStartBattle);
}

void CombatMgr::AbortDeploy() { Leave(); }

} // namespace kelmor
