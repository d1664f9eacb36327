#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Begins the player's bonus of the sheet "PlayerBuffInfo", or extends it by this number of days.
void Boost(Player& player, const std::string& id, int days);

} // namespace kelmor::practice
