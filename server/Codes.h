#pragma once

#include "server/Player.h"

// Codes that a feature makes for one player alone. Each brings its gems once.
//     if (GemsToday(player) < 10 && OfferGems(player, "TV-1-7", 1)) answer.code = "TV-1-7";
namespace kelmor::practice
{

bool OfferGems(Player& player, const std::string& code, int gems); // false: he has had them
int GemsToday(const Player& player);                               // by such codes

} // namespace kelmor::practice
