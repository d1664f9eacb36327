#include "SourceFolder.h"
#include "app/Launch.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "support/Bench.h"
#include "support/ServerProcess.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <sys/wait.h>
#include <unistd.h>

using namespace kelmor;

namespace
{

struct Boot
{
    double whole = 0, longestFrame = 0; // seconds of the processor
    bool arrived = false;
};

// Starts the game in a separate process.
Boot StartGame(const std::string& folder, const std::string& settings)
{
    int line[2];
    if (pipe(line) != 0) return {};
    const pid_t game = fork();
    if (game == 0) {
        SetLogLevel(3);
        Boot boot;
        Install({.game = SourceFolder("data"), .kept = folder + "/device", .settings = settings + "\nLogLevel=3"});
        Engine::Begin();
        Preferences::SetInt("SlideShowPlayed", 1); // skips the story for new players, which waits for taps
        Launch();
        while (!boot.arrived && Clock::Real() < 60) {
            const double before = Spent();
            Engine::Step(1.0 / 60);
            boot.longestFrame = std::max(boot.longestFrame, Spent() - before);
            boot.arrived = GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle();
        }
        boot.whole = Spent(CLOCK_PROCESS_CPUTIME_ID);
        Engine::Quit();
        _exit(write(line[1], &boot, sizeof boot) == sizeof boot ? 0 : 1);
    }
    Boot boot;
    close(line[1]);
    if (read(line[0], &boot, sizeof boot) != sizeof boot) boot = {};
    close(line[0]);
    waitpid(game, nullptr, 0);
    return boot;
}

} // namespace

int main()
{
    const ServerProcess server;
    for (const char* device : {"new device", "known device"}) {
        const Boot boot = StartGame(server.folder, server.settings);
        Show(std::string(device) + ", arrived in the city", boot.arrived, "", AtLeast(1));
        Show(std::string(device) + ", from the start to the city", boot.whole, "s", AtMost(1));
        Show(std::string(device) + ", longest frame", boot.longestFrame * 1e3, "ms", AtMost(50));
    }
    return Verdict();
}
