#include "net/CityMessage.h"

#include "config/ServerTime.h"
#include "core/Happenings.h"
#include "engine/Numbers.h"
#include "net/Send.h"
#include "proto/battle.pb.h"
#include "proto/city.pb.h"
#include "proto/collection.pb.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"

namespace kelmor
{

using namespace proto;

void SystemMessage::SendChatInfoReq() { Send<MSG_CHAT_INFO_REQ>(); }
void SystemMessage::SendChangeWorldChannelReq(int channel) { Send<MSG_CHANGE_WORLD_CHANNEL_REQ>({.channel = channel}); }
void SystemMessage::SendChanelStatesReq(int startChannel, int maxChannel)
{
    Send<MSG_CHANGE_WORLD_CHANNEL_PLAYERNUM_REQ>({.startChannel = startChannel, .maxChannel = maxChannel});
}
void SystemMessage::SendChangeTVChannelReq(int channel) { Send<MSG_TV_CHANGE_CHANNEL_REQ>({.channel = channel}); }
void SystemMessage::SendCheatReportReq(std::int64_t battleId) { Send<MSG_CHEAT_REPORT_REQ>({.battleId = battleId}); }

void UnitMessage::SendSpellUnitsUpdateReq() { Send<MSG_SPELL_UNIT_UPDATE_REQ>(); }
void UnitMessage::SendUnitunlockReq(std::string_view unitId, std::string_view itemId, int count, bool isTower)
{
    Send<MSG_UNIT_UNLOCK_REQ>({.unitId = unitId, .isTower = isTower, .itemId = itemId, .count = count});
}

void ManorMessage::SendManorEnterReq() { Send<MSG_MANOR_ENTER_REQ>(); }
void ManorMessage::SendManorBuildReq(BuildingType type, int rating)
{
    Send<MSG_MANOR_BUILD_REQ>({.type = type, .rating = rating, .startTime = KUtility::NowSecond()}, Ahead);
}
void ManorMessage::SendManorBuildCompleteReq(BuildingType type, int gemCurrency)
{
    MsgManorBuildCompleteReq request{.type = type};
    if (gemCurrency > 0) request.gemCurrency = gemCurrency;
    Send<MSG_MANOR_BUILD_COMPLETE_REQ>(std::move(request), Ahead);
    Happened({.kind = GAME_EVENT_TYPE_UPGRADEBUILDING, .id = EnumName(type)});
}
void ManorMessage::SendManorBuildCancelReq(BuildingType type) { Send<MSG_MANOR_BUILD_CANCEL_REQ>({.type = type}); }
void ManorMessage::SendManorGatherReq(const std::vector<BuildingType>& types)
{
    Send<MSG_MANOR_GATHER_REQ>({.buildingType = types, .startTime = KUtility::NowSecond()});
}
void ManorMessage::SendChangeTowerTypeReq(std::string_view type) { Send<MSG_TOWER_CAHNGE_REQ>({.type = type}, Ahead); }
void ManorMessage::SendChangeThemeReq(std::string_view type) { Send<MSG_CHANGE_THEME_REQ>({.type = type}); }

} // namespace kelmor
