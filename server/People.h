#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// What others see of a player.
IdNameMapping CardOf(const Player& player);

// His place among people in their order, from 1 on; 0: he isn't one of them.
int RankIn(const std::vector<const Player*>& people, const Player& player);

// For Chance: each has another.
int NumberOf(const Player& player);

} // namespace kelmor::practice
