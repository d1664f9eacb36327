#include "battle/ai/minds/TowerSM.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/TargetFilter.h"
#include "battle/abilities/AbilityQueue.h"

namespace kelmor
{
namespace
{
const StateName kPause{"Pause"}, kIdle{"Idle"}, kDefaultAbility{"DefaultAbility"}, kActive{"Active"}, kDeath{"Death"},
    kVictory{"Victory"}, kStun{"Stun"};
} // namespace

void TowerSM::Initialize(ArmyAI& ai)
{
    AISMBAse::Initialize(ai);
    ai.DisableSearch = true; // this state machine chooses the targets
    ai.HideIndicators = false;
    m_attackRange = ai.MyArmy->ICO_Stats.AttackRange() + kMoveRangeTolerance;
    SM->AddState({.id = kPause});
    SM->AddState({.id = kIdle, .onUpdate = {*this, &TowerSM::UpdateIdle}});
    m_states.reset(new States{{ai, *SM, kIdle}, {ai, *SM, kIdle}, {ai, *SM, kIdle}, {ai, *SM}, {ai, *SM}});
    m_states->defaultAbility.AddTo(kDefaultAbility);
    m_states->activeAbility.AddTo(kActive);
    m_states->death.AddTo(kDeath);
    m_states->victory.AddTo(kVictory);
    m_states->stun.AddTo(kStun);
    SM->Transition(kPause);
}

void TowerSM::BeginCombat()
{
    SM->Transition(kIdle);
    MyAI->SetMarchPhase(false);
}
void TowerSM::EndCombat()
{
    if (!SM->Lock) SM->Transition(kPause);
}

void TowerSM::TriggerActive()
{
    if (!MyAI->MyArmy->ActiveAbility()) return AbortActiveAbility(MyAI->MyArmy->ICO_Id);
    m_states->defaultAbility.AbortAbility();
    m_triggerActiveAbility = true;
}

void TowerSM::UpdateIdle()
{
    UpdateTarget();
    const auto& pair = MyAI->CurrentTarget;
    if (m_states->death.ShouldDie() || m_triggerDeath)
        SM->Transition(kDeath);
    else if (std::exchange(m_triggerVictory, false))
        SM->Transition(kVictory);
    else if (MyAI->MyArmy->IsCombatStunned())
        SM->Transition(kStun);
    else if (std::exchange(m_triggerActiveAbility, false))
        SM->Transition(kActive);
    else if (m_states->defaultAbility.IsReady() && pair && pair->IsValid() && !MyAI->Dummy)
        SM->Transition(kDefaultAbility);
}

bool TowerSM::IsInRange(const ArmyAI& enemy) const
{
    return enemy.MyArmy && enemy.MyArmy->IsAlive() &&
           Battlefield::IsWithinRange(enemy.Position(), MyAI->Position(), m_attackRange);
}

void TowerSM::UpdateTarget()
{
    if (const auto& pair = MyAI->CurrentTarget) {
        if (pair->Target && IsInRange(*pair->Target)) return;
        MyAI->ManualClearTarget();
    }
    std::vector<ICombatObject*> enemies = GetAllTargets(MyAI->MyArmy->ICO_Team, &TargetEnemies);
    std::erase_if(enemies, [this](const ICombatObject* enemy) {
        return !Battlefield::IsWithinRange(enemy->ICO_Position(), MyAI->Position(), m_attackRange);
    });
    if (const ICombatObject* nearest = Battlefield::GetClosestTarget(enemies, MyAI->Position()))
        MyAI->ManualSetTarget(*CombatObjMgr::GetArmy(nearest->ICO_Id));
}

} // namespace kelmor
