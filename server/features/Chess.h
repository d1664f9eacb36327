#pragma once

#include "proto/pvp.pb.h"
#include "server/Player.h"

namespace kelmor::practice
{

// Who plays battle chess best, league by league: it is asked for as the arena's board.
void TellChessBoard(Player& player, const MsgPvpLeaderBoardReq& request);

} // namespace kelmor::practice
