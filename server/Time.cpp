#include "server/Time.h"

#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Player.h"

#include <algorithm>

namespace kelmor::practice
{

Days DaysOf(const Player& player, int at) { return {at, ZoneOf(player)}; }

int ZoneOf(const Player& player)
{
    const MsgPlayerDataRsp& data = player.Get<MSG_PLAYER_DATA_RSP>();
    int zone = data.timeZoneClientTOServer; // the device's, until the player chooses one
    for (const UserSetting& setting : data.settings->settings)
        if (setting.key == "TimeZone") zone = Parse<int>(setting.value).value_or(zone);
    constexpr int kFarthest = 14 * 3600;
    return std::clamp(zone, -kFarthest, kFarthest);
}

} // namespace kelmor::practice
