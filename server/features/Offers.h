#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

bool IsOffered(const Player& player, std::string_view package); // to this player at the moment

// Packages that improve a new hero or new soldiers. They are offered for some hours, and each can be bought once.
void OfferPowerUp(Player& player, std::string_view whom); // a hero's id, or a troop's index
bool IsPowerUp(std::string_view package);
bool IsOfferedFor(const Player& player, std::string_view whom, std::string_view package);
void PowerUpBought(Player& player, std::string_view whom, std::string_view package);

} // namespace kelmor::practice
