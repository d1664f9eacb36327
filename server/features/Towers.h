#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Stones that count as any tower's become this one's. False: it isn't a tower, or they are for somebody else.
bool TurnIntoTowerStones(Player& player, const MsgUseWildcardStoneReq& request);

} // namespace kelmor::practice
