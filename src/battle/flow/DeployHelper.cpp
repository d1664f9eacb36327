#include "battle/flow/DeployHelper.h"

#include "battle/flow/DeployArea.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

bool DeployHelper::IsTaken(DeployGridPosition cell) const { return Contains(m_assigned, cell, &DeployInfo::cell); }

void DeployHelper::Insert(int index, DeployGridPosition cell, UnitType type, bool allowAbnormalPosition)
{
    const bool isInside = DeployArea::IsInside(cell);
    // Towers may be placed in front of the first column.
    const bool isTowers = cell.y >= 0 && cell.y < DeployArea::kRows && cell.x < DeployArea::kColumns;
    const bool mayStand = !allowAbnormalPosition ? isInside : type != TOWER || isTowers;
    (mayStand && !IsTaken(cell) ? m_assigned : m_unassigned).push_back({index, cell, type});
}

void DeployHelper::ProcessUnassigned()
{
    for (DeployInfo waiting : std::exchange(m_unassigned, {}))
        if (const auto cell = DeployArea::FindFreeCell(waiting.type == ARCHER ? 1 : 0, 1,
                                                       [&](DeployGridPosition one) { return !IsTaken(one); })) {
            waiting.cell = *cell;
            m_assigned.push_back(waiting);
        }
}

std::optional<DeployGridPosition> DeployHelper::GetLocation(int index)
{
    ProcessUnassigned();
    const auto* found = FindIn(m_assigned, index, &DeployInfo::index);
    return found ? std::optional(found->cell) : std::nullopt;
}

void DeployHelper::Arrange(std::vector<BattleHero>& heroes, std::size_t inside)
{
    DeployHelper cells;
    for (int i = 0; const BattleHero& hero : heroes) {
        const HeroDef* def = HeroTables::GetDef(std::string(hero.memHero->id));
        cells.Insert(i, {.x = hero.column, .y = hero.row}, def ? def->type : UNIT_NONE, std::cmp_greater_equal(i, inside));
        ++i;
    }
    for (int i = 0; BattleHero & hero : heroes)
        if (const auto cell = cells.GetLocation(i++)) {
            hero.column = cell->x;
            hero.row = cell->y;
        }
}

} // namespace kelmor
