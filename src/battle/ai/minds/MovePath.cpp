#include "battle/Battlefield.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetPather.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Random.h"

namespace kelmor
{
namespace
{
// After his target, round whoever stands in between. Without a way he waits for a while, then he gives the target up.
struct AiActionMovePath
{
    std::shared_ptr<const GridPaths::Way> path;
    bool isFollowing = false;
    double givesUpAt = 0; // game seconds; 0: there is a way, or none was missed yet

    TaskStatus Tick(ArmyAI& ai)
    {
        const int id = ai.MyArmy->ICO_Id;
        if (!ai.CurrentTarget) return TaskStatus::Failure;
        const auto found = TargetPather::GetPath(ai.CurrentTarget);
        if (found && found != path) {
            isFollowing = true;
            givesUpAt = 0;
            Post::FollowPath(id, found->points);
        }
        path = found;
        if (path || !TargetPather::HasPathFailed(ai.CurrentTarget)) return TaskStatus::Running;
        Halt(ai);
        if (givesUpAt == 0) givesUpAt = Clock::Game() + Random::Real(2, 4);
        if (Clock::Game() < givesUpAt) return TaskStatus::Running;
        givesUpAt = 0;
        Log("-------------------------   AI could not path to target, canceling current target");
        TargetPather::ClearPathFor(ai);
        TargetMgr::CancelTargetFor(ai);
        return TaskStatus::Failure;
    }
    void End(ArmyAI& ai)
    {
        Halt(ai);
        path = nullptr;
        givesUpAt = 0;
        TargetPather::ClearPathFor(ai);
    }

private:
    void Halt(const ArmyAI& ai)
    {
        if (std::exchange(isFollowing, false)) Post::MoveStop(ai.MyArmy->ICO_Id, ai.Position());
    }
};
const Task<AiActionMovePath> s_movePath{"AiActionMovePath"};

// Somebody stands between a fighter and his place beside the target. The last steps are straight, whoever is near.
bool MustGoRound(const ArmyAI& ai)
{
    constexpr float kLastSteps = 2;
    const auto& pair = ai.CurrentTarget;
    if (ai.IsRanged() || !pair || !pair->Target) return false;
    if (Battlefield::IsWithinRange(ai.Position(), TargetMgr::GetSlotPosition(*pair->Target, pair->SlotNum), kLastSteps))
        return false;
    const auto path = TargetPather::GetPath(pair);
    return path && path->points.size() > 2;
}
const TaskFunction<&MustGoRound> s_mustGoRound{"AiConditionMustGoRound"};
} // namespace

} // namespace kelmor
