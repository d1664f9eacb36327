#pragma once

#include "proto/player.pb.h"
#include "server/Player.h"
#include "server/Time.h"

// Days begin at the player's own midnight.
//     if (!IsToday(player, record.time)) record.playCount = 0;
namespace kelmor::practice
{

inline std::int64_t DayOf(const Player& player, std::int64_t milliseconds) // counted from 1970
{
    constexpr std::int64_t kDay = 86'400;
    const std::int64_t second = milliseconds / 1000 + player.Get<MSG_PLAYER_DATA_RSP>().timeZoneClientTOServer;
    return second >= 0 ? second / kDay : -1;
}
inline bool IsToday(const Player& player, std::int64_t milliseconds)
{
    return milliseconds > 0 && DayOf(player, milliseconds) == DayOf(player, NowMilliseconds());
}
inline int Weekday(const Player& player) // 0 is Sunday
{
    constexpr int kFirst = 4; // 1970 began on a Thursday
    return static_cast<int>((DayOf(player, NowMilliseconds()) + kFirst) % 7);
}

} // namespace kelmor::practice
