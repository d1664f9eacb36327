#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Blesses the player for so many hours more, besides the free blessing of each day.
void Boost(Player& player, int hours);

} // namespace kelmor::practice
