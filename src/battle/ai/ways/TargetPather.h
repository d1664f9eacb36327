#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "engine/GridPaths.h"

#include <memory>

namespace kelmor
{

// The path of each army to its attacking position. It is updated regularly, because enemies move. If the path has changed, a
// new record is returned.
//     if (const auto way = TargetPather::GetPath(ai.CurrentTarget); way != m_way) Follow(way);
class TargetPather
{
public:
    using Pair = std::shared_ptr<const TargetInfo>;
    static std::shared_ptr<const GridPaths::Way> GetPath(const Pair& pair); // null: none yet, or there is no way
    static bool HasPathFailed(const Pair& pair);
    static void ClearPathFor(const ArmyAI& ai);
};

} // namespace kelmor
