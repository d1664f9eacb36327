#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

MemHero* FindHero(Player& player, std::string_view id); // null: he isn't there
const MemHero* FindHero(const Player& player, std::string_view id);
// A hero who can get better, or the player is told that there is none.
MemHero* FindReady(Player& player, std::string_view id);
void RaiseRank(Player& player, std::string_view hero, int ranks); // without equipment
void Teach(const Player& player, MemHero& hero, int exp);         // he can't pass the player's level

} // namespace kelmor::practice
