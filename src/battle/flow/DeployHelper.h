#pragma once

#include "collection/heroes/Teams.h"
#include "proto/battle.pb.h"

#include <optional>
#include <vector>

namespace kelmor
{

// Cells for a team whose places somebody has written down: no two share one, and whoever has none gets the free one nearest to
// the middle, shooters behind.
//     DeployHelper cells;
//     cells.Insert(0, {.x = 0, .y = 2}, INFANTRY);
//     if (const auto cell = cells.GetLocation(0)) ...
class DeployHelper
{
public:
    // Bosses and those who come later may stand beside the field: `allowAbnormalPosition`.
    void Insert(int index, DeployGridPosition cell, proto::UnitType type, bool allowAbnormalPosition = false);
    std::optional<DeployGridPosition> GetLocation(int index); // none: there is no room, or nobody knows him

    static void Arrange(std::vector<proto::BattleHero>& heroes, bool allowAbnormalPosition = true);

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
