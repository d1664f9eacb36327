#include "engine/Calendar.h"

#include "engine/Engine.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <fmt/format.h>
#include <optional>
#include <stdexcept>

namespace kelmor
{
namespace
{
constexpr std::int64_t kDay = 86400 * TimeSpan::kSecond;
constexpr std::int64_t kUnix = 719162 * kDay; // 1970-01-01
constexpr std::int64_t kEnd = 3652059 * kDay; // 10000-01-01

struct YearMonthDay
{
    int year, month, day;
};

// Days since 0001-01-01 in the Gregorian calendar. The calculation begins years in March, so that a leap day is the last day.
int DaysOf(YearMonthDay date)
{
    const int year = date.month > 2 ? date.year : date.year - 1;
    const int month = date.month > 2 ? date.month - 3 : date.month + 9;
    return year * 365 + year / 4 - year / 100 + year / 400 + (153 * month + 2) / 5 + date.day - 1 - 306;
}

YearMonthDay DateOf(std::int64_t ticks)
{
    const int days = static_cast<int>(ticks / kDay) + 306;
    const int era = days / 146097;
    const int inEra = days % 146097;
    const int yearOfEra = (inEra - inEra / 1460 + inEra / 36524 - inEra / 146096) / 365;
    const int inYear = inEra - (365 * yearOfEra + yearOfEra / 4 - yearOfEra / 100);
    const int month = (5 * inYear + 2) / 153;
    const int day = inYear - (153 * month + 2) / 5 + 1;
    const bool isNextYear = month >= 10;
    return {era * 400 + yearOfEra + (isNextYear ? 1 : 0), isNextYear ? month - 9 : month + 3, day};
}

struct
{
    std::optional<DateTime> start;
    double since = 0, uptime = 0;
} s_stepped;

std::tm DeviceTime(std::time_t time)
{
    std::tm parts{};
    localtime_r(&time, &parts);
    return parts;
}
} // namespace

TimeSpan TimeSpan::Seconds(double seconds)
{
    constexpr double kLongest = kEnd / kSecond;
    return {std::llround(std::clamp(seconds, -kLongest, kLongest) * kSecond)};
}

DateTime::DateTime(std::int64_t ticks, TimeKind kind) : m_ticks(std::clamp<std::int64_t>(ticks, 0, kEnd - 1)), m_kind(kind) {}

DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second, TimeKind kind)
{
    const auto within = [](int value, int first, int last) { return value >= first && value <= last; };
    if (within(year, 1, 9999) && within(month, 1, 12) && within(day, 1, 31) && within(hour, 0, 23) && within(minute, 0, 59) &&
        within(second, 0, 59)) {
        const DateTime time(DaysOf({year, month, day}) * kDay + (hour * 3600 + minute * 60 + second) * TimeSpan::kSecond, kind);
        if (time.Day() == day) return time;
    }
    throw std::out_of_range(fmt::format("there is no {}-{}-{} {}:{}:{}", year, month, day, hour, minute, second));
}

DateTime DateTime::FromUnix(std::int64_t seconds)
{
    return {std::clamp<std::int64_t>(seconds, -kUnix / TimeSpan::kSecond, kEnd / TimeSpan::kSecond) * TimeSpan::kSecond + kUnix,
            TimeKind::Utc};
}

DateTime DateTime::FromUnixMilliseconds(std::int64_t milliseconds)
{
    constexpr std::int64_t kTicks = TimeSpan::kSecond / 1000;
    return {std::clamp<std::int64_t>(milliseconds, -kUnix / kTicks, kEnd / kTicks) * kTicks + kUnix, TimeKind::Utc};
}

DateTime DateTime::As(TimeKind kind) const { return {m_ticks, kind}; }

int DateTime::Year() const { return DateOf(m_ticks).year; }
int DateTime::Month() const { return DateOf(m_ticks).month; }
int DateTime::Day() const { return DateOf(m_ticks).day; }
int DateTime::DayOfYear() const { return static_cast<int>(m_ticks / kDay) - DaysOf({Year(), 1, 1}) + 1; }
int DateTime::DayOfWeek() const { return static_cast<int>((m_ticks / kDay + 1) % 7); }
TimeSpan DateTime::TimeOfDay() const { return {m_ticks % kDay}; }

DateTime DateTime::ToUtc() const
{
    if (m_kind == TimeKind::Utc || IsNever()) return As(TimeKind::Utc);
    std::tm parts{};
    parts.tm_year = Year() - 1900;
    parts.tm_mon = Month() - 1;
    parts.tm_mday = Day();
    parts.tm_hour = Hour();
    parts.tm_min = Minute();
    parts.tm_sec = Second();
    parts.tm_isdst = -1;
    return FromUnix(std::mktime(&parts)) + TimeSpan{m_ticks % TimeSpan::kSecond};
}

DateTime DateTime::ToLocal() const
{
    if (m_kind == TimeKind::Local || IsNever()) return As(TimeKind::Local);
    const std::int64_t seconds = (m_ticks - kUnix - m_ticks % TimeSpan::kSecond) / TimeSpan::kSecond;
    return (*this + TimeSpan::WholeSeconds(DeviceTime(seconds).tm_gmtoff)).As(TimeKind::Local);
}

TimeSpan DateTime::SinceUnix() const { return {ToUtc().m_ticks - kUnix}; }

std::string DateTime::ToText() const
{
    const YearMonthDay date = DateOf(m_ticks);
    return fmt::format("{:04}-{:02}-{:02} {:02}:{:02}:{:02}", date.year, date.month, date.day, Hour(), Minute(), Second());
}

DateTime operator+(DateTime time, TimeSpan span)
{
    // Ticks are below 2^62, so any time span can be added after it has been clamped.
    return {time.m_ticks + std::clamp(span.ticks, -kEnd, kEnd), time.m_kind};
}

DateTime WallClock::Utc()
{
    if (s_stepped.start) return *s_stepped.start + TimeSpan::Seconds(Clock::Real() - s_stepped.since);
    std::timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    return DateTime::FromUnix(now.tv_sec + s_ahead) + TimeSpan{now.tv_nsec / 100};
}

TimeSpan WallClock::Offset()
{
    const DateTime now = Utc(); // read once, because the clock goes on
    return now.ToLocal() - now;
}

bool WallClock::IsDaylightSaving() { return DeviceTime(Utc().ToUnix()).tm_isdst > 0; }

double WallClock::Uptime()
{
    if (s_stepped.start) return s_stepped.uptime + Clock::Real() - s_stepped.since;
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

void WallClock::Follow(DateTime start)
{
    const double passes = (start.ToUtc() - Utc()).TotalSeconds();
    Set(start);
    s_stepped.uptime += passes;
}

void WallClock::Set(DateTime time)
{
    s_stepped.uptime = Uptime();
    s_stepped.start = time.ToUtc();
    s_stepped.since = Clock::Real();
}

void WallClock::FollowDevice() { s_stepped.start.reset(); }

} // namespace kelmor
