#include "battle/deploy/Deploying.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/show/CombatCamera.h"
#include "ui/GameUI.h"

// The player places his armies, or just begins.
namespace kelmor
{

void CombatMgr::EnterDeploy(StateName)
{
    GameUI::SwitchWhenIdle("CombatDeploy", *this);
    DeployMgr::Begin();
    CombatCamera::Begin();
}

void CombatMgr::FinishDeploy()
{
    if (!IsInDeploy()) return;
    DeployMgr::Finish();
    DeployArea::Save();
    m_sm->Transition(kStartBattle);
}

void CombatMgr::AbortDeploy()
{
    DeployMgr::Finish();
    Leave();
}

} // namespace kelmor
