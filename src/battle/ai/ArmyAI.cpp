#include "battle/ai/ArmyAI.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/abilities/AbilityQueue.h"
#include "battle/ai/minds/AISMBAse.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "config/Configurations.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Log.h"

#include <cmath>
#include <fmt/format.h>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kWatchdog{"AiWatchDogEnabled", false}, kTargetWatcher{"AiTargetWatcherEnabled", false};
const Name kPause{"Pause"}, kActiveAbility{"ActiveAbility"}, kRetreat{"Retreat"}, kDeath{"Death"}, kVictory{"Victory"};

const BattleWork s_work{BattleStep::Minds, &ArmyAI::UpdateAll};

void TriggerActive(int armyId)
{
    if (ArmyAI* mind = CombatObjMgr::GetAI(armyId)) mind->TriggerActiveAbility();
}
const bool s_fires = (AbilityQueue::fire = &TriggerActive, true);
} // namespace

// ---- creation and end

BehaviorTree* ArmyAI::Tree() const { return GetObject().Get<BehaviorTree>(); }

void ArmyAI::Initialize(std::string_view tree, Army& army)
{
    MyArmy = army;
    m_tree = tree;
    auto& mind = GetObject().GetOrAdd<BehaviorTree>();
    mind.AutoUpdate = false; // all minds think in one order
    mind.Use(tree, *this);
    mind.Set(kPause, true);
}

void ArmyAI::Initialize(std::shared_ptr<AISMBAse> machine, Army& army)
{
    MyArmy = army;
    MyAISM = std::move(machine);
    MyAISM->Initialize(*this);
}

void ArmyAI::BeginCombat()
{
    m_isRunning = true;
    m_marchPhase = !Dummy;
    if (BehaviorTree* tree = Tree(); tree && !Dummy) tree->Set(kPause, false);
    if (MyAISM) MyAISM->BeginCombat();
    MyArmy->FirePassiveAbilities();
}

void ArmyAI::EndCombat()
{
    if (BehaviorTree* tree = Tree()) tree->Set(kPause, true);
    if (MyAISM) MyAISM->EndCombat();
}

void ArmyAI::Destroyed()
{
    if (!Engine::IsQuitting()) TargetMgr::CancelTargetFor(*this);
}

void ArmyAI::CommandDied()
{
    m_isRunning = false;
    TargetMgr::CancelTargetFor(*this);
    Post::Die(MyArmy->ICO_Id);
}
void ArmyAI::CommandVictory()
{
    Post::Victory(MyArmy->ICO_Id);
    m_isRunning = false;
}

// ---- requests

void ArmyAI::TriggerActiveAbility() { MyAISM ? MyAISM->TriggerActive() : Tree()->Set(kActiveAbility, true); }
void ArmyAI::Victory() { MyAISM ? MyAISM->TriggerVictory() : Tree()->Set(kVictory, true); }
void ArmyAI::Retreat()
{
    if (!MyAISM) Tree()->Set(kRetreat, true);
}
void ArmyAI::KillArmy()
{
    TargetMgr::CancelTargetFor(*this);
    MyAISM ? MyAISM->TriggerDeath() : Tree()->Set(kDeath, true);
}

void ArmyAI::ManualSetTarget(const Army& target)
{
    CurrentTarget = TargetMgr::SetManualTarget(*this, &target);
    if (CurrentTarget) Post::SetArmyTarget(MyArmy->ICO_Id, target.ICO_Id, CurrentTarget->SlotNum, CurrentTarget->BonusType);
}

void ArmyAI::ManualClearTarget()
{
    TargetMgr::ClearManualTarget(*this);
    CurrentTarget = nullptr;
    Post::SetArmyTarget(MyArmy->ICO_Id, 0, 0, COMBAT_PAIR_NONE);
}

// ---- perception

bool ArmyAI::IsTargetInReach() const
{
    return CurrentTarget && CurrentTarget->Target &&
           Battlefield::IsWithinRange(TargetMgr::GetSlotPosition(*CurrentTarget->Target, CurrentTarget->SlotNum), Position(),
                                      MyArmy->ICO_Stats.AttackRange() + kMoveRangeTolerance + kActiveRangeTolerance);
}

bool ArmyAI::IsOnBattleField() const { return PathFinder::IsOnGrid(Position()); }

bool ArmyAI::DeployedOnBattleField() const { return Battlefield::WasPlacedThere(*MyArmy); }

