#pragma once

#include "battle/army/Army.h"
#include "collection/heroes/Teams.h"

namespace kelmor
{

// Where the player's armies stand before the fight: five rows side by side, three columns, the first in front.
class DeployArea
{
public:
    static constexpr int kRows = 5, kColumns = 3;
    static constexpr float kCell = 8;

    static Vec3 GridToWorld(DeployGridPosition cell);
    static DeployGridPosition WorldToGrid(const Vec3& place); // may lie outside
    static bool IsInside(DeployGridPosition cell);
    static Army* At(DeployGridPosition cell); // the player's army there, or null

    // Where a hero stands at first: where he stood the last time, else as near to the middle as he can, shooters behind.
    static DeployGridPosition FindCell(const Hero& hero);
    static void Save(); // for the next time
};

} // namespace kelmor
