#pragma once

namespace kelmor
{

class ArmyAI;

// Finds targets during the fight: the nearest place beside an enemy that can be reached in a straight line without crossing
// another army's way. Ranged armies choose the nearest enemy.
struct LosTargetFinder
{
    // At once or in a later frame, because only one melee and one ranged army search in each frame.
    static void FindTargetsFor(ArmyAI& ai);
    static void Update();
    static void Reset();

    static int FindAttackSlot(const ArmyAI& attacker, ArmyAI& target); // 0: none of the four nearest
    static bool IsClearLOS(const ArmyAI& source, const ArmyAI& destination, int slot);
};

} // namespace kelmor
