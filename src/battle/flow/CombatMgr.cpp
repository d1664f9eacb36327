#include "battle/flow/CombatMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/flow/CombatStates.h"
#include "core/Ask.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"

namespace kelmor
{

void CombatMgr::Created()
{
    m_sm = SimpleStateMachine::CreateSSM(&GetObject(), "Combat Mgr");
    m_sm->AddState({.id = kIdle, .onEntry = {*this, &CombatMgr::EnterIdle}});
    m_sm->AddState(
        {.id = kLoadScene, .onEntry = {*this, &CombatMgr::LoadScene}, .onUpdate = {*this, &CombatMgr::WaitForScene}});
    m_sm->AddState({.id = kInstall});
    m_sm->AddState({.id = kDeploy, .onEntry = {*this, &CombatMgr::EnterDeploy}});
    m_sm->AddState({.id = kStartBattle, .onEntry = {*this, &CombatMgr::EnterStartBattle}});
    m_sm->AddState({.id = kBattle,
                    .onEntry = {*this, &CombatMgr::EnterBattle},
                    .onUpdate = {*this, &CombatMgr::UpdateBattle},
                    .onExit = {*this, &CombatMgr::ExitBattle}});
    m_sm->AddState(
        {.id = kEndBattle, .onEntry = {*this, &CombatMgr::EnterEndBattle}, .onUpdate = {*this, &CombatMgr::UpdateEndBattle}});
    m_sm->AddState({.id = kBattleReport, .onEntry = {*this, &CombatMgr::EnterBattleReport}});
    CombatTimebase::Instance();
    m_sm->Transition(kIdle);
}

void CombatMgr::EnterIdle(StateName) { CombatTimebase::Reset(); }

bool CombatMgr::IsIdle() const { return m_sm->IsState(kIdle); }
bool CombatMgr::IsInDeploy() const { return m_sm->IsState(kDeploy); }
bool CombatMgr::IsInCombat() const { return m_sm->IsState(kBattle); }
bool CombatMgr::IsEnding() const { return m_sm->IsState(kEndBattle) || m_sm->IsState(kBattleReport); }

bool CombatMgr::TaskHasProgress() const { return m_sm->IsState(kLoadScene) || m_sm->IsState(kInstall); }
std::string CombatMgr::TaskDescription() const
{
    return m_sm->IsState(kInstall) ? Localisation::Get("BATTLE/DEPLOYING_ARMIES") : std::string();
}

void CombatMgr::AppPaused()
{
    if (IsInCombat() && !CombatTimebase::CombatPaused()) onCombatPause();
}

void CombatMgr::GiveUp(const Text& why)
{
    Notice("ERROR/EXCEPTION_TITLE", why, {.yes = "OKAY"});
    Leave();
}

} // namespace kelmor
