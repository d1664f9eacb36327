#pragma once

#include "engine/GridPaths.h"

#include <span>
#include <vector>

namespace kelmor
{

class ArmyAI;

// Finds paths on the battlefield around all other armies.
//     const std::vector<GridPaths::Way> ways = PathFinder::FindPaths(ai, places);
class PathFinder
{
public:
    static bool IsOnGrid(const Vec3& place);

    static std::vector<GridPaths::Way> FindPaths(const ArmyAI& ai, std::span<const Vec3> ends); // one search for all
    // A path to a place beside `target`, which isn't treated as an obstacle.
    static GridPaths::Way FindPathTo(const ArmyAI& ai, const ArmyAI& target, int slot);
};

} // namespace kelmor
