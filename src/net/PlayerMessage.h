#pragma once

#include "engine/Event.h"
#include "net/Send.h"

#include <string>
#include <string_view>

// Requests about the player that take more than their fields. All others are simply sent (net/Send.h).
namespace kelmor
{

namespace proto
{
enum PvpType : std::int32_t;
struct MsgAutoChessSyncReq;
struct MsgPlayerDataReq;
} // namespace proto

namespace PlayerMessage
{

// All of the player's data, or the parts in the mask; every caller wants all: -1.
Outcome<Answer> SendPlayerDataReq(int dataMask);
proto::MsgPlayerDataReq PlayerDataQuestion(int dataMask); // what it tells of the device
// Who knows more for it (the chosen time zone, an unfinished battle) adds it here.
Event<proto::MsgPlayerDataReq&>& OnPlayerDataAsked();
// "Android OS 6.0 / API-23 (...)" is "6.0".
std::string GetVersion(std::string_view operationStr);

// With neither id nor password it is refused here, after a moment, and its handler hears of it.
void SendBindAccountReq(std::string_view puid, std::string_view password, std::string_view authProvider,
                        std::string_view authData, std::string_view snsId, bool forceConnect);

// Those that nothing comes of aren't sent.
Outcome<Answer> sendSaveFriendReq(std::string_view userId, std::size_t friends); // not above "PrivateMaxCount" friends
Outcome<Answer> SendPvpLeaderBoardReq(int leagueValue, proto::PvpType pvpType);  // leagues count from 1
// The player's own, or somebody else's since a time.
Outcome<Answer> SendDailyChallengeReq(std::string_view userId = {}, std::string_view challengeId = {}, int startTime = 0);

Outcome<Answer> SendAutoChessRefreshReq(const proto::MsgAutoChessSyncReq& state, bool needRefresh);

} // namespace PlayerMessage
} // namespace kelmor
