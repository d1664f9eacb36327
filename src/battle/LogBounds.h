#pragma once

#include "proto/battle_log.pb.h"

// Others may have written a log. Its numbers are brought to what a battle can have, once, where it is loaded: nobody behind
// that has to mind sums that overflow.
namespace kelmor
{

void BoundHeader(proto::MsgCombatCommandSetHeader& header);
void BoundCommand(proto::CombatCommandBody& body);

} // namespace kelmor
