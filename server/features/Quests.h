#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Fills the free places with errands that his heroes can go on.
void OfferMissions(Player& player);

} // namespace kelmor::practice
