#pragma once

namespace kelmor
{

namespace proto
{
struct MsgSiegeLeaderBoardRsp;
}

// The rankings by rating and by plundered obsidian.
void AddSiegeRankings();
void ShowSiegeRankings();
void HandleSiegeLeaderboardResponse(proto::MsgSiegeLeaderBoardRsp& answer);

} // namespace kelmor
