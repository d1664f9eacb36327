#include "modes/dungeons/PillarMind.h"

#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/minds/Casting.h"
#include "battle/ai/ways/TargetMgr.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const StateName kPause{"Pause"}, kBeginCombat{"BeginCombat"}, kIdle{"Idle"}, kHidden{"Hidden"}, kShow{"Show"},
    kHealing{"Healing"}, kFireActive{"FireActive"}, kActive{"Active"}, kDeath{"Death"};
constexpr float kBadlyHurt = 0.2f, kWhole = 0.95f; // shares of the lord's health
} // namespace

void RealmPillarSM::Initialize(ArmyAI& ai)
{
    using Self = RealmPillarSM;
    AISMBAse::Initialize(ai);
    SM->AddState({.id = kPause});
    SM->AddState({.id = kBeginCombat, .onEntry = {*this, &Self::WaitToBegin}, .onUpdate = {*this, &Self::Begin}});
    SM->AddState({.id = kIdle, .onUpdate = {*this, &Self::BeIdle}});
    SM->AddState({.id = kHidden, .onEntry = {*this, &Self::Hide}, .onUpdate = {*this, &Self::BeHidden}});
    SM->AddState({.id = kShow, .onEntry = {*this, &Self::ShowUp}, .onUpdate = {*this, &Self::BeShown}});
    SM->AddState({.id = kHealing,
                  .onEntry = {*this, &Self::BeginHeal},
                  .onUpdate = {*this, &Self::Heal},
                  .onExit = {*this, &Self::EndHeal}});
    SM->AddState({.id = kFireActive, .onEntry = {*this, &Self::FireActive}});
    SM->AddState({.id = kActive,
                  .onEntry = {*this, &Self::BeginActive},
                  .onUpdate = {*this, &Self::BeActive},
                  .onExit = {*this, &Self::EndActive}});
    SM->AddState({.id = kDeath, .onEntry = {*this, &Self::BeginDeath}});
    SM->Transition(kPause);
    ai.MyArmy->DisableTargeting = true;
}

void RealmPillarSM::BeginCombat() { SM->Transition(kBeginCombat); }
void RealmPillarSM::EndCombat()
{
    if (!SM->Lock) SM->Transition(kPause);
}
void RealmPillarSM::WaitToBegin() { SM->WaitTime = CombatBeginWaitTime; }
void RealmPillarSM::Begin() { SM->Transition(kHidden); }

void RealmPillarSM::TriggerActive()
{
    if (SM->IsState(kFireActive)) SM->Transition(kActive);
}

void RealmPillarSM::TriggerVictory()
{
    if (SM->Lock) return;
    Post::HideArmy(MyAI->MyArmy->ICO_Id, true);
    SM->Transition(kPause);
    MyAI->CommandVictory();
}

void RealmPillarSM::SetTarget(ArmyAI& lord)
{
    m_lord = lord;
    Post::SetArmyTarget(MyAI->MyArmy->ICO_Id, lord.MyArmy->ICO_Id, 0, COMBAT_PAIR_NONE);
}

float RealmPillarSM::LordsHealth() const
{
    const ArmyStats& stats = m_lord->MyArmy->ICO_Stats;
    return static_cast<float>(m_lord->MyArmy->Health()) / static_cast<float>(std::max(stats.MaxHp(), 1));
}

void RealmPillarSM::LetLordFight(bool isAttacked) const
{
    if (!m_lord || !m_lord->MyArmy) return;
    m_lord->MyArmy->DisableTargeting = !isAttacked;
    m_lord->DisableSearch = !isAttacked;
}

// ---- hidden

void RealmPillarSM::Hide()
{
    Post::HideArmy(MyAI->MyArmy->ICO_Id, true);
    MyAI->MyArmy->DisableTargeting = true;
    TargetMgr::CancelTargetFor(*MyAI);
    LetLordFight(true);
}
void RealmPillarSM::BeHidden()
{
    if (PillarActive && (IsFreed() || LordsHealth() < kBadlyHurt)) SM->Transition(kShow);
}

// ---- visible, shielding the lord

void RealmPillarSM::ShowUp() { Post::HideArmy(MyAI->MyArmy->ICO_Id, false); }
void RealmPillarSM::BeShown()
{
    const Army& army = *MyAI->MyArmy;
    if (army.IsIdle() && (!army.MyCommander || army.MyCommander->IsIdle())) SM->Transition(IsFreed() ? kActive : kFireActive);
}

void RealmPillarSM::FireActive()
{
    const Ability& ability = MyAI->MyArmy->ActiveAbility();
    if (ability && ability.IsReady())
        TriggerCommanderAbility(MyAI->MyArmy->ICO_Id); // calls back
    else
        SM->Transition(kActive);
}

void RealmPillarSM::BeginActive()
{
    const Ability& ability = MyAI->MyArmy->ActiveAbility();
    if (IsFreed() || !ability || !FireActiveAbility(*MyAI)) SM->Transition(kIdle);
}
void RealmPillarSM::BeActive()
{
    const bool isShielded = IsFreed() || m_lord->MyArmy->IsCombatTurtle();
    if (MyAI->MyArmy->ActiveAbility().IsDone() && MyAI->MyArmy->IsIdle() && isShielded) SM->Transition(kIdle);
}
void RealmPillarSM::EndActive()
{
    MyAI->MyArmy->ActiveAbility().isHeld = false;
    MyAI->MyArmy->DisableTargeting = false;
    if (IsFreed()) return;
    LetLordFight(false);
    const auto isFriend = [](const Army* army) { return army->ICO_Team == TEAM_FRIEND && army->IsAlive(); };
    if (std::ranges::count_if(CombatObjMgr::GetAllArmies(), isFriend) < 2)
        TargetMgr::CancelTargetFor(*m_lord);
    else
        TargetMgr::CancelAttackersFor(*m_lord, m_lord->CurrentTarget.get());
}

// ---- healing the lord

void RealmPillarSM::BeIdle()
{
    const Ability& heal = MyAI->MyArmy->DefaultAbility();
    if (!MyAI->HasHP() || m_triggerDeath)
        SM->Transition(kDeath);
    else if (IsFreed())
        return;
    else if (LordsHealth() > kWhole && !m_lord->MyArmy->IsCombatTurtle())
        SM->Transition(kHidden);
    else if (heal && heal.IsReady())
        SM->Transition(kHealing);
}
void RealmPillarSM::BeginHeal() { FireDefaultAbility(*MyAI); }
void RealmPillarSM::Heal()
{
    if (MyAI->MyArmy->DefaultAbility().IsDone() && MyAI->MyArmy->IsIdle()) SM->Transition(kIdle);
}
void RealmPillarSM::EndHeal() { MyAI->MyArmy->DefaultAbility().isHeld = false; }

void RealmPillarSM::BeginDeath()
{
    MyAI->CommandDied();
    SM->Lock = true;
    LetLordFight(true);
}

} // namespace kelmor
