#pragma once

#include <cstdint>

namespace kelmor::proto
{
struct KDate;
}

namespace kelmor
{

// Days as somebody lives them: each ends at his own midnight, wherever he is. The game and its server count them alike.
//     if (!UserDays().IsToday(record.time / 1000)) record.playCount = 0;       // the server: DaysOf(player)
//     co_await Seconds(UserDays().Left());
class Days
{
public:
    Days(std::int64_t now, int zone) : m_now(now), m_zone(zone) {} // s since 1970; s ahead of UTC

    // Counted on, so that yesterday is Today() - 1.
    int Of(std::int64_t second) const;
    static int Of(const proto::KDate& date);
    int Today() const { return Of(m_now); }
    bool IsToday(std::int64_t second) const { return Of(second) == Today(); }
    bool IsToday(const proto::KDate& date) const { return Of(date) == Today(); }

    std::int64_t Start() const;       // the midnight that is past
    int Left() const;                 // s until the next one, at least 1
    proto::KDate Date(int day) const; // as it is written down
    proto::KDate Date() const;

private:
    std::int64_t m_now;
    int m_zone;
};

Days UserDays(); // of who plays here, as he has chosen his time zone

} // namespace kelmor
