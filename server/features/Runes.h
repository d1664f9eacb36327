#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

#include <optional>

namespace kelmor::practice
{

// One rune, or several at once. False: one of them isn't in the bag, and all stay there.
bool SellRunes(Player& player, const MsgSellItemReq& request);
// Out of the bag; answers what it was worth in gold. None if it isn't there.
std::optional<int> TakeRune(Player& player, std::string_view id);

} // namespace kelmor::practice
