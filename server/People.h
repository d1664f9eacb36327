#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// What others see of a player.
IdNameMapping CardOf(const Player& player);

} // namespace kelmor::practice
