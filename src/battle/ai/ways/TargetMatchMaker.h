#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "engine/Vector.h"

#include <memory>
#include <vector>

namespace kelmor
{

// Manages the pairs of attackers and targets. A pair ends when the target dies, when it is cancelled, or when the target turns
// to another army.
//     if (TargetMatchMaker::IsSlotOpen(enemy, 1)) TargetMatchMaker::SetFlank(ai, enemy, 1);
class TargetMatchMaker
{
public:
    static void Update(); // once a frame
    static void Reset();
    static bool MarchEnabled(); // whether armies are still on their initial march

    static const TargetInfo* GetTargetFor(ArmyAI& ai, bool enableSearch);
    static bool HasTarget(const ArmyAI& ai);
    // Called when the attack begins; the target turns to the attacker if possible.
    static void TargetHasBeenEngaged(const TargetInfo& info);
    static bool IsSlotOpen(const ArmyAI& target, int slot);
    // Whether a straight way there would cross another army's way to its target.
    static bool IsCrossingPath(const ArmyAI& unit, const Vec3& end);

    // ---- setting pairs; called by the target finders
    static proto::CombatPairType DynamicTargetPairing(ArmyAI& source, ArmyAI& target, int slot);
    static void SetFlank(ArmyAI& attacker, ArmyAI& target, int slot);
    static void SetMatchedPair(ArmyAI& one, ArmyAI& other, int slot);
    static std::shared_ptr<const TargetInfo> SetManualTargetFor(ArmyAI& ai, ArmyAI* target, int slot);
    static void ClearManualTarget(const ArmyAI& ai);
    static void ForceTargetFor(ArmyAI& ai); // the nearest enemy, ignoring obstacles

    static void CancelTargetFor(const ArmyAI& ai);                                 // ends all pairs with this army
    static void CancelAttackersFor(const ArmyAI& ai, const TargetInfo* exclusion); // except the given pair
    static void ClearAllTargets();

    // ---- before the fight: the expected pairs for the current positions
    static const TargetInfo* GetDeployTargetFor(const ArmyAI& ai);
    static std::vector<TargetInfo> GetDeployAttackersFor(const ArmyAI& ai);
    static void SetClearPath(const ArmyAI& ai);
    static bool IsClearPath(const ArmyAI& ai); // whether no friend is ahead

    // ---- places for armies without a target
    static std::vector<Vec3> GetEnemyWanderPoints(const ArmyAI& ai);      // beside and behind enemies
    static std::vector<Vec3> GetFriendWanderPoints(const ArmyAI& ai);     // behind friends
    static std::vector<Vec3> GetMostNeededWanderPoints(const ArmyAI& ai); // near the weakest friend
    static void ReserveWanderPoint(const ArmyAI& ai, const Vec3& point);
    static void ReleaseWanderPoint(const ArmyAI& ai);
    static void ReleaseWanderPoints();
    static bool IsWanderPoint(const Vec3& place); // whether an army is going there
};

} // namespace kelmor
