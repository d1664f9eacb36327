#pragma once

#include "engine/Event.h"
#include "net/Send.h"

#include <string>
#include <string_view>

// Requests about the player that need more than their fields. For all others see net/Send.h.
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

// Requests the player's data. The mask selects parts of it; all callers use -1 for everything.
Outcome<Answer> SendPlayerDataReq(int dataMask);
proto::MsgPlayerDataReq PlayerDataQuestion(int dataMask); // includes information about the device
// Features add their own data to the request here, such as the chosen time zone or an unfinished battle.
Event<proto::MsgPlayerDataReq&>& OnPlayerDataAsked();
// Returns "6.0" for "Android OS 6.0 / API-23 (...)".
std::string GetVersion(std::string_view operationStr);

// Isn't sent without an id and password.
Outcome<Answer> SendBindAccountReq(std::string_view puid, std::string_view password, std::string_view authProvider,
                                   std::string_view authData, std::string_view snsId, bool forceConnect);

// These are only sent if they can succeed.
Outcome<Answer> sendSaveFriendReq(std::string_view userId, std::size_t friends); // limited to "PrivateMaxCount" friends
Outcome<Answer> SendPvpLeaderBoardReq(int leagueValue, proto::PvpType pvpType);  // leagues count from 1
// The local player's challenges; with `userId`, another player's since `startTime`.
Outcome<Answer> SendDailyChallengeReq(std::string_view userId = {}, std::string_view challengeId = {}, int startTime = 0);

Task<Answer> SendAutoChessRefreshReq(proto::MsgAutoChessSyncReq state, bool needRefresh);

} // namespace PlayerMessage
} // namespace kelmor
