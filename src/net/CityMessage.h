#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// What features ask about the chat channels, the units that spells call, and the city.
namespace kelmor
{

namespace proto
{
enum BuildingType : std::int32_t;
}

namespace SystemMessage
{
void SendChatInfoReq();
void SendChangeWorldChannelReq(int channel);
void SendChanelStatesReq(int startChannel, int maxChannel);
void SendChangeTVChannelReq(int channel);
void SendCheatReportReq(std::int64_t battleId);
} // namespace SystemMessage

namespace UnitMessage
{
void SendSpellUnitsUpdateReq();
void SendUnitunlockReq(std::string_view unitId, std::string_view itemId, int count, bool isTower);
} // namespace UnitMessage

namespace ManorMessage
{
void SendManorEnterReq();
void SendManorBuildReq(proto::BuildingType type, int rating);
void SendManorBuildCompleteReq(proto::BuildingType type, int gemCurrency);
void SendManorBuildCancelReq(proto::BuildingType type);
void SendManorGatherReq(const std::vector<proto::BuildingType>& types);
void SendChangeTowerTypeReq(std::string_view type);
void SendChangeThemeReq(std::string_view type);
} // namespace ManorMessage

} // namespace kelmor
