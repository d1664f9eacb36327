#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Post.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "engine/BehaviorTree.h"
#include "engine/Engine.h"
#include "engine/Random.h"

#include <algorithm>
#include <optional>

// An army without a target moves to where it can help. The action succeeds as soon as the army has a target.
namespace kelmor
{
namespace
{
struct Choice
{
    std::size_t end; // which one
    GridPaths::Way way;
};

// The nearest of these by the way that leads there.
std::optional<Choice> FindNearest(ArmyAI& ai, const std::vector<Vec3>& ends)
{
    std::vector<GridPaths::Way> ways = PathFinder::FindPaths(ai, ends);
    std::optional<Choice> nearest;
    for (std::size_t i = 0; i < ways.size(); ++i)
        if (ways[i] && (!nearest || ways[i].length < nearest->way.length)) nearest = Choice{i, std::move(ways[i])};
    return nearest;
}

void Stop(const ArmyAI& ai)
{
    if (ai.MyArmy->IsMoving()) Post::MoveStop(ai.MyArmy->ICO_Id, ai.Position());
}

// ---- to a place beside others

template <std::vector<Vec3> (*GetWanderPoints)(const ArmyAI&)>
struct AiActionWander
{
    static constexpr float kLongest = 3; // seconds on the way
    static constexpr double kRest = 0.5; // between two searches that find nothing
    bool isFound = false;
    double searchesAt = 0; // game seconds
    Vec3 place{0};
    float left = 0;

    bool IsThere(const ArmyAI& ai) const { return Battlefield::IsWithinRange(ai.Position(), place, 0); }

    void Start(ArmyAI& ai)
    {
        isFound = false;
        if (Clock::Game() < searchesAt) return;
        const auto nearest = FindNearest(ai, GetWanderPoints(ai));
        isFound = nearest.has_value();
        searchesAt = isFound ? 0 : Clock::Game() + kRest;
        if (!isFound) return Stop(ai);
        place = nearest->way.points.back();
        left = kLongest;
        if (IsThere(ai)) return;
        TargetMgr::ReserveWanderPoint(ai, place);
        Post::FollowPath(ai.MyArmy->ICO_Id, nearest->way.points);
    }
    TaskStatus Tick(ArmyAI& ai)
    {
        if (ai.CurrentTarget) return TaskStatus::Success;
        if (!isFound) return TaskStatus::Failure;
        left -= static_cast<float>(Clock::Frame());
        if (!IsThere(ai) && left > 0) return TaskStatus::Running;
        Stop(ai);
        return TaskStatus::Success;
    }
    void End(ArmyAI& ai) const { TargetMgr::ReleaseWanderPoint(ai); }
};
const TreeTask<AiActionWander<&TargetMgr::GetEnemyWanderPoints>> s_enemy{"AiActionWanderEnemy"};
const TreeTask<AiActionWander<&TargetMgr::GetFriendWanderPoints>> s_friend{"AiActionWanderFriend"};
const TreeTask<AiActionWander<&TargetMgr::GetMostNeededWanderPoints>> s_needy{"AiActionWanderNeedy"};

// ---- from one free slot to the next

struct WanderInfo
{
    Ref<ArmyAI> AI;
    int Slot = 0;
    Vec3 GetPosition() const { return TargetMgr::GetSlotPosition(*AI, Slot); } // it moves with its army
    bool IsFree(const ArmyAI& forWhom) const
    {
        return AI && AI->MyArmy->IsAlive() && TargetMgr::IsWanderTargetAvailable(forWhom, *AI, Slot);
    }
};

void AddSlots(std::vector<WanderInfo>& slots, const ArmyAI& ai, ArmyAI& around)
{
    for (const int slot : TargetSlots::SecondarySlots)
        if (const WanderInfo info{around, slot}; info.IsFree(ai)) slots.push_back(info);
}

// The places around the target of the row's leader.
void AddLeaderSlots(std::vector<WanderInfo>& slots, const ArmyAI& ai)
{
    const auto pair = ai.DeployLeader ? ai.DeployLeader->CurrentTarget : nullptr;
    if (pair && pair->Target) AddSlots(slots, ai, *pair->Target);
}
// Around all enemies.
void AddTargetSlots(std::vector<WanderInfo>& slots, const ArmyAI& ai)
{
    for (ArmyAI* enemy : CombatObjMgr::GetAllAIs())
        if (enemy->MyArmy->IsEnemy(*ai.MyArmy) && enemy->DeployedOnBattleField()) AddSlots(slots, ai, *enemy);
}

template <void (*AddCandidates)(std::vector<WanderInfo>&, const ArmyAI&)>
struct AiActionWanderSlots
{
    std::vector<WanderInfo> candidates;
    std::optional<WanderInfo> claimed;
    Vec3 place{0};
    float left = 0; // seconds until the way is planned anew

    void Start(ArmyAI& ai)
    {
        candidates.clear();
        AddCandidates(candidates, ai);
        GoToNext(ai);
    }
    TaskStatus Tick(ArmyAI& ai)
    {
        if (ai.CurrentTarget) return TaskStatus::Success;
        left -= static_cast<float>(Clock::Frame());
        if (claimed && Battlefield::IsWithinRange(ai.Position(), place, 0))
            GoToNext(ai);
        else if (claimed && left <= 0 && !(claimed->IsFree(ai) && Follow(ai, {*claimed})))
            GoToNext(ai);
        if (claimed) return TaskStatus::Running;
        Stop(ai);
        return TaskStatus::Failure;
    }
    void End(ArmyAI& ai)
    {
        TargetMgr::ReleaseWanderTarget(ai);
        claimed.reset();
    }

private:
    // Places that the army has already visited are no candidates any more.
    void GoToNext(ArmyAI& ai)
    {
        End(ai);
        std::vector<WanderInfo> free = candidates;
        std::erase_if(free, [&](const WanderInfo& slot) { return !slot.IsFree(ai); });
        const auto isOutside = [](const WanderInfo& slot) { return !slot.AI->IsOnBattleField(); };
        if (!std::ranges::all_of(free, isOutside)) std::erase_if(free, isOutside);
        Follow(ai, free);
    }
    bool Follow(ArmyAI& ai, const std::vector<WanderInfo>& slots)
    {
        std::vector<Vec3> ends;
        for (const WanderInfo& slot : slots) ends.push_back(slot.GetPosition());
        const auto nearest = FindNearest(ai, ends);
        if (!nearest) return false;
        claimed = slots[nearest->end];
        std::erase_if(candidates,
                      [this](const WanderInfo& slot) { return slot.AI == claimed->AI && slot.Slot == claimed->Slot; });
        TargetMgr::SetWanderTarget(ai, *claimed->AI, claimed->Slot);
        place = nearest->way.points.back();
        left = Random::Real(1.5f, 2.5f);
        Post::FollowPath(ai.MyArmy->ICO_Id, nearest->way.points);
        return true;
    }
};
const TreeTask<AiActionWanderSlots<&AddLeaderSlots>> s_leader{"AiActionWanderLeader"};
const TreeTask<AiActionWanderSlots<&AddTargetSlots>> s_target{"AiActionWanderTarget"};
} // namespace

} // namespace kelmor
