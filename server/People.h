#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// The player's card, as other players see it.
IdNameMapping CardOf(const Player& player);

// When a simulated player was last active, in milliseconds since 1970: within the last hours, or days ago. 0 for real players.
std::int64_t LastSeen(const Player& player);

// The player's place in a sorted list, counted from 1; 0 if the player isn't in it.
int RankIn(const std::vector<const Player*>& people, const Player& player);

// A different number for each player, for use with Chance.
int NumberOf(const Player& player);

} // namespace kelmor::practice
