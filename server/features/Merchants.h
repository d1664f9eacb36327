#pragma once

#include "server/Player.h"

#include <string>

namespace kelmor::practice
{

// A merchant that has seen a victory follows the player to the city. False if it doesn't come: it stays away for some hours
// after each visit, and while another one lies at its landing place.
//     answer.merchantNotice = isWon && Follow(player, "PvPTriggerMerchant");
bool Follow(Player& player, const std::string& merchant);

} // namespace kelmor::practice
