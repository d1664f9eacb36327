#pragma once

#include "server/Player.h"

// Gift codes that a feature creates for a single player. Each can be redeemed once, for gems.
//     if (GemsToday(player) < 10 && OfferGems(player, "TV-1-7", 1)) answer.code = "TV-1-7";
namespace kelmor::practice
{

bool OfferGems(Player& player, const std::string& code, int gems); // false if the player has already redeemed this code
int GemsToday(const Player& player);                               // received for such codes

} // namespace kelmor::practice
