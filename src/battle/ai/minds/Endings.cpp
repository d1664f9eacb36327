#include "battle/Battlefield.h"
#include "battle/Post.h"
#include "battle/abilities/BuffManager.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Log.h"

// Actions that end or interrupt an army's fight: retreat, stun and defence, and those that set or clear targets.
namespace kelmor
{
namespace
{
TaskStatus Die(ArmyAI& ai)
{
    ai.CommandDied();
    return TaskStatus::Success;
}
TaskStatus Win(ArmyAI& ai)
{
    ai.HasHP() ? ai.CommandVictory() : ai.CommandDied();
    return TaskStatus::Success;
}
const TaskFunction<&Die> s_death{"AiActionDeath"};
const TaskFunction<&Win> s_victory{"AiActionVictory"};

struct AiActionRetreat
{
    static constexpr float kBeyond = 24; // the edge of the field
    Vec3 location{0};

    void Start(ArmyAI& ai)
    {
        const Vec3 back = -Battlefield::GetMarchDirection(ai.MyArmy->ICO_Team);
        location = ai.Position() + back * (glm::distance(ai.Position(), Battlefield::GetMarchEdge()) + kBeyond);
        Post::MoveToPoint(ai.MyArmy->ICO_Id, location);
        ai.HasRetreat();
    }
    TaskStatus Tick(ArmyAI& ai) const
    {
        const bool isGone = Battlefield::IsWithinRange(ai.Position(), location, 0) || !ai.IsOnBattleField();
        return isGone ? TaskStatus::Success : TaskStatus::Running;
    }
    void End(ArmyAI& ai) const { Post::MoveStop(ai.MyArmy->ICO_Id, ai.Position()); }
};
const TreeTask<AiActionRetreat> s_retreat{"AiActionRetreat"};

struct AiActionStun
{
    bool wasStun = false, isTold = false;
    double toldAt = 0;

    void Start(ArmyAI& ai)
    {
        isTold = false;
        if (!ai.HasHP()) return;
        ai.DisableSearchStun = wasStun = true;
        Post::StunArmy(ai.MyArmy->ICO_Id, true);
    }
    TaskStatus Tick(ArmyAI& ai)
    {
        const int id = ai.MyArmy->ICO_Id;
        if (!ai.MyArmy->IsCombatStunned() || !ai.HasHP()) return TaskStatus::Success;
        if (!isTold && !BuffManager::CheckBuffExist(id, proto::ABU_Stun) &&
            !BuffManager::CheckBuffExist(id, proto::ABU_FirstHitStun)) {
            LogError("AiActionStun - Army is Stunned, but Buff Manager does not have a Stun Buff");
            isTold = true;
            toldAt = Clock::Game();
        }
        return TaskStatus::Running;
    }
    void End(ArmyAI& ai)
    {
        ai.DisableSearchStun = false;
        if (std::exchange(wasStun, false)) Post::StunArmy(ai.MyArmy->ICO_Id, false);
        if (std::exchange(isTold, false)) LogError("AiActionStun - Stun released ({}) Seconds", Clock::Game() - toldAt);
    }
};
const TreeTask<AiActionStun> s_stun{"AiActionStun"};

struct AiActionTurtle
{
    void Start(ArmyAI& ai) const
    {
        if (ai.HasHP()) Post::TurtleArmy(ai.MyArmy->ICO_Id);
    }
    TaskStatus Tick(ArmyAI& ai) const
    {
        return ai.MyArmy->IsCombatTurtle() && ai.HasHP() ? TaskStatus::Running : TaskStatus::Success;
    }
};
const TreeTask<AiActionTurtle> s_turtle{"AiActionTurtle"};

// ---- the target

struct AiActionClearTarget
{
    bool clearAllTargets = false;
    TaskStatus Tick(ArmyAI& ai) const
    {
        clearAllTargets ? TargetMgr::ClearAllTargets() : TargetMgr::CancelTargetFor(ai);
        return TaskStatus::Success;
    }
};
const TreeTask<AiActionClearTarget, &AiActionClearTarget::clearAllTargets> s_clearTarget{"AiActionClearTarget"};

TaskStatus ForceTarget(ArmyAI& ai)
{
    if (ai.CurrentTarget) return TaskStatus::Failure;
    Log("----- Action Force Target");
    TargetMgr::ForceTargetFor(ai);
    return TaskStatus::Success;
}
const TaskFunction<&ForceTarget> s_forceTarget{"AiActionForceTarget"};
} // namespace

} // namespace kelmor