void ArmyAI::FindDeployLeader()
{
    DeployLeader = nullptr;
    int nearest = std::numeric_limits<int>::min();
    const int row = MyArmy->ICO_DeployRow(), column = MyArmy->ICO_DeployCol();
    for (ArmyAI* other : CombatObjMgr::GetAllAIs()) {
        const Army& army = *other->MyArmy;
        const int ahead = army.ICO_DeployCol();
        if (army.ICO_Team != MyArmy->ICO_Team || army.ICO_DeployRow() != row || ahead >= column || ahead <= nearest) continue;
        if (army.IsMine() || !other->IsOnBattleField()) continue;
        if (!army.ICO_IsTower() && !TargetMgr::HasTarget(*other)) continue;
        nearest = ahead;
        DeployLeader = *other;
    }
}

// ---- update

void ArmyAI::UpdateAll()
{
    if (Battle::Current().isReplay) return;
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->MyArmy) try {
                mind->Think();
            } catch (...) {
                LogFailure(mind->Who());
            }
}

void ArmyAI::Think()
{
    const float seconds = CombatTimebase::DeltaTime();
    if (m_isRunning && !CombatTimebase::CombatPaused()) {
        m_interlude -= seconds;
        UpdateTarget();
        UpdateActiveAbility();
        if (MyAISM) MyAISM->Update();
    }
    if (MyAISM)
        MyAISM->SM->ManualUpdate();
    else if (BehaviorTree* tree = Tree())
        tree->Tick(seconds);
    if (m_isRunning && !MyAISM) RunWatchdog();
    if (m_isRunning) RunTargetWatcher();
}

void ArmyAI::StartInterlude()
{
    constexpr float kInterlude = 0.25f; // seconds
    m_interlude = kInterlude;
}

void ArmyAI::UpdateTarget()
{
    const TargetInfo* pair = TargetMgr::GetTargetFor(*this, !DisableSearch && !DisableSearchStun);
    if (!pair || !pair->IsValid()) {
        if (std::exchange(CurrentTarget, nullptr)) Post::SetArmyTarget(MyArmy->ICO_Id, 0, 0, COMBAT_PAIR_NONE);
    } else if (!CurrentTarget || !CurrentTarget->IsEqual(*pair)) {
        CurrentTarget = std::make_shared<const TargetInfo>(*pair);
        Post::SetArmyTarget(MyArmy->ICO_Id, pair->Target->MyArmy->ICO_Id, pair->SlotNum, pair->BonusType);
    }
}

void ArmyAI::UpdateActiveAbility()
{
    Ability& ability = MyArmy->ActiveAbility();
    if (!ability || !ability.IsReady()) return;
    ability.AiHasTarget = ability.Data().RequiresTarget && ability.Data().BehaviorType == ABT_Active && IsTargetInReach();
}

// ---- watchdog

void ArmyAI::EnableWatchdog() { m_watchdogEnabled = kWatchdog; }

void ArmyAI::RunWatchdog()
{
    constexpr float kPatience = 3; // seconds
    if (!m_watchdogEnabled) return;
    if (!MyArmy->IsIdle() || MarchPhase() || !MyArmy->DefaultAbility() || !MyArmy->DefaultAbility().IsReady() ||
        !CurrentTarget) {
        m_stuck = 0;
        m_hasLostTarget = false;
        return;
    }
    m_stuck += CombatTimebase::DeltaTime();
    if (m_stuck < kPatience) return;
    m_stuck = 0;
    const auto who =
        fmt::format("{} {} {}", MyArmy->ICO_Id, MyArmy->ICO_Name(), MyArmy->ICO_Team == TEAM_FRIEND ? "Friend" : "Enemy");
    TargetMgr::CancelTargetFor(*this);
    if (!std::exchange(m_hasLostTarget, !m_hasLostTarget)) return LogWarning("ArmyAI - Retarget Watchdog fired for {}", who);
    LogError("ArmyAI - Reset Watchdog fired for {}", who);
    Initialize(m_tree, *MyArmy);
    Tree()->Set(kPause, false);
    DisableSearchStun = false;
    MyArmy->DefaultAbility().isHeld = false;
}

void ArmyAI::RunTargetWatcher()
{
    constexpr float kPatience = 5; // seconds
    if (!kTargetWatcher || !MyArmy->DefaultAbility()) return;
    const bool isAimless = MyArmy->IsIdle() && MyArmy->DefaultAbility().IsReady() && !CurrentTarget;
    m_aimless = isAimless ? m_aimless + CombatTimebase::DeltaTime() : 0;
    if (m_aimless > kPatience) TargetMgr::ForceTargetFor(*this);
}

} // namespace kelmor
