#include "modes/dungeons/GoblinMinds.h"

#include "battle/Battlefield.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/minds/Casting.h"
#include "battle/ai/ways/TargetMgr.h"

namespace kelmor
{

namespace
{
const StateName kPause{"Pause"}, kIdle{"Idle"}, kGather{"Gather"}, kMove{"Move"}, kActive{"Active"}, kDeath{"Death"};
} // namespace

void RealmGatherSM::Initialize(ArmyAI& ai)
{
    AISMBAse::Initialize(ai);
    SM->AddState({.id = kPause});
    SM->AddState({.id = kIdle, .onUpdate = {*this, &RealmGatherSM::BeIdle}});
    SM->AddState({.id = kGather,
                  .onEntry = {*this, &RealmGatherSM::BeginGather},
                  .onUpdate = {*this, &RealmGatherSM::Gather},
                  .onExit = {*this, &RealmGatherSM::EndGather}});
    SM->AddState({.id = kMove, .onEntry = {*this, &RealmGatherSM::BeginMove}, .onUpdate = {*this, &RealmGatherSM::Move}});
    SM->AddState({.id = kActive,
                  .onEntry = {*this, &RealmGatherSM::BeginActive},
                  .onUpdate = {*this, &RealmGatherSM::BeActive},
                  .onExit = {*this, &RealmGatherSM::EndActive}});
    SM->AddState({.id = kDeath, .onEntry = {*this, &RealmGatherSM::BeginDeath}});
    SM->Transition(kIdle);
    ai.DisableSearch = true;
}

void RealmGatherSM::EndCombat()
{
    if (!SM->Lock) SM->Transition(kPause);
}

void RealmGatherSM::Update()
{
    const bool isBusy = SM->IsState(kActive) || SM->IsState(kPause);
    if (!isBusy && (!MyAI->HasHP() || m_triggerDeath)) SM->Transition(kDeath);
}

// The goblin only uses its ability when it leaves.
void RealmGatherSM::TriggerActive() { AbortActiveAbility(MyAI->MyArmy->ICO_Id); }

void RealmGatherSM::ActivateMoveSequence(const Vec3& place, bool stop)
{
    m_movePosition = place;
    m_stopAfterMove = stop;
    SM->Transition(kActive);
}
void RealmGatherSM::RetreatToPosition(const Vec3& place)
{
    m_movePosition = place;
    m_stopAfterMove = true;
    SM->Transition(kMove);
}
bool RealmGatherSM::IsShutDown() const { return SM->IsState(kPause); }

// ---- states

void RealmGatherSM::BeIdle()
{
    const Ability& ability = MyAI->MyArmy->DefaultAbility();
    if (MyAI->IsRunning() && ability && ability.IsReady()) SM->Transition(kGather);
}

void RealmGatherSM::BeginGather() { FireDefaultAbility(*MyAI); }
void RealmGatherSM::Gather()
{
    if (MyAI->MyArmy->DefaultAbility().IsDone() && MyAI->MyArmy->IsIdle()) SM->Transition(kIdle);
}
void RealmGatherSM::EndGather() { MyAI->MyArmy->DefaultAbility().isHeld = false; }

void RealmGatherSM::BeginActive()
{
    if (!MyAI->MyArmy->ActiveAbility() || !FireActiveAbility(*MyAI)) SM->Transition(kMove);
}
void RealmGatherSM::BeActive()
{
    if (MyAI->MyArmy->ActiveAbility().IsDone() && MyAI->MyArmy->IsIdle()) SM->Transition(kMove);
}
void RealmGatherSM::EndActive()
{
    MyAI->MyArmy->ActiveAbility().isHeld = false;
    MyAI->MyArmy->DisableTargeting = true;
    TargetMgr::CancelTargetFor(*MyAI);
}

void RealmGatherSM::BeginMove()
{
    MyAI->MyArmy->DisableTargeting = true;
    if (m_stopAfterMove) MyAI->MyArmy->IgnoresCameraWatcher = true;
    Post::MoveToPoint(MyAI->MyArmy->ICO_Id, m_movePosition);
}
void RealmGatherSM::Move()
{
    if (!Battlefield::IsWithinRange(MyAI->Position(), m_movePosition, 0)) return;
    if (m_stopAfterMove) {
        MyAI->CommandVictory();
        SM->Transition(kPause);
    } else {
        MyAI->MyArmy->DisableTargeting = false;
        SM->Transition(kIdle);
    }
}

void RealmGatherSM::BeginDeath()
{
    MyAI->CommandDied();
    SM->Lock = true;
}

} // namespace kelmor
