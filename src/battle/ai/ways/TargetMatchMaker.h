#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "engine/Vector.h"

#include <memory>
#include <vector>

namespace kelmor
{

// Who fights whom: the pairs. A pair stays until its target falls, somebody cancels it, or the target turns to another one.
//     if (TargetMatchMaker::IsSlotOpen(enemy, 1)) TargetMatchMaker::SetFlank(ai, enemy, 1);
class TargetMatchMaker
{
public:
    static void Update(); // once a frame
    static void Reset();
    static bool MarchEnabled(); // some are still on the way that leads everybody to his enemy

    static const TargetInfo* GetTargetFor(ArmyAI& ai, bool enableSearch);
    static bool HasTarget(const ArmyAI& ai);
    static void TargetHasBeenEngaged(const TargetInfo& info); // he begins to strike; his victim turns to him, if it can
    static bool IsSlotOpen(const ArmyAI& target, int slot);
    // Whether a straight way there would cross that of a fighter to his enemy.
    static bool IsCrossingPath(const ArmyAI& unit, const Vec3& end);

    // ---- who finds a target tells it here
    static proto::CombatPairType DynamicTargetPairing(ArmyAI& source, ArmyAI& target, int slot);
    static void SetFlank(ArmyAI& attacker, ArmyAI& target, int slot);
    static void SetMatchedPair(ArmyAI& one, ArmyAI& other, int slot);
    static std::shared_ptr<const TargetInfo> SetManualTargetFor(ArmyAI& ai, ArmyAI* target, int slot);
    static void ClearManualTarget(const ArmyAI& ai);
    static void ForceTargetFor(ArmyAI& ai); // the nearest, whatever lies between

    static void CancelTargetFor(const ArmyAI& ai);                                 // he attacks nobody, and nobody him
    static void CancelAttackersFor(const ArmyAI& ai, const TargetInfo* exclusion); // but for whom that one attacks
    static void ClearAllTargets();

    // ---- before the fight: whom everybody will meet, as they stand now
    static const TargetInfo* GetDeployTargetFor(const ArmyAI& ai);
    static std::vector<TargetInfo> GetDeployAttackersFor(const ArmyAI& ai);
    static void SetClearPath(const ArmyAI& ai);
    static bool IsClearPath(const ArmyAI& ai); // no friend stands ahead of him

    // ---- where somebody without a target may go
    static std::vector<Vec3> GetEnemyWanderPoints(const ArmyAI& ai);      // beside and behind enemies
    static std::vector<Vec3> GetFriendWanderPoints(const ArmyAI& ai);     // this side of friends
    static std::vector<Vec3> GetMostNeededWanderPoints(const ArmyAI& ai); // of the one who is worst off
    static void ReserveWanderPoint(const ArmyAI& ai, const Vec3& point);
    static void ReleaseWanderPoint(const ArmyAI& ai);
    static void ReleaseWanderPoints();
    static bool IsWanderPoint(const Vec3& place); // somebody goes there
};

} // namespace kelmor
