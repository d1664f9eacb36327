#pragma once

#include "proto/pvp.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Sends the ranking of battle chess for a league. The request is the same as for the arena's ranking.
void TellChessBoard(Player& player, const MsgPvpLeaderBoardReq& request);

} // namespace kelmor::practice
