#pragma once

namespace kelmor
{

namespace proto
{
struct MsgSiegeLeaderBoardRsp;
}

// Who raids best, and who has brought home most; and what that is worth at the end of the week.
void AddSiegeRankings();
void ShowSiegeRankings();
void HandleSiegeLeaderboardResponse(proto::MsgSiegeLeaderBoardRsp& answer);

} // namespace kelmor
