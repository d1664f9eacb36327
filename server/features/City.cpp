#include "modes/city/BuildingRows.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Festival.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<ResBuildingInfo> buildings{"BuildingInfo", &DescribeBuilding};

bool IsOpen(const MsgPlayerDataRsp& player, const ResBuildingInfo& building)
{
    const auto isWon = [&](const CampaignRecord& node) { return node.name == building.pveReq && node.score > 0; };
    return building.playerLevel > 0 && player.level >= building.playerLevel &&
           (building.pveReq.empty() || std::ranges::any_of(player.campaignHistory, isWon));
}

// What has opened since the last visit is told as closed: the client finds out by the same sheet, and shows how it opens.
const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) {
    MsgManorEnterRsp& answer = player.Send<MSG_MANOR_ENTER_RSP>(player.Get<MSG_MANOR_ENTER_RSP>());
    if (const auto guest = FestivalNow()) answer.specialEvent = *guest;
    for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings)
        if (IsOpen(player.Get<MSG_PLAYER_DATA_RSP>(), buildings.Get(building.type, 1))) building.isLock = false;
};

} // namespace

} // namespace kelmor::practice
