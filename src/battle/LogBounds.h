#pragma once

#include "proto/battle_log.pb.h"

// Limits the numbers of a battle log to possible values when it is loaded, because it may come from another player. Later code
// doesn't need to check for overflows.
namespace kelmor
{

void BoundHeader(proto::MsgCombatCommandSetHeader& header);
void BoundCommand(proto::CombatCommandBody& body);

} // namespace kelmor
