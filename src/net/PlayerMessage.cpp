#include "net/PlayerMessage.h"

#include "config/Configurations.h"
#include "engine/Calendar.h"
#include "engine/Device.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "net/KNetworkClient.h"
#include "proto/account.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"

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

Outcome<Answer> SendBindAccountReq(std::string_view puid, std::string_view password, std::string_view authProvider,
                                   std::string_view authData, std::string_view snsId, bool forceConnect)
{
    if (puid.empty() || password.empty()) return {};
    return Send<MSG_BIND_ACCOUNT_REQ>({.puid = puid,
                                       .password = password,
                                       .authProvider = authProvider,
                                       .authData = authData,
                                       .forceConnect = forceConnect,
                                       .snsId = snsId});
}

Outcome<Answer> sendSaveFriendReq(std::string_view userId, std::size_t friends)
{
    if (std::cmp_greater(friends, kMostFriends.Get())) return {};
    return Send<MSG_ADD_FRIEND_REQ>({.playerUserId = userId});
}

Outcome<Answer> SendPvpLeaderBoardReq(int leagueValue, PvpType pvpType)
{
    if (leagueValue < 1) return {};
    return Send<MSG_PVP_LEADER_BOARD_REQ>({.leagueTypeValue = leagueValue, .pvpType = pvpType});
}
Task<Answer> SendAutoChessRefreshReq(MsgAutoChessSyncReq state, bool needRefresh)
{
    const Answer kept = co_await Send<MSG_AUTOCHESS_SYNC_REQ>(std::move(state)); // first, because the offer depends on it
    if (!kept || kept.Get<MSG_AUTOCHESS_SYNC_RSP>().reject) co_return kept;      // other cards would cost coins for nothing
    co_return co_await Send<MSG_AUTOCHESS_REFRESH_REQ>({.needRefresh = needRefresh});
}

Outcome<Answer> SendDailyChallengeReq(std::string_view userId, std::string_view challengeId, int startTime)
{
    const std::string_view self = KNetworkClient::Instance().UserId();
    if (userId.empty() || userId == self) return Send<MSG_DAILY_CHALLENGE_REQ>({.userId = self});
    if (startTime >= 1 && !challengeId.empty())
        return Send<MSG_DAILY_CHALLENGE_REQ>({.userId = userId, .challengeId = challengeId, .startTime = startTime});
    LogError("[PlayerMessage.SendDailyChallengeReq] ChallengeId and start time should not be null");
    return {};
}

} // namespace kelmor::PlayerMessage
