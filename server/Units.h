#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

struct NewUnits
{
    std::vector<TowerBlueprint> towers;
    std::vector<TroopInfo> troops;
};
// A hero, troop or tower is at the player's side from now on; the thing says what became of it. False: it belongs in the purse.
bool Welcome(Player& player, GameThingInfo& thing, NewUnits& units);

} // namespace kelmor::practice
