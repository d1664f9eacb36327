#include "engine/Web.h"
#include "engine/Archive.h"
#include "engine/Background.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "server/Http.h"
#include "support/Bench.h"

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <random>
#include <thread>
#include <unistd.h>

using namespace kelmor;

namespace
{
// The longest processor time of a frame, from the first request to the last answer.
double DearestFrame(const std::string& address)
{
    std::vector<WebRequest> requests;
    double dearest = 0;
    const auto isOpen = [](const WebRequest& request) { return !request.IsDone(); };
    do {
        const double begun = Spent();
        Engine::Step(1.0 / 60);
        if (requests.empty())
            for (int i = 0; i < 100; ++i) requests.push_back(Fetch(address));
        dearest = std::max(dearest, Spent() - begun);
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
    } while (std::any_of(requests.begin(), requests.end(), isOpen));
    for (const WebRequest& request : requests)
        if (!request.IsOk()) throw std::runtime_error(request.Error());
    return dearest;
}
} // namespace

int main()
{
    Engine::Begin();
    SetPatience(0); // frames as in a window
    practice::HttpDoor door(0, 1000, [](practice::HttpRequest&&) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return practice::HttpReply{.body = std::string(20'000, 'x')};
    });
    double dearest = 1;
    for (int round = 0; round < 20; ++round)
        dearest = std::min(dearest, DearestFrame("http://127.0.0.1:" + std::to_string(door.Port()) + "/"));
    Show("100 requests at once, the dearest frame", dearest * 1e3, "ms", AtMost(1));

    const std::string path = std::filesystem::temp_directory_path() / ("kelmor-bench-" + std::to_string(getpid()));
    std::string noise(10'000, '\0'); // random, so that compression doesn't make it smaller
    std::generate(noise.begin(), noise.end(), [random = std::minstd_rand()]() mutable { return char(random() >> 8); });
    const auto pack = [&](std::size_t size) {
        std::map<std::string, std::string> files;
        for (int i = 0; i < 2000; ++i) files["asset" + std::to_string(i) + ".bytes"] = noise.substr(0, size);
        ReplaceFile(path, Pack(files));
    };
    const auto open = [&path] { Use(Bundle::Open(path)); };
    pack(10);
    const auto [small] = Fastest(open);
    pack(noise.size());
    const auto [large] = Fastest(open);
    std::filesystem::remove(path);
    Show("opening a bundle of 2,000 assets", small * 1e3, "ms");
    Show("the same when they are a thousand times as large", large / small, "times as long", AtMost(1.5));
    return Verdict();
}
