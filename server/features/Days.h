#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Extends the player's blessing by this number of hours, besides the free one of each day.
void Boost(Player& player, int hours);

} // namespace kelmor::practice
