#include "battle/ai/minds/AiStates.h"

#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/ai/minds/Casting.h"
#include "battle/ai/ways/TargetMgr.h"

namespace kelmor
{
using namespace proto;

void IAiState::AddTo(StateName id)
{
    mySM->AddState({.id = id,
                    .onEntry = {*this, &IAiState::IAS_OnEnter},
                    .onUpdate = {*this, &IAiState::IAS_OnUpdate},
                    .onExit = {*this, &IAiState::IAS_OnExit}});
}

// ---- the basic attack

bool DefaultAbilityState::IsReady() const
{
    return myAI->CurrentTarget && MyArmy().DefaultAbility() && MyArmy().DefaultAbility().IsReady() &&
           !CombatTimebase::CombatPaused();
}
bool DefaultAbilityState::ShouldAbort() const { return !myAI->HasHP() || MyArmy().IsCombatStunned() || m_abort; }

void DefaultAbilityState::IAS_OnEnter()
{
    m_active = true;
    FireDefaultAbility(*myAI);
}
void DefaultAbilityState::IAS_OnUpdate()
{
    if ((MyArmy().DefaultAbility().IsDone() && MyArmy().IsIdle()) || ShouldAbort()) mySM->Transition(m_idleState);
}
void DefaultAbilityState::IAS_OnExit()
{
    m_active = m_abort = false;
    MyArmy().DefaultAbility().isHeld = false;
}

// ---- the active ability

void ActiveAbilityState::IAS_OnEnter()
{
    if (!FireActiveAbility(*myAI)) mySM->Transition(m_idleState);
}
void ActiveAbilityState::IAS_OnUpdate()
{
    if (MyArmy().HasCast()) mySM->Transition(m_idleState);
}
void ActiveAbilityState::IAS_OnExit() { MyArmy().ActiveAbility().isHeld = false; }

// ---- stunned, fallen, victorious

bool StunState::ShouldStun() const { return MyArmy().IsCombatStunned() && myAI->HasHP(); }
void StunState::IAS_OnEnter() { Post::StunArmy(MyArmy().ICO_Id, true); }
void StunState::IAS_OnUpdate()
{
    if (!ShouldStun()) mySM->Transition(m_idleState);
}
void StunState::IAS_OnExit() { Post::StunArmy(MyArmy().ICO_Id, false); }

void DeathState::IAS_OnEnter()
{
    myAI->CommandDied();
    mySM->Lock = true;
}

void VictoryState::IAS_OnEnter()
{
    myAI->CommandVictory();
    mySM->Lock = true;
}

} // namespace kelmor
