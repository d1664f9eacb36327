#include "AssetPacker.h"
#include "assets/AssetStart.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Resources.h"
#include "server/PracticeServer.h"
#include "support/Bench.h"

#include <atomic>
#include <ctime>
#include <filesystem>

using namespace kelmor;

namespace
{

constexpr int kBundles = 500;

// Includes all threads: those of the server, of web requests and of the disk.
double ProcessorTime()
{
    timespec time;
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + 1e-9 * static_cast<double>(time.tv_nsec);
}

struct Times
{
    double update = 0, all = 0;
};
Times Start()
{
    Engine::Begin();
    Preferences::GetInt("ManifestVersion"); // loads the preferences before the measurement
    const double begun = ProcessorTime();
    const Outcome<bool> ended = UpdateAssets();
    const ResourceMgr& mgr = ResourceMgr::Instance();
    while (!mgr.IsPreloading()) Engine::Step(1.0 / 60);
    const double updated = ProcessorTime();
    while (!ended.IsDone()) Engine::Step(1.0 / 60);
    const Times times{updated - begun, ProcessorTime() - begun};
    Engine::Quit();
    return times;
}

} // namespace

int main()
{
    SetLogLevel(1);
    std::string folder = std::filesystem::temp_directory_path() / "kelmor-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return 1;
    for (int i = 0; i < kBundles; ++i)
        ReplaceFile(fmt::format("{}/game/bundles/char_{:03}/model.txt", folder, i), std::to_string(i));
    for (const char* crc : {"manifest_crc.txt", "add_manifest_crc.txt"}) ReplaceFile(folder + "/game/streaming/" + crc, "0");
    ReplaceFile(folder + "/game/resources/none.txt", "");
    ReplaceFile(folder + "/game/texts/English/game.txt", "GAME = Kelmor");
    PackAssets(folder + "/game", folder + "/packed");
    SetResourceFolder(folder + "/game");
    Files::SetFolders(folder + "/data", folder + "/keys");

    std::atomic<int> fetched = 0;
    const practice::PracticeServer server({.data = folder + "/accounts",
                                           .assets = folder + "/packed",
                                           .log = [&](const std::string& path) { fetched += path.ends_with(".ab"); }});
    Configuration().Load(server.ClientSettings(), "bench");

    Show("the first start of 500 bundles", Start().all * 1e3, "ms");
    Show("fetched", fetched.exchange(0), "files", AtLeast(kBundles));
    Times best{1, 1};
    for (int i = 0; i < 20; ++i) {
        const Times times = Start();
        best = {std::min(best.update, times.update), std::min(best.all, times.all)};
    }
    Show("the update of the next start", best.update * 1e3, "ms", AtMost(5));
    Show("with the bundles that are loaded", best.all * 1e3, "ms");
    Show("fetched", fetched, "files", AtMost(0));
    std::filesystem::remove_all(folder);
    return Verdict();
}
