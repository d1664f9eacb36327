#pragma once

#include "engine/Calendar.h"
#include "engine/Event.h"

// The game shows and compares times by the game server's clock. It learns the server's time from two answers (the
// player's data at log-in, and the one to a question after the app has regained focus) and goes on from there with the
// device's clock. Until the first answer it is the device's clock.
namespace kelmor::KUtility
{

// As of this frame. The pass time, which the server's game masters may grant, counts where it is named.
DateTime Now();              // in the device's time zone
DateTime ServerNow();        // in the server's
DateTime UserNow();          // in the one that the user has chosen, with the pass time
std::int64_t NowTimestamp(); // whole seconds since 1970
std::int64_t NowMilliSec();  // since 1970, with the pass time
int NowSecond();             // since 1970, with the pass time; nearly always rounded up

std::int64_t ToTimestamp(DateTime time); // a time of no kind counts as the device's
DateTime MsToLocalTime(std::int64_t milliseconds);
DateTime MsToUserLocalTime(std::int64_t milliseconds);
bool IsUseDST();
// "hour/minute", with "day/", "month/" and "year/" before it as far as given; the rest is today's. Throws
// std::invalid_argument for what is no number and std::out_of_range for a date that doesn't exist.
DateTime GetDateTimeFromStr(std::string_view text);

void SetGmPassTime(std::int64_t seconds);
void SetUserTimeZone(int seconds); // from UTC, as the user has chosen it

// Once a frame, as soon as the game is ready.
void UpdateTime();
void UpdateCSTimeDiff(int second, int serverTimeZoneOffset = 0, int timeZoneOffsetClientToServer = 0);
// An answer to the question below: the time zones stay as they were told at log-in.
void UpdateServerSecond(int second);

// Seconds since start. They go on while the app sleeps, and follow the server's clock if "UseKelmorRealTime" says so:
// countdowns and delayed calls use them.
double realtimeSinceStartup();
bool InRealtimeUpdateProgress(); // the server has been asked for its time: countdowns stand still meanwhile
extern Event<> OnRealTimeUpdate;

// After the app has regained focus. The connection knows how to ask, and until when the question is open.
struct TimeQuestion
{
    void (*ask)() = nullptr;
    bool (*isOpen)() = nullptr;
};
void SetTimeQuestion(TimeQuestion question);
void UpdateAfterAppFocusOn();

} // namespace kelmor::KUtility
