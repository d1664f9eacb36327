#include "battle/ai/ways/PathFinder.h"

#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "config/Session.h"

namespace kelmor
{
namespace
{
constexpr float kSize = 100;    // width and depth of the field, whose centre is the origin
constexpr float kRadius = 3.5f; // a larger radius would cover the places beside an army

struct State
{
    GridPaths field{
        {.corner = Vec3(-kSize / 2, 0, -kSize / 2), .width = static_cast<int>(kSize), .depth = static_cast<int>(kSize)}};
    std::vector<GridPaths::Obstacle> standing;
};
Session<State> s;

GridPaths& Field()
{
    s->standing.clear();
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->IsAlive() && !army->IsHidden() && army->IPBO_ShouldBlock())
            s->standing.push_back({.place = army->Position(), .radius = kRadius, .exceptions = army->PathAttributes});
    s->field.SetObstacles(s->standing);
    return s->field;
}
} // namespace

bool PathFinder::IsOnGrid(const Vec3& place) { return s->field.Contains(place); }

std::vector<GridPaths::Way> PathFinder::FindPaths(const ArmyAI& ai, std::span<const Vec3> ends)
{
    return Field().FindAll(ai.Position(), ends, ai.MyArmy->PathAttributes);
}

GridPaths::Way PathFinder::FindPathTo(const ArmyAI& ai, const ArmyAI& target, int slot)
{
    return Field().Find(ai.Position(), TargetMgr::GetSlotPosition(target, slot),
                        ai.MyArmy->PathAttributes | target.MyArmy->PathAttributes);
}

} // namespace kelmor
