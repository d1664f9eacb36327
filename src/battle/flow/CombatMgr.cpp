#include "battle/flow/CombatMgr.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/Replays.h"
#include "core/ButtonMgr.h"
#include "core/GameCore.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "ui/GameUI.h"
#include "ui/TutorialOverlay.h"

namespace kelmor
{

void CombatMgr::Created()
{
    m_sm = SimpleStateMachine::CreateSSM(&GetObject(), "Combat Mgr");
    m_sm->AddState({.id = kIdle, .onEntry = {*this, &CombatMgr::EnterIdle}, .onExit = {*this, &CombatMgr::ExitIdle}});
    m_sm->AddState(
        {.id = kLoadScene, .onEntry = {*this, &CombatMgr::LoadScene}, .onUpdate = {*this, &CombatMgr::WaitForScene}});
    m_sm->AddState({.id = kInstall});
    m_sm->AddState({.id = kDeploy, .onEntry = {*this, &CombatMgr::EnterDeploy}});
    m_sm->AddState({.id = kWalkIn, .onEntry = {*this, &CombatMgr::EnterWalkIn}});
    m_sm->AddState({.id = kStartBattle, .onEntry = {*this, &CombatMgr::EnterStartBattle}});
    m_sm->AddState({.id = kBattle,
                    .onEntry = {*this, &CombatMgr::EnterBattle},
                    .onUpdate = {*this, &CombatMgr::UpdateBattle},
                    .onExit = {*this, &CombatMgr::ExitBattle}});
    m_sm->AddState(
        {.id = kEndBattle, .onEntry = {*this, &CombatMgr::EnterEndBattle}, .onUpdate = {*this, &CombatMgr::UpdateEndBattle}});
    m_sm->AddState({.id = kBattleReport, .onEntry = {*this, &CombatMgr::EnterBattleReport}});
    m_sm->AddState({.id = kHold, .onUpdate = {*this, &CombatMgr::BeginReplay}});
    m_sm->AddState(
        {.id = kStartReplay, .onEntry = {*this, &CombatMgr::EnterStartReplay}, .onUpdate = {*this, &CombatMgr::BeginReplay}});
    m_sm->AddState({.id = kReplay,
                    .onEntry = {*this, &CombatMgr::EnterReplay},
                    .onUpdate = {*this, &CombatMgr::UpdateReplay},
                    .onExit = {*this, &CombatMgr::ExitReplay}});
    m_sm->AddState(
        {.id = kReplayEnd, .onEntry = {*this, &CombatMgr::EnterReplayEnd}, .onUpdate = {*this, &CombatMgr::UpdateReplayEnd}});
    m_sm->AddState({.id = kDebug, .onEntry = {*this, &CombatMgr::EnterDebug}, .onUpdate = {*this, &CombatMgr::UpdateDebug}});
    CombatTimebase::Instance();
    m_sm->Transition(kIdle);
}

void CombatMgr::EnterIdle(StateName)
{
    OnReplayOpening(false);
    CombatTimebase::Reset();
}
void CombatMgr::ExitIdle(StateName) { GameCore::CheckTimescale(); }

SnapShotMode CombatMgr::Sound() const
{
    const BattleModeRow* row = Battle::Current().mode;
    const bool isDungeon = row && (row->mode == proto::BATTLE_MODE_DUNGEON || row->mode == proto::BATTLE_MODE_RANDOM_DUNGEON);
    return isDungeon ? SnapShotMode::Combat_Realm : SnapShotMode::Combat_Normal;
}

bool CombatMgr::IsIdle() const { return m_sm->IsState(kIdle); }
bool CombatMgr::IsInDeploy() const { return m_sm->IsState(kDeploy); }
bool CombatMgr::IsInCombat() const { return m_sm->IsState(kBattle); }
bool CombatMgr::IsEnding() const { return m_sm->IsState(kEndBattle) || m_sm->IsState(kBattleReport); }

bool CombatMgr::IsInstalling() const { return m_sm->IsState(kLoadScene) || m_sm->IsState(kInstall); }
bool CombatMgr::TaskHasProgress() const { return IsInstalling(); }
std::string CombatMgr::TaskDescription() const
{
    return m_sm->IsState(kInstall) ? Localisation::Get("BATTLE/DEPLOYING_ARMIES") : std::string();
}

std::string CombatMgr::GetCombatBattleName()
{
    const Battle& battle = Battle::Current();
    return battle.mode->mode == proto::BATTLE_MODE_CAMPAIGN ? battle.campaign : EnumName(battle.mode->mode);
}

bool CombatMgr::UseEnemyAnimationCamera()
{
    return Battle::Current().isReplay || EqualsIgnoringCase(Preferences::GetText("UseEnemyAnimationCamera"), "TRUE");
}

void CombatMgr::AppPaused()
{
    m_isAway = true;
    PauseIfAway();
}
void CombatMgr::AppResumed() { m_isAway = m_isAway && CanPause() && GameUI::IsAnyDialogOpened(); }

// Broadcasts go on without the player, and a lesson mustn't be interrupted.
bool CombatMgr::CanPause() const
{
    const bool isRunning = IsInCombat() || (m_sm->IsState(kReplay) && Battle::Current().replay->screen.empty());
    return isRunning && !TutorialOverlay::IsOpMasked() && !ButtonMgr::IsForbidden("CombatPause");
}

// Also called each frame: the fight may begin while the player is away, and another dialog delays the pause until it closes.
void CombatMgr::PauseIfAway()
{
    if (GameCore::IsPaused()) m_isAway = false;
    if (m_isAway && CanPause() && !GameUI::IsAnyDialogOpened()) onCombatPause();
}

} // namespace kelmor
