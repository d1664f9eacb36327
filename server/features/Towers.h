#pragma once

#include "server/Player.h"

namespace kelmor::practice
{

// Turns wildcard stones into stones of this tower. False: it isn't a tower, or the stones are for other things.
bool TurnIntoTowerStones(Player& player, const MsgUseWildcardStoneReq& request);

} // namespace kelmor::practice
