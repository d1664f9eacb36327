#pragma once

#include "proto/city.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Whether level and victories have opened it. False for buildings that need neither.
bool IsOpen(const Player& player, BuildingType building);

} // namespace kelmor::practice
