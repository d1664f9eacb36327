#include "Sounds.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <filesystem>
#include <thread>

// make_sounds FOLDER: makes the practice game's sounds, those that are missing or older than this program.
int main(int count, char** arguments)
try {
    namespace fs = std::filesystem;
    if (count != 2) return std::fputs("make_sounds FOLDER\n", stderr), 2;
    const fs::path folder = arguments[1];
    fs::create_directories(folder);
    const auto made = fs::last_write_time("/proc/self/exe");
    const auto all = sounds::All();

    std::atomic<std::size_t> next = 0;
    std::atomic<bool> failed = false;
    const auto work = [&] {
        for (std::size_t i = next++; i < all.size(); i = next++) {
            const fs::path file = folder / (all[i].name + ".ogg");
            if (std::error_code missing; fs::last_write_time(file, missing) > made && !missing) continue;
            const fs::path part = file.string() + ".part"; // an interrupted run leaves no incomplete sound
            if (!sounds::Make(all[i]).Save(part, all[i].stereo)) failed = true;
            fs::rename(part, file);
        }
    };
    std::vector<std::jthread> workers;
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) workers.emplace_back(work);
    work();
    workers.clear();

    for (const auto& file : std::vector<fs::directory_entry>(fs::directory_iterator(folder), {})) // no longer played
        if (file.path().extension() != ".ogg" ||
            std::ranges::find(all, file.path().stem().string(), &sounds::Sound::name) == all.end())
            fs::remove(file.path());
    return failed;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "The sounds can't be made: %s\n", failure.what());
    return 1;
}
