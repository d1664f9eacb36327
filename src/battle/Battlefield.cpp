#include "battle/Battlefield.h"

#include "battle/CombatObjMgr.h"
#include "battle/ICombatObject.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Geometry.h"
#include "engine/Physics.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kBehind = -0.3f; // the cosine of the angle between the view direction and the other's position
const Setting<float> kBodyRatio{"CombatArmyColliderRatio", 1};

struct State
{
    Vec3 forward{0, 0, 1}, edge{0};
    bool isDefence = false;
};
Session<State> s;

float Squared(const Vec3& way) { return glm::dot(way, way); }

bool IsBehind(const ICombatObject& fighter, const ICombatObject& other)
{
    const Vec3 way = other.ICO_Position() - fighter.ICO_Position();
    return Squared(way) > 0 && glm::dot(glm::normalize(way), fighter.ICO_Forward()) <= kBehind;
}

bool IsOpponent(const ICombatObject& fighter, const ICombatObject& other)
{
    return Battlefield::IsEnemy(fighter.ICO_Team, other.ICO_Team) && other.ICO_IsTargetable() &&
           Battlefield::WasPlacedThere(other);
}

// The distance at which a ray enters a body. The greatest float if the ray misses it, starts inside, or the body is too far.
float MeetBody(const ICombatObject& body, const Vec3& from, const Vec3& direction, float distance)
{
    constexpr float kMissed = std::numeric_limits<float>::max();
    const float radius = body.ICO_ArmyWidth() * kBodyRatio / 2;
    const Vec3 way = body.ICO_Position() - from;
    const float along = glm::dot(way, direction), aside = Squared(way) - along * along;
    if (along <= 0 || Squared(way) <= radius * radius || aside > radius * radius) return kMissed;
    const float met = along - std::sqrt(radius * radius - aside);
    return met <= distance ? met : kMissed;
}
} // namespace

void Battlefield::SetMarchDirections(const Vec3& forward, const Vec3& edge, bool isDefence) { *s = {forward, edge, isDefence}; }
Vec3 Battlefield::GetMarchDirection(Team team) { return team == TEAM_ENEMY || s->isDefence ? -s->forward : s->forward; }
Vec3 Battlefield::GetMarchEdge() { return s->edge; }

bool Battlefield::IsInside(const Vec3& place)
{
    constexpr float kLength = 50, kWidth = 30; // from the middle
    const Vec3& forward = s->forward;
    return std::abs(glm::dot(place, forward)) <= kLength && std::abs(place.x * forward.z - place.z * forward.x) <= kWidth;
}

bool Battlefield::IsEnemy(Team one, Team other) { return (one == TEAM_FRIEND) != (other == TEAM_FRIEND); }

bool Battlefield::HasEnemies(Team team)
{
    return std::ranges::any_of(CombatObjMgr::GetFighters(), [team](const ICombatObject* fighter) {
        return fighter->ICO_IsAlive() && IsEnemy(team, fighter->ICO_Team);
    });
}

int Battlefield::CountFighters(Team team, bool isAlive)
{
    return static_cast<int>(std::ranges::count_if(CombatObjMgr::GetFighters(), [=](const ICombatObject* fighter) {
        return fighter->ICO_Team == team && fighter->ICO_IsAlive() == isAlive;
    }));
}

bool Battlefield::WasPlacedThere(const ICombatObject& fighter)
{
    const int row = fighter.ICO_DeployRow(), column = fighter.ICO_DeployCol();
    return row >= 0 && row <= 4 && column >= -7 && column <= 2;
}

bool Battlefield::AreAllTargetsBehind(const ICombatObject& fighter)
{
    return std::ranges::none_of(CombatObjMgr::GetFighters(), [&](const ICombatObject* other) {
        return !other->ICO_IsTower() && IsOpponent(fighter, *other) && !IsBehind(fighter, *other);
    });
}

bool Battlefield::AnyTargetBehind(const ICombatObject& fighter)
{
    return std::ranges::any_of(CombatObjMgr::GetFighters(), [&](const ICombatObject* other) {
        return IsEnemy(fighter.ICO_Team, other->ICO_Team) && IsBehind(fighter, *other);
    });
}

bool Battlefield::EvenWithEnemy(const ICombatObject& fighter)
{
    const Vec3 axis = GetMarchDirection(fighter.ICO_Team);
    bool hasEnemy = false;
    for (const ICombatObject* other : CombatObjMgr::GetFighters()) {
        if (!IsOpponent(fighter, *other)) continue;
        hasEnemy = true;
        if (std::abs(glm::dot(other->ICO_Position() - fighter.ICO_Position(), axis)) < fighter.ICO_ArmyWidth()) return true;
    }
    return !hasEnemy;
}

ICombatObject* Battlefield::GetClosestTarget(std::span<ICombatObject* const> targets, const Vec3& position)
{
    ICombatObject* closest = nullptr;
    float least = std::numeric_limits<float>::max();
    for (ICombatObject* target : targets) {
        if (const float distance = Squared(target->ICO_Position() - position); distance <= least) {
            least = distance;
            closest = target;
        }
    }
    return closest;
}

std::vector<ICombatObject*> Battlefield::GetTargetsInRadius(std::span<ICombatObject* const> targets, const Vec3& position,
                                                            float radius)
{
    std::vector<ICombatObject*> near;
    for (ICombatObject* target : targets) {
        const Ref<Object> leader = target->ICO_Commander().body;
        if (Squared((leader ? leader->Position() : target->ICO_Position()) - position) <= radius * radius)
            near.push_back(target);
    }
    return near;
}

bool Battlefield::IsWithinRange(const Vec3& one, const Vec3& other, float range)
{
    const float x = one.x - other.x, z = one.z - other.z, most = std::max(range, 1.0f);
    return x * x + z * z <= most * most;
}

ICombatObject* Battlefield::FindBlocker(const Vec3& from, const Vec3& direction, float distance, float width)
{
    const Vec3 aside = Vec3(direction.z, 0, -direction.x) * (width / 2 - 1);
    for (const Vec3& start : {from, from + aside, from - aside}) {
        ICombatObject* nearest = nullptr;
        float least = std::numeric_limits<float>::max();
        for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
            if (!fighter->ICO_IsAlive() || fighter->ICO_IsHidden()) continue;
            if (const float met = MeetBody(*fighter, start, direction, distance); met < least) {
                least = met;
                nearest = fighter;
            }
        }
        if (nearest) return nearest;
    }
    return nullptr;
}

bool Battlefield::IsFowardMarchClear(const ICombatObject& fighter)
{
    const float width = fighter.ICO_ArmyWidth();
    return !FindBlocker(fighter.ICO_Position(), GetMarchDirection(fighter.ICO_Team), width / 2 + 1, width);
}

bool Battlefield::IsFowardClear(const ICombatObject& fighter)
{
    const float width = fighter.ICO_ArmyWidth();
    return !FindBlocker(fighter.ICO_Position(), fighter.ICO_Forward(), width + 1, width);
}

float Battlefield::GroundHeight(const Vec3& place)
{
    constexpr float kAbove = 50, kLength = 200;
    static const LayerMask ground = MaskOf({"Path Grid", "EnvTerrain"});
    const auto hit = Physics::Cast({{place.x, kAbove, place.z}, -kUp}, ground, kLength);
    return hit ? hit->point.y : 0;
}

} // namespace kelmor
