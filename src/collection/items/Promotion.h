#pragma once

#include "collection/Hero.h"

namespace kelmor
{

// Whether an item helps a hero to his next rank.
//     if (IsItemCanPromoteHero(reward.id, *hero)) ...               he has everything then
std::string IsItemShardCanCraftFinal(std::string_view item, int count); // what can be made of it with so many more, else itself
bool IsItemCanApplyCurrentHero(std::string_view item, int count, const Hero& hero);
bool IsItemCanPromoteHero(std::string_view item, const Hero& hero);

} // namespace kelmor
