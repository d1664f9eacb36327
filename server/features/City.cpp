#include "modes/city/BuildingRows.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<ResBuildingInfo> buildings{"BuildingInfo", &DescribeBuilding};

// The client opens buildings by itself when the player has come so far; here it counts for the next visit.
const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) {
    MsgManorEnterRsp city = player.Get<MSG_MANOR_ENTER_RSP>();
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    const auto isWon = [&](const std::string& node) {
        const auto record = std::ranges::find(data.campaignHistory, node, &CampaignRecord::name);
        return record != data.campaignHistory.end() && record->score > 0;
    };
    for (BuildingInfo& building : city.buildings) {
        const ResBuildingInfo& row = buildings.Get(building.type, 1);
        const bool hasCondition = row.playerLevel > 0 || !row.pveReq.empty();
        if (hasCondition && data.level >= row.playerLevel && (row.pveReq.empty() || isWon(row.pveReq))) building.isLock = false;
    }
    player.Send<MSG_MANOR_ENTER_RSP>(std::move(city));
};

} // namespace

} // namespace kelmor::practice
