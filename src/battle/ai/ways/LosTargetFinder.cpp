#include "battle/ai/ways/LosTargetFinder.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "config/Session.h"
#include "engine/Find.h"

#include <glm/gtx/norm.hpp>
#include <limits>
#include <span>

namespace kelmor
{
namespace
{
struct State
{
    struct Queue
    {
        std::vector<Ref<ArmyAI>> waiting; // the first first
        bool hasServed = false;           // an army has been served in this frame
    };
    Queue fighters, shooters;
};
Session<State> s;

struct Choice
{
    ArmyAI* target = nullptr;
    int slot = 0;
    float score = std::numeric_limits<float>::max();
};

bool IsClear(const Vec3& from, const Vec3& to)
{
    constexpr float kBand = 6; // its outer lines are 4 apart
    const Vec3 way = to - from;
    const float distance = glm::length(way);
    return distance <= 0 || !Battlefield::FindBlocker(from, way / distance, distance, kBand);
}

void Improve(Choice& best, const ArmyAI& attacker, ArmyAI& target, std::span<const int> slots)
{
    const Vec3 from = attacker.Position(), middle = target.Position();
    for (const int slot : slots) {
        const Vec3 place = TargetMgr::GetSlotPosition(target, slot);
        const float score = glm::length(place - from) + TargetSlots::DistancePad(slot);
        const bool isOnHisSide = glm::dot(from - middle, place - middle) >= 0;
        if (score < best.score && isOnHisSide && TargetMgr::IsSlotOpen(target, slot) &&
            !TargetMgr::IsCrossingPath(attacker, place) && IsClear(from, place))
            best = {&target, slot, score};
    }
}

// No enemy in sight: the place with the shortest path round other armies.
Choice FindByWay(const ArmyAI& attacker)
{
    std::vector<Choice> choices;
    std::vector<Vec3> places;
    for (ArmyAI* target : TargetMgr::FindAttackSlotsFor(attacker))
        for (int slot = 1; slot <= TargetSlots::TotalSlots; ++slot)
            if (TargetMgr::IsSlotOpen(*target, slot)) {
                choices.push_back({target, slot, TargetSlots::DistancePad(slot)});
                places.push_back(TargetMgr::GetSlotPosition(*target, slot));
            }
    const std::vector<GridPaths::Way> ways = PathFinder::FindPaths(attacker, places);
    Choice best;
    for (std::size_t i = 0; i < ways.size(); ++i)
        if (ways[i] && choices[i].score + ways[i].length < best.score)
            best = {choices[i].target, choices[i].slot, choices[i].score + ways[i].length};
    return best;
}

Choice FindLosTarget(const ArmyAI& attacker)
{
    for (const auto& slots : {TargetSlots::PrimarySlots, TargetSlots::SecondarySlots}) {
        Choice best;
        for (ArmyAI* target : TargetMgr::FindAttackSlotsFor(attacker))
            if (PathFinder::IsOnGrid(target->Position())) Improve(best, attacker, *target, slots);
        if (best.target) return best;
    }
    return FindByWay(attacker);
}

// Of several equally near enemies, returns the last.
ArmyAI* FindNearest(const ArmyAI& shooter)
{
    ArmyAI* nearest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (ArmyAI* enemy : TargetMgr::FindAttackSlotsFor(shooter))
        if (const float away = glm::distance2(enemy->Position(), shooter.Position()); away <= least) {
            least = away;
            nearest = enemy;
        }
    return nearest;
}

// Serves the army that has waited longest, if it still has no target.
void Serve(State::Queue& queue)
{
    if (queue.hasServed || queue.waiting.empty()) return;
    ArmyAI* ai = queue.waiting.front().Get();
    queue.waiting.erase(queue.waiting.begin());
    if (!ai || !ai->MyArmy || !ai->MyArmy->IsAlive() || TargetMgr::HasTarget(*ai)) return;
    queue.hasServed = true;
    const Choice choice = ai->IsRanged() ? Choice{FindNearest(*ai)} : FindLosTarget(*ai);
    if (choice.target) TargetMgr::DynamicTargetPairing(*ai, *choice.target, choice.slot);
}
} // namespace

void LosTargetFinder::FindTargetsFor(ArmyAI& ai)
{
    State::Queue& queue = ai.IsRanged() ? s->shooters : s->fighters;
    if (!Contains(queue.waiting, &ai, &Ref<ArmyAI>::Get)) queue.waiting.emplace_back(ai);
    Serve(queue);
}

void LosTargetFinder::Update()
{
    for (State::Queue* queue : {&s->fighters, &s->shooters}) {
        queue->hasServed = false;
        Serve(*queue);
    }
}

void LosTargetFinder::Reset() { *s = {}; }

int LosTargetFinder::FindAttackSlot(const ArmyAI& attacker, ArmyAI& target)
{
    Choice best;
    Improve(best, attacker, target, TargetSlots::PrimarySlots);
    return best.slot;
}

bool LosTargetFinder::IsClearLOS(const ArmyAI& source, const ArmyAI& destination, int slot)
{
    return IsClear(source.Position(), TargetMgr::GetSlotPosition(destination, slot));
}

} // namespace kelmor
