#pragma once

#include "collection/heroes/Teams.h"
#include "proto/battle.pb.h"

#include <optional>
#include <vector>

namespace kelmor
{

// Assigns the cells of a team with given positions: no two armies share a cell, and an army without a position gets the free
// cell nearest to the middle, for shooters in the back.
//     DeployHelper cells;
//     cells.Insert(0, {.x = 0, .y = 2}, INFANTRY);
//     if (const auto cell = cells.GetLocation(0)) ...
class DeployHelper
{
public:
    // `allowAbnormalPosition`: the cell may be outside the grid, for bosses and armies that arrive later.
    void Insert(int index, DeployGridPosition cell, proto::UnitType type, bool allowAbnormalPosition = false);
    std::optional<DeployGridPosition> GetLocation(int index); // none: no cell is free, or the index is unknown

    // The first `inside` heroes have to stand on the grid.
    static void Arrange(std::vector<proto::BattleHero>& heroes, std::size_t inside = 0);

private:
    struct DeployInfo
    {
        int index;
        DeployGridPosition cell;
        proto::UnitType type;
    };
    bool IsTaken(DeployGridPosition cell) const;
    void ProcessUnassigned();
    std::vector<DeployInfo> m_assigned, m_unassigned;
};

} // namespace kelmor
