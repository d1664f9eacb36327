#include "config/ServerTime.h"

#include "config/Configurations.h"
#include "config/Days.h"
#include "config/Session.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Text.h"

#include <algorithm>
#include <stdexcept>

namespace kelmor::KUtility
{
namespace
{
struct State
{
    DateTime utc = WallClock::Utc();
    DateTime now = utc.ToLocal();
    DateTime serverNow = utc;
    DateTime answer;                             // what the server said; never: no answer yet
    double answerTime = 0;                       // by the device's uptime
    TimeSpan serverOffset = WallClock::Offset(); // of the server's time zone
    int userTimeZoneOffset = 0;                  // from the device's time zone
    std::int64_t gmPassTime = 0;
    bool running = false;
};
Session<State> s;

// These survive a soft restart: each answer is compared with the first one since the program started.
struct
{
    int serverOffset = 0, clientToServerOffset = 0;
    int firstServerSecond = 0; // 0: no answer yet
    double firstRealTime = 0;
    double difference = 0; // how far the server's clock has moved ahead of the device's since then
    TimeQuestion question;
} s_lasting;

const Setting<bool> kUseServerPace{"UseKelmorRealTime", false};

void UpdateRealTimeDiff(int serverSecond)
{
    const double client = Clock::Real() - s_lasting.firstRealTime;
    const double server = static_cast<double>(serverSecond) - s_lasting.firstServerSecond;
    s_lasting.difference = server - client;
    Log("ClientRealTime diff: {}", client);
    Log("ServerRealTime diff: {}", server);
    Log("s_realTimeDiff:{}", s_lasting.difference);
    OnRealTimeUpdate();
}
} // namespace

Event<> OnRealTimeUpdate;

DateTime Now() { return s->now; }
DateTime ServerNow() { return s->serverNow; }
DateTime UserNow() { return s->now + TimeSpan::WholeSeconds(s->gmPassTime + s->userTimeZoneOffset); }
std::int64_t NowTimestamp() { return s->utc.ToUnix(); }
std::int64_t NowMilliSec() { return s->utc.SinceUnix().ticks / 10'000 + s->gmPassTime * 1000; }
int NowSecond() { return Truncate<int>(s->utc.SinceUnix().TotalSeconds() + static_cast<double>(s->gmPassTime) + 0.9); }

std::int64_t ToTimestamp(DateTime time) { return time.ToUnix(); }
DateTime MsToLocalTime(std::int64_t milliseconds) { return DateTime::FromUnixMilliseconds(milliseconds).ToLocal(); }
DateTime MsToUserLocalTime(std::int64_t milliseconds)
{
    return MsToLocalTime(milliseconds) + TimeSpan::WholeSeconds(s->userTimeZoneOffset);
}
bool IsUseDST() { return WallClock::IsDaylightSaving(); }

DateTime GetDateTimeFromStr(std::string_view text)
{
    const auto parts = Split(text, '/');
    // Parts are counted from the right, because the first ones are optional.
    const auto part = [&](std::size_t place, int otherwise) {
        if (parts.size() <= std::max<std::size_t>(place, 1)) return otherwise;
        const auto number = Parse<int>(parts[parts.size() - 1 - place]);
        if (!number) throw std::invalid_argument(fmt::format("\"{}\" is not a date", text));
        return *number;
    };
    const DateTime today = UserNow();
    return DateTime::Of(parts.size() == 5 ? part(4, 0) : today.Year(), part(3, today.Month()), part(2, today.Day()), part(1, 0),
                        part(0, 0));
}

void SetGmPassTime(std::int64_t seconds)
{
    constexpr std::int64_t kCentury = 3'155'760'000;
    s->gmPassTime = std::clamp(seconds, -kCentury, kCentury);
}
void SetUserTimeZone(int seconds)
{
    s->userTimeZoneOffset = seconds - static_cast<int>(WallClock::Offset().ticks / TimeSpan::kSecond);
}

void UpdateTime()
{
    s->utc = s->answer.IsNever() ? WallClock::Utc() : s->answer + TimeSpan::Seconds(WallClock::Uptime() - s->answerTime);
    s->now = s->utc.ToLocal();
    s->serverNow = (s->utc + s->serverOffset).As(TimeKind::Local);
    s->running = true;
}

void UpdateCSTimeDiff(int second, int serverTimeZoneOffset, int timeZoneOffsetClientToServer)
{
    s_lasting.serverOffset = serverTimeZoneOffset;
    s_lasting.clientToServerOffset = timeZoneOffsetClientToServer;
    const DateTime device = WallClock::Utc();
    s->answer = DateTime::FromUnix(second);
    s->answerTime = WallClock::Uptime();
    s->serverOffset = TimeSpan::WholeSeconds(serverTimeZoneOffset);
    const DateTime server = s->answer + s->serverOffset;
    Log("ServerTime offset: {} s", second);
    Log("Client-ServerTime TimeZone offset: {} s", timeZoneOffsetClientToServer);
    Log("Server LocalTime: {}", server.ToText());
    Log("SVTimeDiff: {} s", (server - device).TotalSeconds());
    Log("Client LocalTime: {}", s->answer.ToLocal().ToText());
    Log("CSTimeDiff: {} s", (s->answer - device).TotalSeconds());
    UpdateTime();
    if (s_lasting.firstServerSecond != 0) {
        UpdateRealTimeDiff(second);
        return;
    }
    s_lasting.firstServerSecond = second;
    s_lasting.firstRealTime = Clock::Real();
    s_lasting.difference = 0;
}

void UpdateServerSecond(int second) { UpdateCSTimeDiff(second, s_lasting.serverOffset, s_lasting.clientToServerOffset); }

double realtimeSinceStartup()
{
    return Clock::Real() + (s_lasting.difference != 0 && s->running && kUseServerPace ? s_lasting.difference : 0);
}

bool InRealtimeUpdateProgress() { return s_lasting.question.isOpen && s_lasting.question.isOpen(); }

void SetTimeQuestion(TimeQuestion question) { s_lasting.question = question; }

void UpdateAfterAppFocusOn()
{
    if (s->running && s_lasting.question.ask) s_lasting.question.ask();
}

} // namespace kelmor::KUtility

kelmor::Days kelmor::UserDays()
{
    using namespace KUtility;
    const TimeSpan ahead = s->now - s->utc + TimeSpan::WholeSeconds(s->userTimeZoneOffset);
    return {s->utc.ToUnix() + s->gmPassTime, static_cast<int>(ahead.ticks / TimeSpan::kSecond)};
}
