#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>
#include <vector>

// What features ask about the local player. Each function queues one request; the answer goes to whoever registered for it.
namespace kelmor
{

template <class Value>
class Outcome;
struct Answer;

namespace proto
{
enum PurchaseEventType : std::int32_t;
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

// The player
void SendPlayerSetNameReq(std::string_view name);
void SendPlayeUpdateIconReq(std::string_view iconStr);
void SendPlayeUpdateIconReq(std::string_view iconStr, std::string_view frameIconStr);
void SendPlayerUpdateTimeZoneReq(int timeZone);
void SendPlayerUpdateInitialTimeZoneReq(int timeZone);
void SendPlayerBehaviourInfoReq();
void SendIdNameMappingReq(const std::vector<std::string>& ids);
void SendSlotExpandReq();
void SendUpdateRealTimeReq();

// Accounts
void SendBindAccountReq(std::string_view puid, std::string_view password, std::string_view authProvider,
                        std::string_view authData, std::string_view snsId, bool forceConnect);
void SendRebindAccountReq(std::string_view authProvider, std::string_view authData, std::string_view snsId);
void SendUnbindAccountReq(std::string_view authProvider);

// Other players
void SendLikeSomeOne(std::string_view userId);
void SendAddSomeOneToBlackList(std::string_view userId);
void RemoveSomeOneFromBlackList(std::string_view userId);
void sendSaveFriendReq(std::string_view userId, std::size_t friends); // not above "PrivateMaxCount" friends
void sendRemoveFriendReq(std::string_view userId);

// Arena and auto chess
void SendPvpHasLookedReq(bool hasLooked);
void SendPvpLeaderBoardReq(int leagueValue, proto::PvpType pvpType);
void SendAutoChessLeaderBoardReq();
void SendPvpRefillReq(bool query);
void SendAutoChessRefillReq(bool query);
void SendAutoChessRefreshReq(const proto::MsgAutoChessSyncReq& state, bool needRefresh);

// Events and challenges
void SendDailyClaimReq(bool debug);
void SendDailyChallengeReq(std::string_view userId, std::string_view challengeId, int startTime);
void SendMyDailyChallengeReq();
void SendSpecialChallengeRaidReq();
void SendGuinnessChallengeReq();
void SendIdleGenerateClaimReq();
void SendMiniBossUpdateReq();
void SendMiniEventDataReq();
void SendMiniEventAllianceMemberPointReq();

// Shop
void SendPurchaseEventClaimRewardReq(proto::PurchaseEventType type, std::string_view rewardId);
void SendContinuousPurchaseClaimRewardReq(std::string_view id, bool finalReward);
void SendSalePromotionClaimReq(int taskId);
void SendSalePromotionUpdateReq();
void SendSalePromotionUnlockReq();
void SendPromoAwardReq(std::string_view jsonContext);

// Spells, troops, heroes, favourites
void SendSpellBrewReq(std::string_view spellBook, std::string_view sacrifice);
void SendSpellCompleteReq();
void SendSpellCompleteReq(int index, std::string_view spellBookId);
void SendSpellRemoveReq(int index, std::string_view spellbook);
void SendSpellUseReq(int index, std::string_view spellbook);
void SendSpellUpdateReq();
void SendReRollReq(std::string_view troopId);
void SendTroopAbilityChooseReq(std::string_view troopId, std::string_view abilityName);
void SendUnlockSoloCmdReq(std::string_view heroId);
void SendUnlockTeamCmdReq(std::string_view heroId);
void SendSetFavoriteRune(std::string_view runeId, bool favorite);
void SendSetFavoriteSpell(std::string_view spellId, bool favorite);
void SendSetFavoriteTroop(std::string_view troopId, bool favorite);

} // namespace PlayerMessage
} // namespace kelmor
