#include "core/Restart.h"
#include "SourceFolder.h"
#include "app/Launch.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Object.h"
#include "engine/Preferences.h"
#include "support/Bench.h"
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

// Until the city has settled. Answers the seconds of the processor; below 0 if it wasn't reached.
double ReachCity()
{
    const double begun = Spent(), giveUp = Clock::Real() + 60;
    do Engine::Step(1.0 / 60);
    while ((GameUI::CurrentScreen() != "Manor" || !GameUI::IsIdle()) && Clock::Real() < giveUp);
    const double spent = Clock::Real() < giveUp ? Spent() - begun : -1;
    for (int frame = 0; frame < 120; ++frame) Engine::Step(1.0 / 60);
    return spent;
}

// Clouds and rain come as they please.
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
    Preferences::SetInt("SlideShowPlayed", 1); // a new player's story waits for them
    Launch();
    const double first = ReachCity();
    for (int i = 0; i < 3; ++i) { // what is kept from then on is there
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
