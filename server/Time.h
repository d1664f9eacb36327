#pragma once

#include "config/Days.h"
#include "engine/Calendar.h"

#include <atomic>
#include <cstdint>
#include <ctime>

// The practice server's clock: the machine's time or the time set by a test, plus what developer commands have skipped. While
// due events are processed, Now() returns the time of the event. If the machine's clock goes back, the server's goes on.
namespace kelmor::practice
{

inline std::atomic<std::time_t> s_saidTime = 0; // set by tests; 0: the machine's time
inline std::atomic<int> s_passed = 0;           // seconds skipped by developer commands
inline std::atomic<int> s_held = 0;             // seconds by which the machine's clock has gone back
inline thread_local int s_moment = 0;           // time of the event being processed; 0: none

inline int Present() // also while due events are processed
{
    const std::time_t said = s_saidTime;
    return static_cast<int>(said != 0 ? said : std::time(nullptr) + WallClock::s_ahead + s_held) + s_passed;
}
inline int Now() { return s_moment != 0 ? s_moment : Present(); }
inline std::int64_t NowMilliseconds() { return std::int64_t{Now()} * 1000; }

// A player's days end at midnight of the player's time zone, those of the calendar at midnight UTC.
class Player;
Days DaysOf(const Player& player, int at = Now());
int ZoneOf(const Player& player); // seconds ahead of UTC

} // namespace kelmor::practice
