#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

MemHero* FindHero(Player& player, std::string_view id); // null: he isn't there
// A hero who can get better, or the player is told that there is none.
MemHero* FindReady(Player& player, std::string_view id);

} // namespace kelmor::practice
