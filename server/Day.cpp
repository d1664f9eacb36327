#include "server/Day.h"

#include "engine/Numbers.h"
#include "proto/player.pb.h"
#include "server/Time.h"

#include <algorithm>

namespace kelmor::practice
{

static int Offset(const Player& player) // s from UTC
{
    const auto& settings = player.Get<MSG_PLAYER_DATA_RSP>().settings->settings;
    const auto zone = std::ranges::find(settings, "TimeZone", &UserSetting::key);
    return zone == settings.end() ? 0 : Parse<int>(std::string_view(zone->value)).value_or(0);
}

int DayOf(const Player& player, int second) { return (second + Offset(player)) / 86400; }

static int SecondOf(std::string_view time)
{
    const std::size_t slash = std::min(time.find('/'), time.size());
    return Parse<int>(time.substr(0, slash)).value_or(0) * 3600 +
           (slash < time.size() ? Parse<int>(time.substr(slash + 1)).value_or(0) * 60 : 0);
}

bool IsWithin(const Player& player, std::string_view from, std::string_view to)
{
    const int now = (Now() + Offset(player)) % 86400;
    return now >= SecondOf(from) && now <= SecondOf(to);
}

} // namespace kelmor::practice
