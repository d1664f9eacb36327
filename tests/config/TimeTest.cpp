#include "config/Configurations.h"
#include "config/Days.h"
#include "config/Deadline.h"
#include "config/Invoker.h"
#include "config/Timers.h"
#include "proto/shared.pb.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{
constexpr std::int64_t kStart = 1'600'000'000; // of the device's clock: 2020-09-13 12:26:40 UTC

class Time : public EngineTest
{
protected:
    void SetUp() override
    {
        setenv("TZ", "CET-1", 1);
        tzset();
        WallClock::Follow(DateTime::FromUnix(kStart));
        KUtility::UpdateTime();
    }
    void TearDown() override
    {
        WallClock::FollowDevice();
        KUtility::OnRealTimeUpdate.Clear();
    }
    static void Step(double seconds)
    {
        Engine::Step(seconds);
        KUtility::UpdateTime();
    }
};

TEST_F(Time, FollowsTheServersClockAndShowsItInThreeTimeZones)
{
    EXPECT_EQ(KUtility::NowTimestamp(), kStart);
    KUtility::UpdateCSTimeDiff(static_cast<int>(kStart) + 100, 8 * 3600);
    EXPECT_EQ(KUtility::NowTimestamp(), kStart + 100);
    EXPECT_EQ(KUtility::Now().ToText(), "2020-09-13 13:28:20");
    EXPECT_EQ(KUtility::ServerNow().ToText(), "2020-09-13 20:28:20");
    KUtility::SetUserTimeZone(-5 * 3600);
    KUtility::SetGmPassTime(60);
    EXPECT_EQ(KUtility::UserNow().ToText(), "2020-09-13 07:29:20");
    EXPECT_EQ(KUtility::NowMilliSec(), (kStart + 160) * 1000);
    EXPECT_EQ(KUtility::NowTimestamp(), kStart + 100); // the pass time stays out
    EXPECT_EQ(KUtility::MsToLocalTime(kStart * 1000).ToText(), "2020-09-13 13:26:40");

    Step(0.05);
    EXPECT_EQ(KUtility::NowSecond(), kStart + 160);
    Step(0.15);
    EXPECT_EQ(KUtility::NowSecond(), kStart + 161);

    KUtility::SetGmPassTime(std::numeric_limits<std::int64_t>::max()); // a server's mistake
    EXPECT_EQ(KUtility::UserNow().Year(), 2120);
}

