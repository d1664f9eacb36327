#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>

namespace kelmor
{

// The soft restart: the client begins anew while the app stays. It comes as soon as it can, after the delay in seconds of
// real time. A later request may bring it forward, never put it back.
void Restart(std::string_view reason, double delay = 0);

// The player reads another language from now on: it is remembered, and the client begins anew. False if it isn't one, or the
// present one.
bool ChangeLanguage(const std::string& name);

// Whoever carries it out listens here for the delay.
Event<double>& OnRestartAsked();

// One is coming: nothing long begins now. Who is in the middle of something that must not be cut off holds it back.
//     const RestartHold untilLoaded;
bool IsRestarting();
void SetRestarting(bool restarting);

class RestartHold
{
public:
    RestartHold() { ++s_holds; }
    RestartHold(const RestartHold&) = delete;
    RestartHold& operator=(const RestartHold&) = delete;
    ~RestartHold() { --s_holds; }
    static bool Any() { return s_holds > 0; }

private:
    inline static int s_holds = 0;
};

} // namespace kelmor
