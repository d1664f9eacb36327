#include "battle/ai/ways/GridTargetFinder.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ai/ArmyAI.h"
#include "battle/ai/ways/TargetMgr.h"
#include "battle/ai/ways/TargetSlots.h"
#include "config/Lines.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>
#include <vector>

namespace kelmor
{
namespace
{
using Units = std::vector<ArmyAI*>;

int Row(const ArmyAI& ai) { return ai.MyArmy->ICO_DeployRow(); }
int Column(const ArmyAI& ai) { return ai.MyArmy->ICO_DeployCol(); } // 0 is in front
bool IsFriend(const ArmyAI& one, const ArmyAI& other) { return !one.MyArmy->IsEnemy(*other.MyArmy); }

bool IsFriendAhead(const ArmyAI& unit, const ArmyAI& other)
{
    return &unit != &other && IsFriend(unit, other) && Row(other) == Row(unit) && Column(other) < Column(unit);
}
auto FriendsAhead(const ArmyAI& unit, const Units& all)
{
    return std::ranges::count_if(all, [&](const ArmyAI* other) { return IsFriendAhead(unit, *other); });
}

Units AllUnits()
{
    Units all;
    for (ArmyAI* ai : CombatObjMgr::GetAllAIs())
        if (ai->MyArmy && !ai->MyArmy->DisableTargeting && ai->DeployedOnBattleField()) all.push_back(ai);
    return all;
}
Units Requesters(const Units& all, bool areRanged)
{
    Units waiting;
    for (ArmyAI* ai : all)
        if (ai->IsRanged() == areRanged && !TargetMgr::HasTarget(*ai)) waiting.push_back(ai);
    return waiting;
}

// The enemy in the nearest row, then in the front column. Of two equal ones the later wins if it is faster, or equally fast and
// weaker.
ArmyAI* NearestByCell(const ArmyAI& unit, const Units& enemies)
{
    const auto away = [&](const ArmyAI& enemy) { return std::tuple(std::abs(Row(enemy) - Row(unit)), Column(enemy)); };
    const ArmyStats& own = unit.MyArmy->ICO_Stats;
    ArmyAI* best = nullptr;
    for (ArmyAI* enemy : enemies) {
        const ArmyStats& stats = enemy->MyArmy->ICO_Stats;
        const bool isWeaker =
            stats.Speed() > own.Speed() || (stats.Speed() == own.Speed() && stats.PhysicalDef() < own.PhysicalDef());
        if (!best || away(*enemy) < away(*best) || (away(*enemy) == away(*best) && isWeaker)) best = enemy;
    }
    return best;
}

// ---- one pass after the other

void FindFacing(const Units& all)
{
    for (ArmyAI* unit : Requesters(all, false)) {
        if (TargetMgr::HasTarget(*unit) || !TargetMgr::IsSlotOpen(*unit, 1) || FriendsAhead(*unit, all) > 0) continue;
        ArmyAI* facing = nullptr;
        for (ArmyAI* other : all)
            if (!IsFriend(*unit, *other) && Row(*other) == Row(*unit) && (!facing || Column(*other) < Column(*facing)))
                facing = TargetMgr::IsSlotOpen(*other, 1) ? other : nullptr;
        if (!facing) continue;
        facing->IsRanged() ? TargetMgr::SetFlank(*unit, *facing, 1) : TargetMgr::SetMatchedPair(*unit, *facing, 1);
    }
}

void FindAdjacent(const Units& all)
{
    for (ArmyAI* unit : Requesters(all, false)) {
        const bool isRowTaken = std::ranges::any_of(all, [&](const ArmyAI* other) {
            return Row(*other) == Row(*unit) && (!IsFriend(*unit, *other) || IsFriendAhead(*unit, *other));
        });
        if (isRowTaken) continue;
        Units beside = all;
        std::erase_if(beside,
                      [&](const ArmyAI* other) { return IsFriend(*unit, *other) || std::abs(Row(*other) - Row(*unit)) != 1; });
        ArmyAI* target = NearestByCell(*unit, beside);
        if (!target) continue;
        const bool isFromLeft =
            unit->MyArmy->ICO_Team == proto::TEAM_FRIEND ? Row(*target) < Row(*unit) : Row(*unit) < Row(*target);
        TargetMgr::SetFlank(*unit, *target, isFromLeft ? 4 : 2);
    }
}

// The distance from the army to a slot, in cells: rows first.
std::tuple<int, int> CellsAway(const ArmyAI& unit, const ArmyAI& target, int slot)
{
    const Vec3 ahead = Battlefield::GetMarchDirection(target.MyArmy->ICO_Team),
               offset = TargetSlots::GetOffset(target.MyArmy->ICO_Team, slot);
    const Vec3 forward = Battlefield::GetMarchDirection(proto::TEAM_FRIEND), aside(forward.z, 0, -forward.x); // to the next row
    const auto step = [&](const Vec3& along) {
        return static_cast<int>(std::lround(glm::dot(offset, along) / glm::length(offset)));
    };
    return {std::abs(Row(target) + step(aside) - Row(unit)), std::abs(Column(target) - step(ahead) - Column(unit))};
}

// An army without a target blocks the cells ahead of it. As soon as it has a target, others may cross them.
void FindBySight(const Units& all)
{
    struct PathBlock
    {
        Vec3 m_startPoint, m_endPoint;
    };
    constexpr float kEndless = 1000;
    std::map<const ArmyAI*, PathBlock> blocks;
    Units waiting = Requesters(all, false);
    std::erase_if(waiting, [&](const ArmyAI* unit) { return FriendsAhead(*unit, all) > 0; });
    for (const ArmyAI* unit : waiting)
        blocks[unit] = {unit->Position(), unit->Position() + Battlefield::GetMarchDirection(unit->MyArmy->ICO_Team) * kEndless};
    const auto isBlocked = [&](const ArmyAI* unit, const Vec3& end) {
        return TargetMgr::IsCrossingPath(*unit, end) || std::ranges::any_of(blocks, [&](const auto& block) {
                   return block.first != unit && Math3d::AreLineSegmentsCrossing(
                                                     unit->Position(), end, block.second.m_startPoint, block.second.m_endPoint);
               });
    };
    const auto findFor = [&](ArmyAI* unit) {
        ArmyAI* target = nullptr;
        int best = 0;
        for (ArmyAI* enemy : TargetMgr::FindAttackSlotsFor(*unit))
            for (const int slot : TargetSlots::PrimarySlots)
                if (TargetMgr::IsSlotOpen(*enemy, slot) && !isBlocked(unit, TargetMgr::GetSlotPosition(*enemy, slot)) &&
                    (!target || CellsAway(*unit, *enemy, slot) < CellsAway(*unit, *target, best))) {
                    target = enemy;
                    best = slot;
                }
        if (!target) return false;
        TargetMgr::SetFlank(*unit, *target, best);
        blocks.erase(unit);
        return true;
    };
    while (std::erase_if(waiting, findFor) > 0) {
    } // armies without a result may have a free view now
}

void FindRanged(const Units& all)
{
    for (ArmyAI* unit : Requesters(all, true)) {
        if (unit->MyArmy->ICO_IsTower() || FriendsAhead(*unit, all) >= 2) continue;
        Units enemies = all;
        std::erase_if(enemies, [&](const ArmyAI* other) { return IsFriend(*unit, *other); });
        if (ArmyAI* target = NearestByCell(*unit, enemies)) TargetMgr::SetFlank(*unit, *target, 0);
    }
}
} // namespace

void GridTargetFinder::Run()
{
    const Units all = AllUnits();
    for (const ArmyAI* unit : all)
        if (FriendsAhead(*unit, all) == 0) TargetMgr::SetClearPath(*unit);
    FindFacing(all);
    FindAdjacent(all);
    FindBySight(all);
    FindRanged(all);
}

} // namespace kelmor
