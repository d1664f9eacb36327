#include "net/CityMessage.h"

#include "config/ServerTime.h"
#include "core/Happenings.h"
#include "engine/Numbers.h"
#include "net/Send.h"
#include "proto/city.pb.h"

namespace kelmor
{

using namespace proto;

Outcome<Answer> ManorMessage::SendManorBuildReq(BuildingType type, int rating)
{
    return Send<MSG_MANOR_BUILD_REQ>({.type = type, .rating = rating, .startTime = KUtility::NowSecond()}, Ahead);
}
Outcome<Answer> ManorMessage::SendManorBuildCompleteReq(BuildingType type, int gemCurrency)
{
    MsgManorBuildCompleteReq request{.type = type};
    if (gemCurrency > 0) request.gemCurrency = gemCurrency;
    const Outcome<Answer> end = Send<MSG_MANOR_BUILD_COMPLETE_REQ>(std::move(request), Ahead);
    Happened({.kind = GAME_EVENT_TYPE_UPGRADEBUILDING, .id = EnumName(type)});
    return end;
}
Outcome<Answer> ManorMessage::SendManorGatherReq(const std::vector<BuildingType>& types)
{
    return Send<MSG_MANOR_GATHER_REQ>({.buildingType = types, .startTime = KUtility::NowSecond()});
}

} // namespace kelmor
