#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>

namespace kelmor
{

// The soft restart: the client starts again while the app keeps running. It begins as soon as possible after `delay` seconds of
// real time. A later call can only bring it forward.
void Restart(std::string_view reason, double delay = 0);

// Saves the player's new language and restarts the client. False if it doesn't exist or is already in use.
bool ChangeLanguage(const std::string& name);

// Raised with the delay. The app performs the restart.
Event<double>& OnRestartAsked();

// While a restart is pending, don't begin long tasks. A RestartHold delays it until work that must not be interrupted has
// finished:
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
