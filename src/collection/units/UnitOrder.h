#pragma once

#include "collection/units/Ordered.h"
#include "collection/units/UnitRecords.h"

#include <tuple>

// In which order soldiers and towers stand in every list from which the player chooses.
//     return Ordered(std::move(towers), &OrderOf::Tower);
namespace kelmor
{

struct OrderOf
{
    // Who can be called stands first, then the player's own.
    static auto Troop(const UIAuxiliaryItemBaseInfo& troop)
    {
        return std::tuple(!troop.canUnLock, !troop.unlock, -troop.level, -troop.starRating, -troop.colorRank, Folded(troop.id));
    }
    // New ones stand first, and last those whose stones are still being collected.
    static auto Tower(const UIAuxiliaryItemBaseInfo& tower)
    {
        return std::tuple(!tower.dotNotice, tower.invalid, -tower.level, -tower.starRating, -tower.colorRank, -tower.rarity,
                          Folded(tower.id));
    }
};

} // namespace kelmor
