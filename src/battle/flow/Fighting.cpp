#include "battle/AbilityQueue.h"
#include "battle/Battle.h"
#include "battle/CombatCommandSender.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "config/Configurations.h"
#include "net/Send.h"
#include "ui/GameUI.h"

// From the server's "go" to the last blow.
namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kTimeLimit{"PvpTimer", 0};
}

void CombatMgr::EnterStartBattle(StateName) { AskToStart(); }

Process CombatMgr::AskToStart()
{
    const Answer answer = co_await Send<MSG_COMBAT_START_REQ>({.battleId = Battle::Current().id});
    if (!m_sm->IsState(kStartBattle)) co_return;
    answer ? m_sm->Transition(kBattle) : AbortDeploy();
}

void CombatMgr::EnterBattle(StateName)
{
    GameUI::SwitchWhenIdle("CombatNew", *this, "entry_battle?");
    m_combatTime = 0;
    BeginCombat();
}

MsgCombatCommandSetHeader CombatMgr::CreateBattleData() const
{
    const Battle& battle = Battle::Current();
    MsgCombatCommandSetHeader header{
        .battleId = battle.id, .mode = battle.mode->mode, .opponentUserId = battle.opponent, .scene = battle.scene};
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        BattleHero hero{.memHero = army->GetHero().info,
                        .row = army->ICO_DeployRow(),
                        .column = army->ICO_DeployCol(),
                        .heroId = army->ICO_Id,
                        .maxHp = army->ICO_Stats.MaxHp()};
        if (army->IsBoss) hero.isBoss = true;
        if (const int casualty = army->ICO_Stats.MaxHp() - army->ICO_Stats.CurrentHp(); casualty > 0) hero.casualty = casualty;
        (army->ICO_Team == TEAM_FRIEND ? header.playerHeroes : header.enemyHeroes).push_back(std::move(hero));
    }
    return header;
}

void CombatMgr::BeginCombat()
{
    AbilityQueue::Reset();
    Battle& battle = Battle::Current();
    if (battle.mode->timer && Configuration().GetBool(battle.mode->timer, false)) battle.timeLimit = kTimeLimit;
    m_timeOutAt = CombatTimebase::TotalTime() + battle.timeLimit;
    CommandRunner::Clear();
    CommandRunner::CombatInitData() = CreateBattleData();
    CombatCommandSender::StartCombat(Battle::Current().id);
    EnergyMgr::ResetBoth();
    BattleMgr::Begin();
    SetAutoBattleMode(m_autos[Battle::Current().mode->mode]);
    onCombatReady();
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs())) mind->BeginCombat();
    EnemyBot::StartCombat();
}

void CombatMgr::UpdateBattle()
{
    m_combatTime += CombatTimebase::DeltaTime();
    BattleMgr::Update(IsTimeOut());
    if (BattleMgr::IsComplete()) m_sm->Transition(kEndBattle);
}

void CombatMgr::ExitBattle(StateName)
{
    EnemyBot::StopCombat();
    CommandRunner::EndCombat();
    if (CombatTimebase::CombatPaused()) CombatTimebase::UnpauseCombat();
    m_autos[Battle::Current().mode->mode] = m_auto;
}

void CombatMgr::SetAutoBattleMode(bool isAuto)
{
    m_auto = isAuto;
    EnemyBot::EnableCombat(TEAM_FRIEND, isAuto);
}

} // namespace kelmor
