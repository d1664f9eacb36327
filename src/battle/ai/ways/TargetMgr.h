#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "engine/Vector.h"

#include <memory>
#include <vector>

namespace kelmor
{

class Army;

// Whom each army attacks. A pair stays until it is cancelled or its target falls.
//     if (const TargetInfo* pair = TargetMgr::GetTargetFor(mind, true)) ...
class TargetMgr
{
public:
    static const TargetInfo* GetTargetFor(ArmyAI& ai, bool enableSearch);
    static bool HasTarget(const ArmyAI& ai);
    static void TargetHasBeenEngaged(const TargetInfo& pair); // its owner strikes
    static void CancelTargetFor(const ArmyAI& ai);            // he attacks nobody, and nobody him
    static void ForceTargetFor(ArmyAI& ai);                   // the nearest, whoever he is
    static void ClearAllTargets();

    // Who will meet whom first, as everybody stands before the fight.
    static const TargetInfo* GetDeployTargetFor(const ArmyAI& ai);
    static std::vector<TargetInfo> GetDeployAttackersFor(const ArmyAI& ai);

    static std::shared_ptr<const TargetInfo> SetManualTarget(ArmyAI& ai, const Army* target);
    static void ClearManualTarget(const ArmyAI& ai);

    static Vec3 GetSlotPosition(const ArmyAI& ai, int slot); // around him; 0: where he stands
};

} // namespace kelmor
