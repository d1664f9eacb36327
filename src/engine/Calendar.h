#pragma once

#include <atomic>
#include <compare>
#include <cstdint>
#include <string>

// Calendar times in steps of 100 ns since year 1, and the device's clock. The first instant means "never".
//     DateTime::Of(2026, 12, 31, 23, 59)      WallClock::Local() - lastMinimised > TimeSpan::Seconds(2)
namespace kelmor
{

struct TimeSpan
{
    std::int64_t ticks = 0;

    static constexpr std::int64_t kSecond = 10'000'000;
    static TimeSpan Seconds(double seconds);
    static constexpr TimeSpan WholeSeconds(std::int64_t seconds) { return {seconds * kSecond}; }

    double TotalSeconds() const { return static_cast<double>(ticks) / kSecond; }
    // The parts of the written form: days, hours 0 to 23, minutes and seconds 0 to 59.
    int Days() const { return static_cast<int>(ticks / kSecond / 86400); }
    int Hours() const { return static_cast<int>(ticks / kSecond / 3600 % 24); }
    int Minutes() const { return static_cast<int>(ticks / kSecond / 60 % 60); }
    int Seconds() const { return static_cast<int>(ticks / kSecond % 60); }

    TimeSpan operator-() const { return {-ticks}; }
    friend TimeSpan operator+(TimeSpan a, TimeSpan b) { return {a.ticks + b.ticks}; }
    friend TimeSpan operator-(TimeSpan a, TimeSpan b) { return {a.ticks - b.ticks}; }
    friend auto operator<=>(const TimeSpan&, const TimeSpan&) = default;
};

enum class TimeKind
{
    None, // unspecified
    Utc,
    Local // in the device's time zone
};

// A time in the years 1 to 9999. Results outside this range are clamped.
class DateTime
{
public:
    DateTime() = default; // never
    // Throws std::out_of_range if there is no such day or time.
    static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
                       TimeKind kind = TimeKind::None);
    static DateTime FromUnix(std::int64_t seconds); // UTC
    static DateTime FromUnixMilliseconds(std::int64_t milliseconds);

    bool IsNever() const { return m_ticks == 0; }
    DateTime As(TimeKind kind) const; // changes only the kind, not the date or time

    int Year() const;
    int Month() const;
    int Day() const;
    int DayOfYear() const;
    int DayOfWeek() const; // 0 is Sunday
    int Hour() const { return TimeOfDay().Hours(); }
    int Minute() const { return TimeOfDay().Minutes(); }
    int Second() const { return TimeOfDay().Seconds(); }
    TimeSpan TimeOfDay() const;
    DateTime Date() const { return *this - TimeOfDay(); }

    // Times of unspecified kind are converted as if they were of the other kind.
    DateTime ToUtc() const;
    DateTime ToLocal() const;
    // Time since 1970 in UTC. A time of unspecified kind counts as local.
    TimeSpan SinceUnix() const;
    std::int64_t ToUnix() const { return SinceUnix().ticks / TimeSpan::kSecond; }

    std::string ToText() const; // "2026-12-31 23:59:00"

    friend DateTime operator+(DateTime time, TimeSpan span);
    friend DateTime operator-(DateTime time, TimeSpan span) { return time + -span; }
    // Differences and comparisons ignore the kinds.
    friend TimeSpan operator-(DateTime a, DateTime b) { return {a.m_ticks - b.m_ticks}; }
    friend auto operator<=>(DateTime a, DateTime b) { return a.m_ticks <=> b.m_ticks; }
    friend bool operator==(DateTime a, DateTime b) { return a.m_ticks == b.m_ticks; }

private:
    DateTime(std::int64_t ticks, TimeKind kind);
    std::int64_t m_ticks = 0;
    TimeKind m_kind = TimeKind::None;
};

// The device's clock. It may be wrong, and the user may change it while the game runs, so use Clock::Real for time-outs.
struct WallClock
{
    static DateTime Utc();
    static DateTime Local() { return Utc().ToLocal(); }
    static TimeSpan Offset(); // current offset of the device's time zone from UTC
    static bool IsDaylightSaving();
    // Seconds since the device was started, including those that it slept. Setting the clock doesn't change them.
    static double Uptime();

    // For tests. Follow lets the time pass until `start`; from then on it advances with the frames. Set only changes the clock,
    // as the user can do.
    static void Follow(DateTime start);
    static void Set(DateTime time);
    static void FollowDevice();
    static inline std::atomic<int> s_ahead = 0; // seconds by which tests are ahead of the machine's time
};

} // namespace kelmor
