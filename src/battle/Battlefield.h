#pragma once

#include "engine/Vector.h"
#include "proto/shared.pb.h"

#include <span>

namespace kelmor
{

class ICombatObject;

// The field's questions: where one marches, who is near, how high the ground is.
class Battlefield
{
public:
    static void SetMarchDirections(const Vec3& forward, const Vec3& edge);
    static Vec3 GetMarchDirection(proto::Team team);
    static Vec3 GetMarchEdge(); // where who retreats goes

    static bool IsEnemy(proto::Team one, proto::Team other);
    static bool HasEnemies(proto::Team team); // living ones
    // Of equally near ones the last; null for none.
    static ICombatObject* GetClosestTarget(std::span<ICombatObject* const> targets, const Vec3& position);
    static bool IsWithinRange(const Vec3& one, const Vec3& other, float range); // at least 1; heights don't count
    static float GroundHeight(const Vec3& place);
};

} // namespace kelmor
