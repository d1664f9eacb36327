#pragma once

// Not used yet: requests to build and upgrade buildings. Buildings are unlocked by the player's level and the campaign.

#include "net/Send.h"

#include <vector>

// Requests about buildings that need more than their fields, such as the time of the action.
namespace kelmor
{

namespace proto
{
enum BuildingType : std::int32_t;
}

namespace ManorMessage
{
Outcome<Answer> SendManorBuildReq(proto::BuildingType type, int rating);
Outcome<Answer> SendManorBuildCompleteReq(proto::BuildingType type, int gemCurrency); // 0: the player has waited
Outcome<Answer> SendManorGatherReq(const std::vector<proto::BuildingType>& types);
} // namespace ManorMessage

} // namespace kelmor
