#pragma once

namespace kelmor
{

class ArmyAI;

// In the fight: the nearest place beside an enemy that a fighter sees and reaches without crossing another one's way. Shooters
// take the nearest enemy.
struct LosTargetFinder
{
    static void FindTargetsFor(ArmyAI& ai); // at once, or when it's his turn: one fighter and one shooter in a frame
    static void Update();
    static void Reset();

    static int FindAttackSlot(const ArmyAI& attacker, ArmyAI& target); // 0: none of the four nearest
    static bool IsClearLOS(const ArmyAI& source, const ArmyAI& destination, int slot);
};

} // namespace kelmor
