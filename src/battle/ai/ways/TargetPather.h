#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "engine/GridPaths.h"

#include <memory>

namespace kelmor
{

// The way of each army to the place from which it attacks. It is looked for again and again, for the enemy walks, too; a new
// record means that it has changed.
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
