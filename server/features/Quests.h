#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Fills the free places with missions that the player's heroes can do.
void OfferMissions(Player& player);

} // namespace kelmor::practice
