#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/PathFinder.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "config/Session.h"

#include <algorithm>

// Destinations for armies without a target: free places beside other armies.
namespace kelmor
{
namespace
{
struct WanderPoint
{
    Ref<const ArmyAI> m_ai;
    Vec3 m_wanderPoint;
};
Session<std::vector<WanderPoint>> s_points;

enum class Side
{
    Near, // towards the target
    Far
};
void OfferSlots(std::vector<Vec3>& points, const ArmyAI& ai, const ArmyAI& other, Side side)
{
    const Vec3 from = ai.Position(), middle = other.Position();
    for (const int slot : TargetSlots::PrimarySlots) {
        const Vec3 place = TargetMgr::GetSlotPosition(other, slot);
        const float away = glm::dot(place - from, place - middle);
        const bool isOnSide = side == Side::Far ? away >= 0 : away <= 0;
        if (isOnSide && TargetMgr::IsSlotOpen(other, slot) && !TargetMgr::IsWanderPoint(place)) points.push_back(place);
    }
}

std::vector<const ArmyAI*> FindFriendSlotsFor(const ArmyAI& ai)
{
    std::vector<const ArmyAI*> friends;
    for (const ArmyAI* other : CombatObjMgr::GetAllAIs())
        if (other != &ai && other->MyArmy && other->MyArmy->IsAlive() && other->MyArmy->ICO_Team == ai.MyArmy->ICO_Team)
            friends.push_back(other);
    return friends;
}
} // namespace

std::vector<Vec3> TargetMatchMaker::GetEnemyWanderPoints(const ArmyAI& ai)
{
    std::vector<Vec3> points;
    for (const ArmyAI* enemy : TargetMgr::FindAttackSlotsFor(ai))
        if (PathFinder::IsOnGrid(enemy->Position())) OfferSlots(points, ai, *enemy, Side::Far);
    return points;
}

std::vector<Vec3> TargetMatchMaker::GetFriendWanderPoints(const ArmyAI& ai)
{
    std::vector<Vec3> points;
    for (const ArmyAI* other : FindFriendSlotsFor(ai)) OfferSlots(points, ai, *other, Side::Near);
    return points;
}

std::vector<Vec3> TargetMatchMaker::GetMostNeededWanderPoints(const ArmyAI& ai)
{
    std::vector<const ArmyAI*> needy = FindFriendSlotsFor(ai);
    const auto health = [](const ArmyAI* one) { return one->MyArmy->ICO_Stats.CurrentHp(); };
    std::erase_if(needy, [&](const ArmyAI* one) { return health(one) * 2 >= one->MyArmy->ICO_Stats.MaxHp(); });
    std::vector<Vec3> points;
    if (const auto worst = std::ranges::min_element(needy, {}, health); worst != needy.end())
        OfferSlots(points, ai, **worst, Side::Near);
    return points;
}

void TargetMatchMaker::ReserveWanderPoint(const ArmyAI& ai, const Vec3& point)
{
    ReleaseWanderPoint(ai);
    s_points->push_back({ai, point});
}

void TargetMatchMaker::ReleaseWanderPoint(const ArmyAI& ai)
{
    std::erase_if(*s_points, [&](const WanderPoint& point) { return !point.m_ai || point.m_ai == &ai; });
}

void TargetMatchMaker::ReleaseWanderPoints() { s_points->clear(); }

bool TargetMatchMaker::IsWanderPoint(const Vec3& place)
{
    constexpr float kNear = 2; // along each axis
    return std::ranges::any_of(*s_points, [&](const WanderPoint& point) {
        const Vec3 away = glm::abs(point.m_wanderPoint - place);
        return point.m_ai && std::max({away.x, away.y, away.z}) <= kNear;
    });
}

} // namespace kelmor
