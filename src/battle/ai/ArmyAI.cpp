#include "battle/ai/ArmyAI.h"

#include "battle/AbilityQueue.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/ai/ways/TargetMgr.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kNewWay = 0.25f; // seconds

const BattleWork s_work{BattleStep::Minds, &ArmyAI::UpdateAll};

void TriggerActive(int armyId)
{
    if (ArmyAI* mind = CombatObjMgr::GetAI(armyId)) mind->TriggerActiveAbility();
}
const bool s_fires = (AbilityQueue::fire = &TriggerActive, true);
} // namespace

void ArmyAI::UpdateAll()
{
    if (Battle::Current().isReplay) return;
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->m_isRunning && mind->MyArmy) mind->Think(CombatTimebase::DeltaTime());
}

void ArmyAI::BeginCombat()
{
    m_isRunning = true;
    MyArmy->FirePassiveAbilities();
}

void ArmyAI::Victory()
{
    Post::Victory(MyArmy->ICO_Id);
    m_isRunning = false;
}

void ArmyAI::Retreat() { m_isRunning = false; }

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

bool ArmyAI::DeployedOnBattleField() const
{
    const int row = MyArmy->ICO_DeployRow(), column = MyArmy->ICO_DeployCol();
    return row >= 0 && row <= 4 && column >= -7 && column <= 2;
}

bool ArmyAI::IsMine() const { return !MyArmy->DefaultAbility() && MyArmy->ICO_Stats.Speed() <= 0; }

void ArmyAI::FindDeployLeader()
{
    DeployLeader = nullptr;
    int nearest = -100;
    const int row = MyArmy->ICO_DeployRow(), column = MyArmy->ICO_DeployCol();
    for (ArmyAI* other : CombatObjMgr::GetAllAIs()) {
        const int ahead = other->MyArmy->ICO_DeployCol();
        if (other->MyArmy->ICO_Team != MyArmy->ICO_Team || other->MyArmy->ICO_DeployRow() != row || ahead >= column ||
            ahead <= nearest || other->IsMine())
            continue;
        nearest = ahead;
        DeployLeader = *other;
    }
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

void ArmyAI::Think(float seconds)
{
    Army& army = *MyArmy;
    if (!HasHP()) {
        Post::Die(army.ICO_Id);
        m_isRunning = false;
        return;
    }
    m_wayLeft -= seconds;
    if (army.IsCombatStunned()) return;
    if (std::exchange(m_wantsActiveAbility, false)) return Post::FireAbility(army.ICO_Id, AS_Active);
    if (army.IsCasting()) return;

    UpdateTarget();
    if (!CurrentTarget) return;
    const Vec3 target = CurrentTarget->Target->Position();
    const float reach = std::max(army.ICO_Stats.AttackRange(), army.Width() + 1.2f);
    const bool isInReach = Battlefield::IsWithinRange(army.Position(), target, reach);
    if (army.ActiveAbility()) army.ActiveAbility().AiHasTarget = isInReach;
    if (!isInReach) {
        if (m_wayLeft > 0) return;
        m_wayLeft = kNewWay;
        Post::MoveToPoint(army.ICO_Id, target);
    } else if (!CombatTimebase::CombatPaused() && army.DefaultAbility().IsReady()) {
        HasEngagedEnemy = true;
        Post::FireAbility(army.ICO_Id, AS_Default);
    }
}

} // namespace kelmor
