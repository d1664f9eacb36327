#include "support/Bench.h"
#include "support/Visitor.h"

#include "server/PracticeServer.h"

#include <filesystem>
#include <sched.h>

using namespace kelmor;
using namespace kelmor::practice;

int main()
{
    // Client and server share one core.
    cpu_set_t one;
    CPU_ZERO(&one);
    CPU_SET(sched_getcpu(), &one);
    sched_setaffinity(0, sizeof one, &one);

    std::string folder = std::filesystem::temp_directory_path() / "kelmor-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    {
        PracticeServer server({.data = folder});
        for (int i = 0; i < 200; ++i) server.With("player" + std::to_string(i), [](Player&) {});
    }
    const auto [start] = Fastest([&] { PracticeServer server({.data = folder}); });
    Show("starting with 200 accounts", start, "s", AtMost(0.1));

    PracticeServer server({.data = folder});
    Visitor visitor(server.Address(), "player7");
    const auto [small, data, change] =
        Fastest([&] { Use(visitor.Ask(MSG_UPDATE_REAL_TIME_REQ, 3)); }, [&] { Use(visitor.Ask(MSG_PLAYER_DATA_REQ)); },
                [&] { Use(visitor.Ask(MSG_TUTORIAL_RESET)); });
    Show("batches of three small requests", 1 / small, "a second", AtLeast(5000));
    Show("player data", 1 / data, "a second");
    Show("batches that change the account", 1 / change, "a second");

    std::filesystem::remove_all(folder);
    return Verdict();
}
