#pragma once

#include "engine/GridPaths.h"

#include <span>
#include <vector>

namespace kelmor
{

class ArmyAI;

// The battlefield's ways: round whoever stands on it, but never round oneself.
//     const std::vector<GridPaths::Way> ways = PathFinder::FindPaths(ai, places);
class PathFinder
{
public:
    static bool IsOnGrid(const Vec3& place);

    static std::vector<GridPaths::Way> FindPaths(const ArmyAI& ai, std::span<const Vec3> ends); // one search for all
    // To a place beside somebody: he isn't in the way either.
    static GridPaths::Way FindPathTo(const ArmyAI& ai, const ArmyAI& target, int slot);
};

} // namespace kelmor
