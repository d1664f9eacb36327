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
// Follows the target on a path round other armies. If there is no path any more, the army waits for a while and then gives the
// target up.
struct AiActionMovePath
{
    std::shared_ptr<const GridPaths::Way> path;
    bool isFollowing = false;
    float patience = 0; // seconds to wait without a path; 0 if there never was one

    TaskStatus Tick(ArmyAI& ai)
    {
        const int id = ai.MyArmy->ICO_Id;
        if (!ai.CurrentTarget) return TaskStatus::Failure;
        const auto found = TargetPather::GetPath(ai.CurrentTarget);
        if (found && found != path) {
            isFollowing = true;
            patience = Random::Real(2, 4);
            Post::FollowPath(id, found->points);
        }
        path = found;
        if (path || !TargetPather::HasPathFailed(ai.CurrentTarget)) return TaskStatus::Running;
        Halt(ai);
        patience -= static_cast<float>(Clock::Frame());
        if (patience > 0) return TaskStatus::Running;
        Log("-------------------------   AI could not path to target, canceling current target");
        TargetPather::ClearPathFor(ai);
        TargetMgr::CancelTargetFor(ai);
        return TaskStatus::Failure;
    }
    void End(ArmyAI& ai)
    {
        Halt(ai);
        path = nullptr;
        patience = 0;
        TargetPather::ClearPathFor(ai);
    }

private:
    void Halt(const ArmyAI& ai)
    {
        if (std::exchange(isFollowing, false)) Post::MoveStop(ai.MyArmy->ICO_Id, ai.Position());
    }
};
const TreeTask<AiActionMovePath> s_movePath{"AiActionMovePath"};

// Whether another army is between this one and its place beside the target. The last steps are always straight.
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
