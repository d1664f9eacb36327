#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

#include <functional>
#include <optional>

namespace kelmor::practice
{

int RuneBagOf(const Player& player);     // how many runes the player's bag holds
float RuneFactorOf(const MemHero& hero); // by which runes increase the hero's power
// Creates a rune by the sheet "RuneGen"; none if there is no such row. `chance` returns a random number below its argument.
std::optional<Rune> MakeRune(std::string_view which, const std::function<int(int)>& chance);
// Whether an item is only for runes that are bound to a hero, and the player has no such rune.
bool LacksBoundRuneFor(const Player& player, std::string_view item);
// Sells one or several runes. False: the player doesn't have one of them, and nothing is sold.
bool SellRunes(Player& player, const MsgSellItemReq& request);
// Removes a rune from the bag and returns its value in gold. None if it isn't there.
std::optional<int> TakeRune(Player& player, std::string_view id);

} // namespace kelmor::practice
