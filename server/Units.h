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
// Adds a hero, troop or tower to the player and updates `thing` to what was really received. False if it is of another kind.
bool Welcome(Player& player, GameThingInfo& thing, NewUnits& units);

} // namespace kelmor::practice
