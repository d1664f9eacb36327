#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"

#include <algorithm>
#include <limits>

// For armies that have waited too long: the nearest place beside any enemy, regardless of obstacles.
namespace kelmor
{

void TargetMatchMaker::ForceTargetFor(ArmyAI& ai)
{
    std::vector<ArmyAI*> enemies = TargetMgr::FindAttackSlotsFor(ai);
    const auto beside =
        std::ranges::stable_partition(enemies, [](const ArmyAI* enemy) { return PathFinder::IsOnGrid(enemy->Position()); });
    const std::vector<ArmyAI*> waiting(beside.begin(), beside.end()); // for their turn, off the field
    enemies.erase(beside.begin(), beside.end());

    for (const auto& group : {enemies, waiting})
        for (const bool isOpen : {true, false}) {
            ArmyAI* target = nullptr;
            int best = 0;
            float least = std::numeric_limits<float>::max();
            for (ArmyAI* enemy : group)
                for (int slot = 1; slot <= TargetSlots::TotalSlots; ++slot) {
                    if (IsSlotOpen(*enemy, slot) != isOpen) continue;
                    const float score =
                        glm::distance(ai.Position(), TargetMgr::GetSlotPosition(*enemy, slot)) + TargetSlots::DistancePad(slot);
                    if (score >= least) continue;
                    least = score;
                    target = enemy;
                    best = slot;
                }
            if (!target) continue;
            SetManualTargetFor(ai, target, ai.IsRanged() ? 0 : best);
            return;
        }
}

} // namespace kelmor
