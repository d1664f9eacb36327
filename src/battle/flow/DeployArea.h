#pragma once

#include "battle/army/Army.h"
#include "collection/heroes/Teams.h"

#include <optional>

namespace kelmor
{

// Something in the way: nobody stands in its cell before the fight, but whoever is dragged there changes places with it.
class DeployObstacle : public Component
{
    COMPONENT(DeployObstacle)
    static const std::vector<DeployObstacle*>& All(); // the active ones

protected:
    void Enabled() override;
    void Disabled() override;
};

// Where the player's armies stand before the fight: five rows side by side, three columns, the first in front. Who edits a
// defence sees it on the far side, as its attackers will.
class DeployArea
{
public:
    static constexpr int kRows = 5, kColumns = 3;
    static constexpr float kCell = 8;

    static Vec3 GridToWorld(DeployGridPosition cell);
    static DeployGridPosition WorldToGrid(const Vec3& place);              // may lie outside
    static DeployGridPosition CellOf(proto::Team team, const Vec3& place); // in that side's own grid: they mirror each other
    static bool IsInside(DeployGridPosition cell);
    static Army* At(DeployGridPosition cell); // the player's army there, or null
    static DeployObstacle* ObstacleAt(DeployGridPosition cell);
    static bool IsHeld(DeployGridPosition cell); // by a tower of the place that the player defends: nobody takes it over
    static bool IsFree(DeployGridPosition cell) { return IsInside(cell) && !At(cell) && !ObstacleAt(cell) && !IsHeld(cell); }
    // Seen from who stands there.
    static DeployGridPosition TargetToGrid(DeployGridPosition cell, proto::AbilityDeployTargetLoc side);

    // Where a hero stands at first: where he stood the last time, else as near to the middle as he can, shooters behind. None:
    // there is no room.
    static std::optional<DeployGridPosition> FindCell(std::string_view hero);
    // The free one nearest to the middle: first in this column, then in those behind it, then before it; in each to this side
    // first, -1 or 1.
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
