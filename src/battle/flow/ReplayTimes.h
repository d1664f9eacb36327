#pragma once

namespace kelmor
{

// The times of replays and broadcasts, from the sheet "TvConfig", in seconds.
//     co_await RealSeconds(ReplayTimes::Get().intro);
struct ReplayTimes
{
    double start = 4, end = 3;               // before the first command of a replay, and after the last
    double intro = 4, before = 5, after = 5; // of broadcasts: until the first question; who fights; who has won, at least
    float introSpeed = 1;                    // of the card that opens a broadcast

    static const ReplayTimes& Get();
};

} // namespace kelmor