TEST_F(Time, ADayEndsAtTheUsersMidnight)
{
    KUtility::UpdateCSTimeDiff(static_cast<int>(kStart)); // 12:26:40 in UTC
    KUtility::SetUserTimeZone(-5 * 3600);
    const std::int64_t midnight = kStart - (7 * 3600 + 26 * 60 + 40);
    EXPECT_TRUE(UserDays().IsToday(midnight));
    EXPECT_FALSE(UserDays().IsToday(midnight - 1));
    EXPECT_EQ(UserDays().Left(), midnight + 86'400 - kStart);
    EXPECT_TRUE(UserDays().IsToday(proto::KDate{.year = 2020, .month = 9, .day = 13}));

    KUtility::SetGmPassTime(UserDays().Left());
    EXPECT_EQ(UserDays().Start(), midnight + 86'400);
    EXPECT_EQ(UserDays().Date().day, 14);
    EXPECT_EQ(Days(0, -1).Today(), -1);
    EXPECT_EQ(Days::Of({.year = 2021, .month = 1, .day = 1}), Days::Of({.year = 2020, .month = 12, .day = 31}) + 1);
    EXPECT_LT(Days::Of({.year = 2021, .month = 13, .day = 1}), 0); // an impossible date
}

TEST_F(Time, CountsOnThroughTheHourThatClocksShowTwice)
{
    setenv("TZ", "CET-1CEST,M3.5.0,M10.5.0/3", 1);
    tzset();
    constexpr std::int64_t kHalfPastTwo = 1'603'585'800; // 2020-10-25, still in summer time
    WallClock::Follow(DateTime::FromUnix(kHalfPastTwo));
    KUtility::UpdateCSTimeDiff(static_cast<int>(kHalfPastTwo), 3600);
    for (const int hour : {0, 1}) {
        Step(hour * 3600);
        EXPECT_EQ(KUtility::Now().ToText(), "2020-10-25 02:30:00");
        EXPECT_EQ(KUtility::NowTimestamp(), kHalfPastTwo + hour * 3600);
        EXPECT_EQ(KUtility::ServerNow().Hour(), 1 + hour);
    }
}

TEST_F(Time, ReadsDatesFromTheRight)
{
    const auto read = [](const char* text) { return KUtility::GetDateTimeFromStr(text).ToText(); };
    EXPECT_EQ(read("2019/12/31/23/59"), "2019-12-31 23:59:00");
    EXPECT_EQ(read("12/31/23/59"), "2020-12-31 23:59:00");
    EXPECT_EQ(read("9/30"), "2020-09-13 09:30:00");
    EXPECT_EQ(read("7"), "2020-09-13 00:00:00");
    EXPECT_THROW(read("31/9/30"), std::out_of_range); // September has 30 days
    EXPECT_THROW(read("x/9/30"), std::invalid_argument);
}

TEST_F(Time, CorrectsCountdownsByTheServersPaceWhenTheSettingSaysSo)
{
    static bool s_isOpen;
    s_isOpen = false;
    KUtility::SetTimeQuestion({.ask = [] { s_isOpen = true; }, .isOpen = [] { return s_isOpen; }});
    Configuration().Load("UseKelmorRealTime=true", "update");
    int corrections = 0;
    int* const count = &corrections;
    KUtility::OnRealTimeUpdate.Add([count] { ++*count; });

    KUtility::UpdateCSTimeDiff(1000);
    const int before = corrections;
    const GameTimer timer(60);
    const Deadline deadline = Deadline::After(60);
    Step(10);
    EXPECT_FALSE(KUtility::InRealtimeUpdateProgress());
    KUtility::UpdateAfterAppFocusOn();
    EXPECT_TRUE(KUtility::InRealtimeUpdateProgress());
    KUtility::UpdateServerSecond(1040); // 30 s more than we have counted
    EXPECT_EQ(corrections, before + 1);

    EXPECT_NEAR(timer.Remaining(), 20, 1e-6);
    EXPECT_NEAR(deadline.Remaining(), 20, 1e-6);
    Configuration().Clear();
    EXPECT_NEAR(KUtility::realtimeSinceStartup(), Clock::Real(), 1e-9);
    KUtility::SetTimeQuestion({});
}

TEST_F(Time, DeadlinesMayBeAbsentOrPast)
{
    EXPECT_FALSE(Deadline::After(0));
    EXPECT_FALSE(Deadline::At(0).HasPassed());
    const Deadline end = Deadline::At(kStart + 5);
    EXPECT_NEAR(end.Remaining(), 5, 1);
    EXPECT_FALSE(end.HasPassed());
    Step(100); // the app slept
    EXPECT_TRUE(end.HasPassed());
    EXPECT_EQ(end.Remaining(), 0);
    EXPECT_TRUE(Deadline::At(kStart + 5).HasPassed());
}

TEST_F(Time, TimersTickAndDropWhatAFrameIsTooLong)
{
    GameTimer timer(-1);
    EXPECT_EQ(timer.Remaining(), 0);
    EXPECT_NEAR(timer.Passing(), 1, 1e-6);
    for (const double frame : {0.05, 0.06}) {
        std::vector<bool> ticks;
        for (int i = 0; i < 4; ++i) {
            Engine::Step(frame);
            ticks.push_back(timer.Update());
        }
        EXPECT_EQ(ticks, (std::vector<bool>{false, true, false, true})) << frame;
    }
}

TEST_F(Time, TellsOfANewDay)
{
    int days = 0;
    int* const count = &days;
    DailyTimerMgr::Instance().onLocalDayChanged.Add([count] { ++*count; });
    EXPECT_EQ(Object::Find("DailyTimer"), &DailyTimerMgr::Instance().GetObject());
    for (int minute = 0; minute < 3; ++minute) Step(61);
    EXPECT_EQ(days, 1);                     // the first look
    for (int hour = 0; hour < 24; ++hour) { // in the background
        Engine::Step(0, 3600);
        KUtility::UpdateTime();
    }
    EXPECT_EQ(days, 2);
    KUtility::UpdateCSTimeDiff(static_cast<int>(kStart));
    KUtility::UpdateServerSecond(static_cast<int>(kStart) + 3 * 86'400); // the server's answer after a long sleep
    EXPECT_EQ(days, 3);
}

TEST_F(Time, InvokerCallsOnceInRealTimeAlsoWhilePaused)
{
    Clock::SetTimeScale(0);
    std::string told;
    const auto say = [&told](char what) { return [&told, what] { told += what; }; };
    Invoker::Invoke(0, say('a'));
    const auto b = Invoker::Invoke(1, say('b'));
    Invoker::Invoke(b); // pending already
    const auto c = Invoker::Invoke(1, say('c'));
    EXPECT_TRUE(Invoker::CancelInvoke(c));
    EXPECT_FALSE(Invoker::CancelInvoke(c));
    EXPECT_EQ(told, "");
    Engine::Step(0, 0.5);
    EXPECT_EQ(told, "a");
    Invoker::Invoke(c);
    Engine::Step(0, 0.6);
    EXPECT_EQ(told, "ab");
    Engine::Step(0, 0.5);
    EXPECT_EQ(told, "abc");
    Invoker::Invoke(Invoker::Entry()); // only logged
}

TEST_F(Time, InvokerCallsWhatIsDueTogetherWhateverTheCallsDo)
{
    std::string told;
    Invoker::Entry again, second;
    again = Invoker::Invoke(1, [&] {
        told += 'a';
        Invoker::CancelInvoke(second); // too late
        Invoker::Invoke(again);
        throw std::runtime_error("on purpose");
    });
    second = Invoker::Invoke(1, [&] { told += 'b'; });
    Engine::Step(1.5);
    EXPECT_EQ(told, "ab");
    Engine::Step(0.5);
    EXPECT_EQ(told, "ab");
    Engine::Step(0.5);
    EXPECT_EQ(told, "aba");
}

class Asker : public Component
{
    PLAIN_COMPONENT(Asker)
public:
    void Retry() { ++s_retries; }
    inline static int s_retries = 0;
};

TEST_F(Time, InvokerLeavesTheDeadAlone)
{
    Asker::s_retries = 0;
    Object& object = Object::Make("asker");
    Invoker::Invoke(1, object.Add<Asker>(), &Asker::Retry);
    object.SetActive(false);
    Engine::Step(1);
    EXPECT_EQ(Asker::s_retries, 1);
    Invoker::Invoke(2, *object.Get<Asker>(), &Asker::Retry);
    object.Destroy();
    Engine::Step(1);
    Engine::Step(1);
    EXPECT_EQ(Asker::s_retries, 1);
}

} // namespace
} // namespace kelmor
