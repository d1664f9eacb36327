#include "proto/city.pb.h"
#include "proto/player.pb.h"
#include "server/Handler.h"

namespace kelmor::practice
{

namespace
{

// Buildings that open with the player's level. The client opens them by itself when the level is reached; here it
// counts for the next visit.
constexpr std::pair<BuildingType, int> kOpensAt[]{{BUILDING_ALLIANCE, 5}};

const Handler<MSG_MANOR_ENTER_REQ> enter = [](Player& player) {
    MsgManorEnterRsp city = player.Get<MSG_MANOR_ENTER_RSP>();
    const int level = player.Get<MSG_PLAYER_DATA_RSP>().level;
    for (const auto& [type, opensAt] : kOpensAt)
        for (BuildingInfo& building : city.buildings)
            if (building.type == type && level >= opensAt) building.isLock = false;
    player.Send<MSG_MANOR_ENTER_RSP>(std::move(city));
};

} // namespace

} // namespace kelmor::practice
