#include "battle/CombatTimebase.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/minds/MageLeaps.h"
#include "battle/ai/ways/TargetMgr.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Random.h"

namespace kelmor
{

Session<std::optional<MageLeaps>> MageLeaps::s_current;

namespace
{
// Succeeds once for each teleport. The time runs while the army is idle; 3 s before the end the next position is announced.
struct AiConditionTeleportTimer
{
    TreeVariable<Vec3> teleportLocation; // the next position
    std::size_t index = 0;
    float left = 0; // seconds
    bool isAnnounced = false;

    void SetUp(ArmyAI&) { Wind(); }
    void Wind()
    {
        if (const auto& realm = *MageLeaps::s_current)
            left = static_cast<float>(Random::Whole(realm->durationMin, realm->durationMax));
    }
    bool Tick(ArmyAI& ai)
    {
        constexpr float kAnnounced = 3; // seconds before
        const auto& realm = *MageLeaps::s_current;
        if (!realm || realm->TeleportLocations.empty() || TargetMgr::MarchEnabled()) return false;
        left -= CombatTimebase::DeltaTime();
        if (!ai.MyArmy->IsIdle()) return false;
        if (left <= kAnnounced && !std::exchange(isAnnounced, true)) {
            *teleportLocation = realm->TeleportLocations[index];
            if (realm->SetCurrentLocationIndex) realm->SetCurrentLocationIndex(static_cast<int>(index));
            index = (index + 1) % realm->TeleportLocations.size();
        }
        if (left > 0) return false;
        isAnnounced = false;
        Wind();
        return true;
    }
};
const TreeTask<AiConditionTeleportTimer, &AiConditionTeleportTimer::teleportLocation> s_timer{"AiConditionTeleportTimer"};

struct AiActionTeleport
{
    static constexpr float kDelay = 1; // seconds
    TreeVariable<Vec3> teleportLocation;
    float left = 0;
    void Start(ArmyAI& ai)
    {
        left = kDelay;
        Post::TeleportToPoint(ai.MyArmy->ICO_Id, *teleportLocation);
    }
    TaskStatus Tick(ArmyAI&)
    {
        left -= static_cast<float>(Clock::Frame());
        return left > 0 ? TaskStatus::Running : TaskStatus::Success;
    }
};
const TreeTask<AiActionTeleport, &AiActionTeleport::teleportLocation> s_teleport{"AiActionTeleport"};

TaskStatus Complete(ArmyAI&)
{
    if (const auto& realm = *MageLeaps::s_current; realm && realm->TeleportComplete) realm->TeleportComplete();
    return TaskStatus::Success;
}
const TaskFunction<&Complete> s_complete{"AiActionTeleportComplete"};
} // namespace

} // namespace kelmor
