#include "support/Pages.h"

#include "SourceFolder.h"
#include "app/Launch.h"
#include "app/gallery/Gallery.h"
#include "app/gallery/Pictures.h"
#include "app/gallery/Shots.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Screen.h"
#include "support/Bench.h"
#include "support/Frames.h"
#include "support/ServerProcess.h"

#include <algorithm>
#include <cstdio>
#include <malloc.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

namespace kelmor
{
namespace
{
PageTime MeasurePage(const std::string& name)
{
    constexpr std::size_t kBefore = 2, kMeasured = 5;
    SetScreen(1920, 1080);
    Engine::Step(1.0 / 30);
    PageTime page{.name = name};
    Picture screen(1920, 1080);
    std::uint64_t shown = Screen::Changes();
    const double begun = Spent(CLOCK_MONOTONIC);
    Screen::Draw(screen);
    page.first = Spent(CLOCK_MONOTONIC) - begun;
    // Like the window: what hasn't changed isn't drawn.
    std::vector<double> real, processors;
    for (std::size_t i = 0; i < kBefore + kMeasured; ++i) {
        const double start = Spent(CLOCK_MONOTONIC), used = Spent(CLOCK_PROCESS_CPUTIME_ID);
        Engine::Step(1.0 / 30);
        if (std::exchange(shown, Screen::Changes()) != shown) Screen::Draw(screen);
        if (i < kBefore) continue;
        processors.push_back(Spent(CLOCK_PROCESS_CPUTIME_ID) - used);
        real.push_back(Spent(CLOCK_MONOTONIC) - start);
    }
    std::ranges::sort(real);
    std::ranges::sort(processors);
    page.frame = real[kMeasured / 2];
    page.processors = processors[kMeasured / 2];
    const auto used = mallinfo2();
    page.memory = static_cast<double>(used.uordblks + used.hblkhd) / (1 << 20);
    return page;
}

void VisitPages(const ServerProcess& server, const std::string& only, std::FILE* line)
{
    UseTwoProcessors();
    SetLogLevel(4);
    Install({.game = SourceFolder("data"),
             .kept = server.folder + "/device",
             .settings = server.settings + "\nLogLevel=4\nUserName=practice"});
    Engine::Begin();
    SetScreen(1920, 1080);
    Preferences::SetInt("SlideShowPlayed", 1);
    Launch();
    if (!ReachScreen("Manor")) return;
    ReplaceShots([&](const std::string& name) {
        const PageTime page = MeasurePage(name);
        std::fprintf(line, "%s %g %g %g %g\n", name.c_str(), page.first, page.frame, page.processors, page.memory);
        std::fflush(line);
    });
    DrawGallery({}, only);
    if (only.empty() || only == "City") DrawCity({});
    if (only.empty() || only == "Campaign") DrawMap({});
    if (only.empty() || only == "CombatNew") DrawBattle({});
}
} // namespace

std::vector<PageTime> MeasurePages(const std::string& only)
{
    const ServerProcess server;
    int ends[2];
    if (pipe(ends) != 0) return {};
    const pid_t game = fork();
    if (game == 0) {
        close(ends[0]);
        VisitPages(server, only, fdopen(ends[1], "w"));
        _exit(0);
    }
    close(ends[1]);
    std::vector<PageTime> pages;
    std::FILE* line = fdopen(ends[0], "r");
    char name[100];
    for (PageTime page;
         std::fscanf(line, "%99s %lf %lf %lf %lf", name, &page.first, &page.frame, &page.processors, &page.memory) == 5;) {
        page.name = name;
        pages.push_back(page);
    }
    std::fclose(line);
    int status = -1;
    waitpid(game, &status, 0);
    return status == 0 ? pages : std::vector<PageTime>(); // a crash isn't a fast gallery
}

} // namespace kelmor
