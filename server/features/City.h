#pragma once

#include "proto/city.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Whether level and victories have opened it. Always false without a `PlayerLevel` in the sheet "BuildingInfo".
bool IsOpen(const Player& player, BuildingType building);

} // namespace kelmor::practice
