#pragma once

#include "net/Send.h"

#include <vector>

// Requests about the city's buildings that take more than their fields: the time of the deed, and who hears of it.
namespace kelmor
{

namespace proto
{
enum BuildingType : std::int32_t;
}

namespace ManorMessage
{
Outcome<Answer> SendManorBuildReq(proto::BuildingType type, int rating);
Outcome<Answer> SendManorBuildCompleteReq(proto::BuildingType type, int gemCurrency); // 0: it was waited for
Outcome<Answer> SendManorGatherReq(const std::vector<proto::BuildingType>& types);
} // namespace ManorMessage

} // namespace kelmor
