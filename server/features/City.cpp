#include "server/features/City.h"

#include "modes/city/BuildingRows.h"
#include "proto/player.pb.h"
#include "server/Challenges.h"
#include "server/Handler.h"
#include "server/Sheet.h"
#include "server/features/Festival.h"

namespace kelmor::practice
{

namespace
{

const ServerSheet<ResBuildingInfo> buildings{"BuildingInfo", &DescribeBuilding};

// A building that has opened since the last visit is sent as locked once more: the client finds out by the same sheet and
// shows how it opens.
const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) {
    MsgManorEnterRsp& answer = player.Send<MSG_MANOR_ENTER_RSP>(player.Get<MSG_MANOR_ENTER_RSP>());
    if (const auto guest = FestivalFor(player)) answer.specialEvent = *guest;
    for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings)
        if (IsOpen(player, building.type)) building.isLock = false;
};

} // namespace

bool IsOpen(const Player& player, BuildingType type)
{
    const ResBuildingInfo& building = buildings.Get(type, 1);
    return building.playerLevel > 0 && player.Get<MSG_PLAYER_DATA_RSP>().level >= building.playerLevel &&
           (building.pveReq.empty() || HasWon(player, building.pveReq));
}

} // namespace kelmor::practice
