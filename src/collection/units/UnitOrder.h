#pragma once

#include "collection/units/Ordered.h"
#include "collection/units/UnitRecords.h"

#include <tuple>

// The order of troops and towers in all lists from which the player chooses.
//     return Ordered(std::move(towers), &OrderOf::Tower);
namespace kelmor
{

struct OrderOf
{
    // First those that can be summoned, then the player's own.
    static auto Troop(const UIAuxiliaryItemBaseInfo& troop)
    {
        return std::tuple(!troop.canUnLock, !troop.unlock, -troop.level, -troop.starRating, -troop.colorRank, Folded(troop.id));
    }
    // New ones first, and last those for which the player only has stones.
    static auto Tower(const UIAuxiliaryItemBaseInfo& tower)
    {
        return std::tuple(!tower.dotNotice, tower.invalid, -tower.level, -tower.starRating, -tower.colorRank, -tower.rarity,
                          Folded(tower.id));
    }
};

} // namespace kelmor
