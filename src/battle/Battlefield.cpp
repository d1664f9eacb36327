#include "battle/Battlefield.h"

#include "battle/CombatObjMgr.h"
#include "battle/ICombatObject.h"
#include "config/Session.h"

#include <algorithm>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    Vec3 forward{0, 0, 1}, edge{0};
};
Session<State> s;
} // namespace

void Battlefield::SetMarchDirections(const Vec3& forward, const Vec3& edge) { *s = {forward, edge}; }
Vec3 Battlefield::GetMarchDirection(Team team) { return team == TEAM_ENEMY ? -s->forward : s->forward; }
Vec3 Battlefield::GetMarchEdge() { return s->edge; }

bool Battlefield::IsEnemy(Team one, Team other) { return (one == TEAM_FRIEND) != (other == TEAM_FRIEND); }

bool Battlefield::HasEnemies(Team team)
{
    return std::ranges::any_of(CombatObjMgr::GetFighters(), [team](const ICombatObject* fighter) {
        return fighter->ICO_IsAlive() && IsEnemy(team, fighter->ICO_Team);
    });
}

ICombatObject* Battlefield::GetClosestTarget(std::span<ICombatObject* const> targets, const Vec3& position)
{
    ICombatObject* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (ICombatObject* target : targets) {
        const Vec3 way = target->ICO_Position() - position;
        if (const float distance = glm::dot(way, way); distance <= least) {
            least = distance;
            closest = target;
        }
    }
    return closest;
}

bool Battlefield::IsWithinRange(const Vec3& one, const Vec3& other, float range)
{
    const float x = one.x - other.x, z = one.z - other.z, most = std::max(range, 1.0f);
    return x * x + z * z <= most * most;
}

float Battlefield::GroundHeight(const Vec3&) { return 0; }

} // namespace kelmor
