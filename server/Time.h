#pragma once

#include "config/Days.h"

#include <atomic>
#include <cstdint>
#include <ctime>

// What time it is in the practice game: the machine's, unless somebody whose hours pass in seconds says it, and a developer's
// leaps on top of it. While a world catches up on what has happened meanwhile, it is the moment that it lives through.
namespace kelmor::practice
{

inline std::atomic<std::time_t> s_saidTime = 0; // 0: the machine's
inline std::atomic<int> s_passed = 0;
inline thread_local int s_moment = 0; // 0: now

inline int Now()
{
    if (s_moment != 0) return s_moment;
    const std::time_t said = s_saidTime;
    return static_cast<int>(said != 0 ? said : std::time(nullptr)) + s_passed;
}
inline std::int64_t NowMilliseconds() { return std::int64_t{Now()} * 1000; }

// A player's days end at his own midnight; the calendar's, which are everybody's, at that of UTC.
class Player;
Days DaysOf(const Player& player, int at = Now());
int ZoneOf(const Player& player); // s ahead of UTC

} // namespace kelmor::practice
