#include "core/Restart.h"
#include "SourceFolder.h"
#include "app/Launch.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/ServerProcess.h"
#include "ui/GameUI.h"

#include <ctime>
#include <malloc.h>

using namespace kelmor;

namespace
{

double Spent()
{
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Runs the game until it shows the city. Returns the processor time in seconds; negative if the city wasn't reached.
double ReachCity()
{
    const double begun = Spent(), giveUp = Clock::Real() + 60;
    do Engine::Step(1.0 / 60);
    while ((GameUI::CurrentScreen() != "Manor" || !GameUI::IsIdle()) && Clock::Real() < giveUp);
    const double spent = Clock::Real() < giveUp ? Spent() - begun : -1;
    Frames(120);
    return spent;
}

// Counts all objects except clouds and rain, whose number is random.
double Objects()
{
    std::size_t count = Object::Count();
    if (const Object* weather = Object::Find("weather")) weather->Walk([&](const Object&) { return --count, true; });
    return static_cast<double>(count);
}

double Memory() { return static_cast<double>(mallinfo2().uordblks); }

} // namespace

int main()
{
    const ServerProcess server;
    SetLogLevel(3);
    Install({.game = SourceFolder("data"), .kept = server.folder + "/device", .settings = server.settings + "\nLogLevel=3"});
    Engine::Begin();
    Preferences::SetInt("SlideShowPlayed", 1); // skips the story for new players, which waits for taps
    Launch();
    const double first = ReachCity();
    for (int i = 0; i < 3; ++i) { // the first rounds fill caches that remain
        Restart("bench");
        ReachCity();
    }

    const double objects = Objects(), memory = Memory();
    double slowest = 0;
    for (int i = 0; i < 10; ++i) {
        Restart("bench");
        slowest = std::max(slowest, ReachCity());
    }
    Show("first start", first, "s", AtLeast(0));
    Show("slowest restart against it", slowest / first, "", AtMost(1));
    Show("more objects after ten restarts", Objects() - objects, "", AtMost(0));
    Show("more memory after ten restarts", (Memory() / memory - 1) * 100, "%", AtMost(2));
    Engine::Quit();
    return Verdict();
}
