#pragma once

#include "battle/army/Army.h"
#include "collection/heroes/Teams.h"

#include <optional>

namespace kelmor
{

// An obstacle: no army is placed in its cell, but an army that is dragged there changes places with it.
class DeployObstacle : public Component
{
    COMPONENT(DeployObstacle)
    static const std::vector<DeployObstacle*>& All(); // the active ones

protected:
    void Enabled() override;
    void Disabled() override;
};

// The cells of the player's armies before a fight: five rows side by side with three columns each, the first in front. In the
// editor of a defence they are on the far side, as attackers see them.
class DeployArea
{
public:
    static constexpr int kRows = 5, kColumns = 3;
    static constexpr float kCell = 8;

    static Vec3 GridToWorld(DeployGridPosition cell);
    static DeployGridPosition WorldToGrid(const Vec3& place);              // the result may be outside the grid
    static DeployGridPosition CellOf(proto::Team team, const Vec3& place); // in that side's own grid: they mirror each other
    static bool IsInside(DeployGridPosition cell);
    static Army* At(DeployGridPosition cell); // the player's army there, or null
    static DeployObstacle* ObstacleAt(DeployGridPosition cell);
    static bool IsHeld(DeployGridPosition cell); // by a fixed tower of the defended place
    static bool IsFree(DeployGridPosition cell) { return IsInside(cell) && !At(cell) && !ObstacleAt(cell) && !IsHeld(cell); }
    // The cell beside `cell`, from the point of view of the army that stands there.
    static DeployGridPosition TargetToGrid(DeployGridPosition cell, proto::AbilityDeployTargetLoc side);

    // A hero's first cell: the latest one if it is free, otherwise the free one nearest to the middle, for shooters in the
    // back. None: all cells are taken.
    static std::optional<DeployGridPosition> FindCell(std::string_view hero);
    // The free cell nearest to the middle: first in this column, then in those behind it, then in those in front of it. `side`,
    // -1 or 1, is the side that is tried first.
    template <class Test>
    static std::optional<DeployGridPosition> FindFreeCell(int column, int side, Test isFree)
    {
        for (int i = 0; i < kColumns; ++i)
            for (int away = 0; away <= kRows / 2; ++away)
                for (const int row : {kRows / 2 + side * away, kRows / 2 - side * away})
                    if (const DeployGridPosition cell{(column + i) % kColumns, row}; isFree(cell)) return cell;
        return {};
    }
    static void Save(); // for the next time
};

} // namespace kelmor
