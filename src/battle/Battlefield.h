#pragma once

#include "engine/Vector.h"
#include "proto/shared.pb.h"

#include <span>
#include <vector>

namespace kelmor
{

class ICombatObject;

// Questions about the battlefield: directions, distances, obstacles and the ground's height. Each one goes through all armies
// in the order of their registration.
//     if (Battlefield::IsWithinRange(archer.ICO_Position(), target.ICO_Position(), reach)) ...
class Battlefield
{
public:
    // The player's side marches forward, the enemy's in the opposite direction. For a defence, both are reversed.
    static void SetMarchDirections(const Vec3& forward, const Vec3& edge, bool isDefence = false);
    static Vec3 GetMarchDirection(proto::Team team);
    static Vec3 GetMarchEdge(); // the edge to which retreating armies go

    static bool IsInside(const Vec3& place); // whether the place is on the field, which armies don't leave

    static bool IsEnemy(proto::Team one, proto::Team other);
    static bool HasEnemies(proto::Team team);                 // living ones
    static int CountFighters(proto::Team team, bool isAlive); // living or dead ones
    static bool WasPlacedThere(const ICombatObject& fighter); // others wait beside the field

    // An enemy is behind a fighter if it is more than 107 degrees off the fighter's direction. True if there are no enemies.
    static bool AreAllTargetsBehind(const ICombatObject& fighter);
    static bool AnyTargetBehind(const ICombatObject& fighter);
    // Whether an enemy is level with the fighter, within the fighter's width. Also true if there are no enemies.
    static bool EvenWithEnemy(const ICombatObject& fighter);

    // Null if there is none. Of several at the same distance, the last.
    static ICombatObject* GetClosestTarget(std::span<ICombatObject* const> targets, const Vec3& position);
    static std::vector<ICombatObject*> GetTargetsInRadius(std::span<ICombatObject* const> targets, const Vec3& position,
                                                          float radius);        // measured to their leaders
    static bool IsWithinRange(const Vec3& one, const Vec3& other, float range); // at least 1; heights don't count

    // The nearest fighter on a straight way of this width; null if it is clear. Ignores fighters at the starting point.
    static ICombatObject* FindBlocker(const Vec3& from, const Vec3& direction, float distance, float width);
    static bool IsFowardMarchClear(const ICombatObject& fighter); // in the marching direction
    static bool IsFowardClear(const ICombatObject& fighter);      // in the direction that the fighter faces

    static float GroundHeight(const Vec3& place);
};

} // namespace kelmor
