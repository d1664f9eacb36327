#include "net/PlayerMessage.h"

#include "config/Configurations.h"
#include "config/Invoker.h"
#include "engine/Calendar.h"
#include "engine/Device.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/Answers.h"
#include "net/KNetworkClient.h"
#include "proto/account.pb.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"
#include "proto/shop.pb.h"
#include "proto/system.pb.h"

#include <array>

namespace kelmor::PlayerMessage
{

using namespace proto;

static const Setting<int> kMostFriends{"PrivateMaxCount", 50};

namespace
{
constexpr std::array kAndroidVersions{"1.0", "1.1",   "1.5", "1.6",  "2.0", "2.0.1", "2.1",   "2.2",
                                      "2.3", "2.3.3", "3.0", "3.1",  "3.2", "4.0",   "4.0.3", "4.1",
                                      "4.2", "4.3",   "4.4", "4.4W", "5.0", "5.1",   "6.0",   "7.0"};
}

kelmor::Event<MsgPlayerDataReq&>& OnPlayerDataAsked()
{
    static kelmor::Event<MsgPlayerDataReq&> event;
    return event;
}

std::string GetVersion(std::string_view operationStr)
{
    constexpr std::string_view kLevel = "API-";
    const std::size_t level = operationStr.find(kLevel);
    if (operationStr.find("Android") != std::string_view::npos && level != std::string_view::npos) {
        const std::string_view rest = operationStr.substr(level + kLevel.size());
        const auto number = Parse<int>(rest.substr(0, rest.find_first_not_of("0123456789")));
        if (number && *number >= 1 && *number <= std::ssize(kAndroidVersions)) return kAndroidVersions[*number - 1];
    }
    const bool isApple =
        operationStr.find("iPhone") != std::string_view::npos || operationStr.find("Mac") != std::string_view::npos;
    return std::string(isApple ? operationStr.substr(operationStr.rfind(' ') + 1) : operationStr);
}

MsgPlayerDataReq PlayerDataQuestion(int dataMask)
{
    const DeviceFacts& facts = Device::Facts();
    const std::size_t blank = facts.model.find(' ');
    MsgPlayerDataReq request{.dataMask = dataMask,
                             .timeZoneOffset = static_cast<int>(WallClock::Offset().TotalSeconds()),
                             .displayLanguage = Localisation::Get("CROWDIN_CODE"),
                             .devicePlatform = facts.platform,
                             .devicePlatformVersion = GetVersion(facts.system),
                             .deviceModel = blank == std::string::npos ? facts.model : facts.model.substr(blank + 1),
                             .deviceArchitecture = blank == std::string::npos ? facts.model : facts.model.substr(0, blank + 1)};
    OnPlayerDataAsked()(request);
    return request;
}

Outcome<Answer> SendPlayerDataReq(int dataMask) { return Send<MSG_PLAYER_DATA_REQ>(PlayerDataQuestion(dataMask)); }

void SendPlayerSetNameReq(std::string_view name) { Send<MSG_PLAYER_SET_NAME_REQ>({.name = name}); }
void SendPlayeUpdateIconReq(std::string_view iconStr) { Send<MSG_PLAYER_UPDATE_ICON_REQ>({.iconStr = iconStr}); }
void SendPlayeUpdateIconReq(std::string_view iconStr, std::string_view frameIconStr)
{
    Send<MSG_PLAYER_UPDATE_ICON_REQ>({.iconStr = iconStr, .frameIconStr = frameIconStr});
}
void SendPlayerUpdateTimeZoneReq(int timeZone) { Send<MSG_PLAYER_UPDATE_TIME_ZONE_REQ>({.timeZone = timeZone}); }
void SendPlayerUpdateInitialTimeZoneReq(int timeZone) { Send<MSG_PLAYER_UPDATE_INITIAL_TIME_ZONE_REQ>({.timeZone = timeZone}); }
void SendPlayerBehaviourInfoReq() { Send<MSG_PLAYER_BEHAVIOUR_INFO_REQ>(); }
void SendIdNameMappingReq(const std::vector<std::string>& ids)
{
    MsgIdNameMappingReq request;
    request.userIds.assign(ids.begin(), ids.end());
    Send<MSG_ID_NAME_MAPPING_REQ>(std::move(request));
}
void SendSlotExpandReq() { Send<MSG_SLOT_EXPAND_REQ>({}); }
void SendUpdateRealTimeReq() { Send<MSG_UPDATE_REAL_TIME_REQ>({}); }

void SendBindAccountReq(std::string_view puid, std::string_view password, std::string_view authProvider,
                        std::string_view authData, std::string_view snsId, bool forceConnect)
{
    if (puid.empty() || password.empty()) {
        Invoker::Invoke(0.5, [] {
            MessageBody failed(MessageBody::bindAccountRsp, {.status = "ERROR"});
            Answers::Instance().Tell({MSG_BIND_ACCOUNT_RSP, &failed});
        });
        return;
    }
    Send<MSG_BIND_ACCOUNT_REQ>({.puid = puid,
                                .password = password,
                                .authProvider = authProvider,
                                .authData = authData,
                                .forceConnect = forceConnect,
                                .snsId = snsId});
}
void SendRebindAccountReq(std::string_view authProvider, std::string_view authData, std::string_view snsId)
{
    Send<MSG_REBIND_ACCOUNT_REQ>({.authProvider = authProvider, .authData = authData, .snsId = snsId});
}
void SendUnbindAccountReq(std::string_view authProvider) { Send<MSG_UNBIND_ACCOUNT_REQ>({.authProvider = authProvider}); }

void SendLikeSomeOne(std::string_view userId) { Send<MSG_LIKE_PLAYER_REQ>({.likeUserId = userId}); }
void SendAddSomeOneToBlackList(std::string_view userId) { Send<MSG_BLACK_BLOCK_PLAYER_REQ>({.blockUserId = userId}); }
void RemoveSomeOneFromBlackList(std::string_view userId) { Send<MSG_BLACK_REMOVE_PLAYER_REQ>({.removeBlockUserId = userId}); }
void sendSaveFriendReq(std::string_view userId, std::size_t friends)
{
    if (std::cmp_less_equal(friends, kMostFriends.Get())) Send<MSG_ADD_FRIEND_REQ>({.playerUserId = userId});
}
void sendRemoveFriendReq(std::string_view userId) { Send<MSG_REMOVE_FRIEND_REQ>({.removePlayerUserId = userId}); }

void SendPvpHasLookedReq(bool hasLooked) { Send<MSG_PVP_HASLOOKED_REQ>({.hasLooked = hasLooked}); }
void SendPvpLeaderBoardReq(int leagueValue, PvpType pvpType)
{
    if (leagueValue >= 1) Send<MSG_PVP_LEADER_BOARD_REQ>({.leagueTypeValue = leagueValue, .pvpType = pvpType});
}
void SendAutoChessLeaderBoardReq() { Send<MSG_PVP_LEADER_BOARD_REQ>({.pvpType = PvpType::AutoChess}); }
void SendPvpRefillReq(bool query) { Send<MSG_PVP_REFILL_REQ>({.isQuery = query}); }
void SendAutoChessRefillReq(bool query) { Send<MSG_AUTOCHESS_REFILL_REQ>({.isQuery = query}); }
void SendAutoChessRefreshReq(const MsgAutoChessSyncReq& state, bool needRefresh)
{
    Send<MSG_AUTOCHESS_SYNC_REQ>(state); // first: what is offered depends on it
    Send<MSG_AUTOCHESS_REFRESH_REQ>({.needRefresh = needRefresh});
}

void SendDailyClaimReq(bool debug)
{
    MsgDailyRewardReq request;
    if (debug) request.debug = 1;
    Send<MSG_DAILY_REWARD_REQ>(std::move(request));
}
void SendDailyChallengeReq(std::string_view userId, std::string_view challengeId, int startTime)
{
    const std::string_view self = KNetworkClient::Instance().UserId();
    if (userId.empty() || userId == self)
        Send<MSG_DAILY_CHALLENGE_REQ>({.userId = self});
    else if (startTime < 1)
        LogError("[PlayerMessage.SendDailyChallengeReq] ChallengeId and start time should not be null");
    else
        Send<MSG_DAILY_CHALLENGE_REQ>({.userId = userId, .challengeId = challengeId, .startTime = startTime});
}
void SendMyDailyChallengeReq() { SendDailyChallengeReq({}, {}, 0); }
void SendSpecialChallengeRaidReq() { Send<MSG_SPECIAL_CHALLENGE_RAID_REQ>(); }
void SendGuinnessChallengeReq() { Send<MSG_GUINNESS_CHALLENGE_OPEN_REQ>(); }
void SendIdleGenerateClaimReq() { Send<MSG_CLAIM_IDLE_GEN_REQ>(); }
void SendMiniBossUpdateReq() { Send<MSG_MINI_EVENT_REQ>(); }
void SendMiniEventDataReq() { Send<MSG_MINI_EVENT_UPDATE_REQ>(); }
void SendMiniEventAllianceMemberPointReq() { Send<MSG_MINI_EVENT_POINT_REQ>(); }

void SendPurchaseEventClaimRewardReq(PurchaseEventType type, std::string_view rewardId)
{
    Send<MSG_PURCHASE_EVENT_GET_REWARD_REQ>({.type = type, .id = rewardId});
}
void SendContinuousPurchaseClaimRewardReq(std::string_view id, bool finalReward)
{
    Send<MSG_CONTINUOUS_PURCHASE_CLAIM_REQ>({.id = id, .finalReward = finalReward});
}
void SendSalePromotionClaimReq(int taskId) { Send<MSG_SALE_PROMOTION_CLAIM_REQ>({.taskId = taskId}); }
void SendSalePromotionUpdateReq() { Send<MSG_SALE_PROMOTION_UPDATE_REQ>(); }
void SendSalePromotionUnlockReq() { Send<MSG_SALE_PROMOTION_UNLOCK_REQ>(); }
void SendPromoAwardReq(std::string_view jsonContext) { Send<MSG_PROMO_AWARD_REQ>({.context = jsonContext}); }

void SendSpellBrewReq(std::string_view spellBook, std::string_view sacrifice)
{
    Send<MSG_SPELL_BREW_REQ>({.spellbook = spellBook, .sacrifice = sacrifice});
}
void SendSpellCompleteReq() { Send<MSG_SPELL_COMPLETE_REQ>(); }
void SendSpellCompleteReq(int index, std::string_view spellBookId)
{
    Send<MSG_SPELL_COMPLETE_REQ>({.index = index, .spellbook = spellBookId});
}
void SendSpellRemoveReq(int index, std::string_view spellbook)
{
    Send<MSG_SPELL_REMOVE_REQ>({.index = index, .spellbook = spellbook});
}
void SendSpellUseReq(int index, std::string_view spellbook)
{
    Send<MSG_SPELL_USE_REQ>({.index = index, .spellbook = spellbook});
}
void SendSpellUpdateReq() { Send<MSG_SPELL_REQ>(); }
void SendReRollReq(std::string_view troopId) { Send<MSG_TROOP_ABILITY_ROLL_REQ>({.troopId = troopId}); }
void SendTroopAbilityChooseReq(std::string_view troopId, std::string_view abilityName)
{
    Send<MSG_TROOP_ABILITY_ROLL_CHOOSE_REQ>({.troopId = troopId, .abilityChoose = abilityName});
}
void SendUnlockSoloCmdReq(std::string_view heroId) { Send<MSG_UNLOCK_SOLO_CMD_REQ>({.heroId = heroId}); }
void SendUnlockTeamCmdReq(std::string_view heroId) { Send<MSG_UNLOCK_TEAM_CMD_REQ>({.heroId = heroId}); }
void SendSetFavoriteRune(std::string_view runeId, bool favorite)
{
    Send<MSG_FAVORITE_RUNE_REQ>({.runeId = runeId, .favorite = favorite});
}
void SendSetFavoriteSpell(std::string_view spellId, bool favorite)
{
    Send<MSG_FAVORITE_SPELL_REQ>({.spellId = spellId, .favorite = favorite});
}
void SendSetFavoriteTroop(std::string_view troopId, bool favorite)
{
    Send<MSG_FAVORITE_TROOP_REQ>({.troopId = troopId, .favorite = favorite});
}

} // namespace kelmor::PlayerMessage
