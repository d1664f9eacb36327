#pragma once

#include "proto/city.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

bool IsOpen(const Player& player, BuildingType building); // by the player's level and victories

} // namespace kelmor::practice
