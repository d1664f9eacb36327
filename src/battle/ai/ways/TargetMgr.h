#pragma once

#include "battle/ai/ways/TargetMatchMaker.h"

#include <vector>

namespace kelmor
{

class Army;

// What the minds ask about targets. Before the fight it tells whom everybody will meet; the march leads there; then everybody
// looks for himself.
//     if (const TargetInfo* pair = TargetMgr::GetTargetFor(mind, true)) ...
class TargetMgr : public TargetMatchMaker
{
public:
    static inline bool DebugHold = false; // nobody has a target until the next battle, though the pairs stay
    static const TargetInfo* GetTargetFor(ArmyAI& ai, bool enableSearch)
    {
        const TargetInfo* pair = TargetMatchMaker::GetTargetFor(ai, enableSearch);
        return DebugHold ? nullptr : pair;
    }
    static std::shared_ptr<const TargetInfo> SetManualTarget(ArmyAI& ai, const Army* target);

    static Vec3 GetSlotPosition(const ArmyAI& ai, int slot);          // around him; 0: where he stands
    static std::vector<ArmyAI*> FindAttackSlotsFor(const ArmyAI& ai); // whom he may attack, in the registry's order

    // Slots that somebody without a target walks to.
    static void SetWanderTarget(const ArmyAI& owner, const ArmyAI& target, int slot);
    static void ReleaseWanderTarget(const ArmyAI& owner);
    static bool IsWanderTargetAvailable(const ArmyAI& owner, const ArmyAI& target, int slot);
};

} // namespace kelmor
