#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

#include <functional>
#include <optional>

namespace kelmor::practice
{

// A new one, as the sheet "RuneGen" has it; none if it has no such row. Chance answers a number below the one it is given.
std::optional<Rune> MakeRune(std::string_view which, const std::function<int(int)>& chance);
// One rune, or several at once. False: the player hasn't got one of them, and all stay.
bool SellRunes(Player& player, const MsgSellItemReq& request);
// Out of the bag; answers what it was worth in gold. None if it isn't there.
std::optional<int> TakeRune(Player& player, std::string_view id);

} // namespace kelmor::practice
