#pragma once

#include <cstdint>

namespace kelmor::proto
{
struct KDate;
}

namespace kelmor
{

// Calendar days in a player's time zone, each ending at midnight there. The game and its server count days in the same way.
//     if (!UserDays().IsToday(record.time / 1000)) record.playCount = 0;       // the server: DaysOf(player)
//     co_await Seconds(UserDays().Left());
class Days
{
public:
    Days(std::int64_t now, int zone) : m_now(now), m_zone(zone) {} // seconds since 1970; seconds ahead of UTC

    // Days are numbered, so that yesterday is Today() - 1.
    int Of(std::int64_t second) const;
    static int Of(const proto::KDate& date);
    int Today() const { return Of(m_now); }
    bool IsToday(std::int64_t second) const { return Of(second) == Today(); }
    bool IsToday(const proto::KDate& date) const { return Of(date) == Today(); }

    std::int64_t Start() const;       // the last midnight
    int Left() const;                 // seconds until the next midnight, at least 1
    proto::KDate Date(int day) const; // as a record for the server
    proto::KDate Date() const;

private:
    std::int64_t m_now;
    int m_zone;
};

Days UserDays(); // in the time zone that the local player has chosen

} // namespace kelmor
