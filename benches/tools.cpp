#include "support/Bench.h"
#include "support/Frames.h"
#include "support/PlayerAtHome.h"

#include "engine/Engine.h"
#include "ui/GameUI.h"
#include "ui/tools/GameDialogConsole.h"

#include <fmt/format.h>

using namespace kelmor;

// The cost of typing a letter on the developer console.
int main()
{
    PlayerAtHome();
    ScreenAtHome();
    Engine::Step(1.0 / 60);
    GameUI::OpenDialog("Console");
    Frames(30);
    GameDialogConsole* console = GameDialogConsole::Instance();
    if (!console) return 1;
    for (int i = 0; i < 1000; ++i) console->Learn(fmt::format("{}{} 10010000001 {}", "level", char('a' + i % 26), i));

    bool isLonger = false;
    const auto frame = [] { Engine::Step(1.0 / 60); }; // in which its suggestions are shown
    const auto [letter, none] = Fastest(
        [&] {
            console->input->Set((isLonger = !isLonger) ? "levelk" : "level");
            frame();
        },
        frame);
    Show("suggestions", static_cast<double>(console->autoCompletions->Records().size()), "", AtLeast(10));
    Show("a typed letter with 1,000 known lines", (letter - none) * 1e3, "ms", AtMost(0.05));
    return Verdict();
}
