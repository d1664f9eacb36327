#include "engine/Calendar.h"
#include "support/EngineTest.h"

#include <ctime>

namespace kelmor
{
namespace
{
// Central Europe's rules, without need of a time zone database.
class CalendarTest : public EngineTest
{
protected:
    CalendarTest()
    {
        setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
        tzset();
    }
    ~CalendarTest() override { WallClock::FollowDevice(); }
};

TEST_F(CalendarTest, KnowsTheDays)
{
    const struct
    {
        DateTime time;
        const char* text;
        int dayOfYear, dayOfWeek;
    } cases[] = {
        {DateTime(), "0001-01-01 00:00:00", 1, 1},
        {DateTime::FromUnix(0), "1970-01-01 00:00:00", 1, 4},
        {DateTime::FromUnix(951782400 + 86399), "2000-02-29 23:59:59", 60, 2},
        {DateTime::Of(2100, 3, 1), "2100-03-01 00:00:00", 60, 1},
        {DateTime::Of(2024, 12, 31, 1, 2, 3), "2024-12-31 01:02:03", 366, 2},
        {DateTime::FromUnix(std::numeric_limits<std::int64_t>::max()), "9999-12-31 23:59:59", 365, 5},
        {DateTime::FromUnixMilliseconds(std::numeric_limits<std::int64_t>::min()), "0001-01-01 00:00:00", 1, 1},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.time.ToText(), c.text);
        EXPECT_EQ(c.time.DayOfYear(), c.dayOfYear) << c.text;
        EXPECT_EQ(c.time.DayOfWeek(), c.dayOfWeek) << c.text;
        EXPECT_EQ(DateTime::Of(c.time.Year(), c.time.Month(), c.time.Day()), c.time.Date());
    }
    EXPECT_TRUE(DateTime().IsNever());
    for (int day = 0; day < 800; ++day) {
        const DateTime time = DateTime::Of(1999, 1, 1) + TimeSpan::WholeSeconds(86400LL * day);
        EXPECT_EQ(DateTime::Of(time.Year(), time.Month(), time.Day()), time);
    }
    EXPECT_THROW(DateTime::Of(2025, 2, 29), std::out_of_range);
    EXPECT_THROW(DateTime::Of(2025, 13, 1), std::out_of_range);
    EXPECT_THROW(DateTime::Of(2025, 1, 1, 24), std::out_of_range);
}

TEST_F(CalendarTest, FollowsTheDevicesTimeZone)
{
    const DateTime winter = DateTime::Of(2025, 1, 15, 12, 0, 0, TimeKind::Utc);
    const DateTime summer = DateTime::Of(2025, 7, 15, 23, 30, 0, TimeKind::Utc);
    EXPECT_EQ(winter.ToLocal().ToText(), "2025-01-15 13:00:00");
    EXPECT_EQ(summer.ToLocal().ToText(), "2025-07-16 01:30:00");
    EXPECT_EQ(summer.ToLocal().ToUtc(), summer);
    EXPECT_EQ(summer.ToLocal().ToUnix(), summer.ToUnix());
    EXPECT_EQ(DateTime::Of(2025, 7, 16, 1, 30).ToUnix(), summer.ToUnix()) << "no kind counts as local";
    EXPECT_EQ(summer.ToLocal() - summer, TimeSpan::WholeSeconds(7200)) << "the difference of the readings";

    const TimeSpan fraction{12345};
    EXPECT_EQ((summer + fraction).ToLocal().ToUtc(), summer + fraction);
}

TEST_F(CalendarTest, TheOffsetIsExactWhileTheDevicesClockGoesOn)
{
    WallClock::FollowDevice();
    for (int times = 0; times < 100; ++times) ASSERT_EQ(WallClock::Offset().ticks % (3600 * TimeSpan::kSecond), 0);
}

TEST_F(CalendarTest, StepsWithTheFrames)
{
    WallClock::Follow(DateTime::Of(2025, 3, 30, 0, 59, 59, TimeKind::Utc));
    EXPECT_FALSE(WallClock::IsDaylightSaving());
    EXPECT_EQ(WallClock::Offset().TotalSeconds(), 3600);
    Engine::Step(0, 1.5);
    EXPECT_TRUE(WallClock::IsDaylightSaving());
    EXPECT_EQ(WallClock::Local().ToText(), "2025-03-30 03:00:00");

    const TimeSpan span = TimeSpan::Seconds(2 * 86400 + 3 * 3600 + 4 * 60 + 5.5);
    EXPECT_EQ(span.Days(), 2);
    EXPECT_EQ(span.Hours(), 3);
    EXPECT_EQ(span.Minutes(), 4);
    EXPECT_EQ(span.Seconds(), 5);
}
} // namespace
} // namespace kelmor
