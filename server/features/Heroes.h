#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

MemHero* FindHero(Player& player, std::string_view id); // null: the player doesn't have this hero
const MemHero* FindHero(const Player& player, std::string_view id);
// A hero that can be improved; null after refusing the request.
MemHero* FindReady(Player& player, std::string_view id);
void RaiseRank(Player& player, std::string_view hero, int ranks); // without equipment
void Teach(const Player& player, MemHero& hero, int exp);         // up to the player's level

} // namespace kelmor::practice
