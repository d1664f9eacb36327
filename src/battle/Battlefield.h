#pragma once

#include "engine/Vector.h"
#include "proto/shared.pb.h"

#include <span>
#include <vector>

namespace kelmor
{

class ICombatObject;

// The field's questions: where one marches, who is near, what stands in the way, how high the ground is. Each is one walk
// through the armies, in the registry's order.
//     if (Battlefield::IsWithinRange(archer.ICO_Position(), target.ICO_Position(), reach)) ...
class Battlefield
{
public:
    // The player's side marches forward, the enemy's against it; who edits a defence sees everybody turned round.
    static void SetMarchDirections(const Vec3& forward, const Vec3& edge, bool isDefence = false);
    static Vec3 GetMarchDirection(proto::Team team);
    static Vec3 GetMarchEdge(); // where who retreats goes

    static bool IsInside(const Vec3& place); // the field; nobody marches beyond it

    static bool IsEnemy(proto::Team one, proto::Team other);
    static bool HasEnemies(proto::Team team);                 // living ones
    static int CountFighters(proto::Team team, bool isAlive); // who stands, or who has fallen
    static bool WasPlacedThere(const ICombatObject& fighter); // others wait beside the field

    // Enemies behind him are those more than 107 degrees off where he looks. Without any enemy: all of them are.
    static bool AreAllTargetsBehind(const ICombatObject& fighter);
    static bool AnyTargetBehind(const ICombatObject& fighter);
    // Whether an enemy is as far along the way as he is, by less than his width. Also true if there is none.
    static bool EvenWithEnemy(const ICombatObject& fighter);

    // Of equally near ones the last; null for none.
    static ICombatObject* GetClosestTarget(std::span<ICombatObject* const> targets, const Vec3& position);
    static std::vector<ICombatObject*> GetTargetsInRadius(std::span<ICombatObject* const> targets, const Vec3& position,
                                                          float radius);        // by where their leaders stand
    static bool IsWithinRange(const Vec3& one, const Vec3& other, float range); // at least 1; heights don't count

    // Who stands nearest in a straight way of this width; null: it is clear. Nobody is in the way of where he stands himself.
    static ICombatObject* FindBlocker(const Vec3& from, const Vec3& direction, float distance, float width);
    static bool IsFowardMarchClear(const ICombatObject& fighter); // where his side marches
    static bool IsFowardClear(const ICombatObject& fighter);      // where he looks

    static float GroundHeight(const Vec3& place);
};

} // namespace kelmor
