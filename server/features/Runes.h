#pragma once

#include "proto/collection.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// One rune, or several at once. False: it is no rune that is asked for.
bool SellRunes(Player& player, const MsgSellItemReq& request);

} // namespace kelmor::practice
