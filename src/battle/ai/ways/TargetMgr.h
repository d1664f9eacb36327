#pragma once

#include "battle/ai/ways/TargetMatchMaker.h"

#include <vector>

namespace kelmor
{

class Army;

// The AI's interface to targets. Before the fight, it returns the expected targets, to which the initial march leads.
// Afterwards, each army searches for itself.
//     if (const TargetInfo* pair = TargetMgr::GetTargetFor(mind, true)) ...
class TargetMgr : public TargetMatchMaker
{
public:
    static inline bool DebugHold = false; // for debugging: no army gets a target until the next battle; the pairs remain
    static const TargetInfo* GetTargetFor(ArmyAI& ai, bool enableSearch)
    {
        const TargetInfo* pair = TargetMatchMaker::GetTargetFor(ai, enableSearch);
        return DebugHold ? nullptr : pair;
    }
    static std::shared_ptr<const TargetInfo> SetManualTarget(ArmyAI& ai, const Army* target);

    static Vec3 GetSlotPosition(const ArmyAI& ai, int slot); // around the army; 0: its own position
    // Possible targets, in the order of their registration. An enemy whose health can't fall any further is only one of them
    // if all others are the same.
    static std::vector<ArmyAI*> FindAttackSlotsFor(const ArmyAI& ai);
    static bool IsPointless(const ArmyAI& ai, const ArmyAI& target); // hits have no effect, and there are other targets

    // Places around a target that an army without a target is going to.
    static void SetWanderTarget(const ArmyAI& owner, const ArmyAI& target, int slot);
    static void ReleaseWanderTarget(const ArmyAI& owner);
    static bool IsWanderTargetAvailable(const ArmyAI& owner, const ArmyAI& target, int slot);
};

} // namespace kelmor
