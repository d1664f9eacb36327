#pragma once

#include "server/Player.h"

#include <string_view>

// The player's own day: it begins at the midnight of the clock that he has chosen.
namespace kelmor::practice
{

int DayOf(const Player& player, int second); // counted since 1970
// "18/00": hours and minutes of today.
bool IsWithin(const Player& player, std::string_view from, std::string_view to);

} // namespace kelmor::practice
