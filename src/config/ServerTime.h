#pragma once

#include "engine/Calendar.h"
#include "engine/Event.h"

// The game shows and compares times by the game server's clock. It receives the server's time when it loads the player's data
// at log-in, and again after the app has regained focus. In between it counts on by itself, because the device's clock may be
// set at any time. Before the first answer it uses the device's clock.
namespace kelmor::KUtility
{

// All as of the current frame. Some functions add the "pass time", by which game masters can move a player's clock forward.
DateTime Now();              // in the device's time zone
DateTime ServerNow();        // in the server's time zone
DateTime UserNow();          // in the time zone that the player has chosen, with the pass time
std::int64_t NowTimestamp(); // whole seconds since 1970
std::int64_t NowMilliSec();  // since 1970, with the pass time
int NowSecond();             // since 1970, with the pass time; usually rounded up

std::int64_t ToTimestamp(DateTime time); // a time without a kind counts as device time
DateTime MsToLocalTime(std::int64_t milliseconds);
DateTime MsToUserLocalTime(std::int64_t milliseconds);
bool IsUseDST();
// Reads "hour/minute", optionally with "day/", "month/" and "year/" in front. Missing parts are today's. Throws
// std::invalid_argument if a part isn't a number and std::out_of_range if the date doesn't exist.
DateTime GetDateTimeFromStr(std::string_view text);

void SetGmPassTime(std::int64_t seconds);
void SetUserTimeZone(int seconds); // seconds from UTC

// Called once each frame when the game is ready.
void UpdateTime();
void UpdateCSTimeDiff(int second, int serverTimeZoneOffset = 0, int timeZoneOffsetClientToServer = 0);
// For an answer after the app has regained focus. The time zones stay as they were at log-in.
void UpdateServerSecond(int second);

// Seconds since start-up, for countdowns and delayed calls. They keep running while the app sleeps. If "UseKelmorRealTime" is
// set, they follow the server's clock.
double realtimeSinceStartup();
bool InRealtimeUpdateProgress(); // the server has been asked for its time; countdowns stop until it answers
extern Event<> OnRealTimeUpdate;

// Asks the server for its time after the app has regained focus. Set by the connection.
struct TimeQuestion
{
    void (*ask)() = nullptr;
    bool (*isOpen)() = nullptr;
};
void SetTimeQuestion(TimeQuestion question);
void UpdateAfterAppFocusOn();

} // namespace kelmor::KUtility
