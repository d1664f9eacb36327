#pragma once

#include "collection/Hero.h"

namespace kelmor
{

// Whether an item helps a hero to reach the next rank.
//     if (IsItemCanPromoteHero(reward.id, *hero)) ...               the equipment is complete with it
// The item that can be made with `count` more of it; otherwise the item itself.
std::string IsItemShardCanCraftFinal(std::string_view item, int count);
bool IsItemCanApplyCurrentHero(std::string_view item, int count, const Hero& hero);
bool IsItemCanPromoteHero(std::string_view item, const Hero& hero);

} // namespace kelmor
