#include "modes/city/BuildingRows.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "server/Sheet.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<ResBuildingInfo> buildings{"BuildingInfo", &DescribeBuilding};

// The client opens buildings by itself when the player's level is reached; here it counts for the next visit.
const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) {
    MsgManorEnterRsp city = player.Get<MSG_MANOR_ENTER_RSP>();
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    for (BuildingInfo& building : city.buildings) {
        const int opensAt = buildings.Get(building.type, 1).playerLevel;
        if (opensAt > 0 && level >= opensAt) building.isLock = false;
    }
    player.Send<MSG_MANOR_ENTER_RSP>(std::move(city));
};

} // namespace

} // namespace kelmor::practice
