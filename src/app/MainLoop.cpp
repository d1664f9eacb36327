#include "app/MainLoop.h"

#include "app/RestartMgr.h"
#include "battle/flow/CombatMgr.h"
#include "engine/Background.h"
#include "engine/Calendar.h"
#include "engine/Engine.h"
#include "engine/FrameRate.h"
#include "engine/Guard.h"
#include "engine/Window.h"
#include "net/KNetworkClient.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <thread>

namespace kelmor
{
namespace
{
constexpr double kFrame = 1.0 / 60;
constexpr double kLongestGameFrame = 0.25;
constexpr int kUnseen = 10;          // frames per second of a minimised window
constexpr double kShortestSleep = 1; // of the device; less is only noticed by the clocks
} // namespace

void StepFrame(double seconds)
{
    // Above double speed there are more steps, not longer ones: a battle that is played back must not drift from its log.
    const double steps = std::max(1.0, std::ceil(Clock::TimeScale() / 2));
    for (double step = 0; step < steps; ++step) Engine::Step(std::min(seconds, kLongestGameFrame) / steps, seconds / steps);
}

void StepOverSleep(double seconds)
{
    if (RestartMgr::Exists() && RestartMgr::Instance().IsAway()) return StepFrame(seconds); // it remains paused
    Engine::Pause();
    StepFrame(seconds);
    Engine::Resume();
    Engine::Focus(true);
}

void RunByTheClock(const std::function<bool()>& done)
{
    using std::chrono::steady_clock;
    const Guard patienceLater = [before = Patience()] { SetPatience(before); };
    SetPatience(0); // the clocks don't run ahead of the servers here, and no frame waits for one
    auto last = steady_clock::now(), next = last;
    double lastUptime = WallClock::Uptime();
    while (!Engine::IsQuitting() && !done()) {
        const int rate = Window::IsMinimized() ? std::min(kUnseen, FrameRate::Target()) : FrameRate::Target();
        const auto frame = std::chrono::duration_cast<steady_clock::duration>(std::chrono::duration<double>(1.0 / rate));
        next = std::max(next + frame, steady_clock::now()); // a late frame isn't made up for
        std::this_thread::sleep_until(next);
        const auto now = steady_clock::now(); // stands still while the device sleeps
        const double uptime = WallClock::Uptime(), seconds = uptime - lastUptime;
        const bool hasSlept = seconds - std::chrono::duration<double>(now - last).count() > kShortestSleep;
        last = now;
        lastUptime = uptime;
        hasSlept ? StepOverSleep(seconds) : StepFrame(seconds);
    }
}

void RunFast(const std::function<bool()>& done)
{
    while (!Engine::IsQuitting() && !done()) StepFrame(kFrame);
}

void FinishSaving()
{
    using std::chrono::steady_clock;
    constexpr std::chrono::seconds kMost{5}; // a server that doesn't answer must not keep the game from closing
    const auto isSaving = [] {
        return (CombatMgr::Exists() && CombatMgr::Instance().IsEnding()) ||
               (KNetworkClient::Exists() && KNetworkClient::Instance().IsWaiting());
    };
    const Guard patienceLater = [before = Patience()] { SetPatience(before); };
    SetPatience(0); // otherwise each frame would wait for downloads
    Engine::Pause();
    const auto begun = steady_clock::now();
    for (auto last = begun; isSaving() && last - begun < kMost;) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const auto now = steady_clock::now();
        // The winners cheer as fast as possible, but time-outs of requests take their time.
        Engine::Step(kFrame, std::chrono::duration<double>(now - last).count());
        last = now;
    }
}

} // namespace kelmor
