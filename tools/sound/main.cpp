/*
 * Threads take sounds from one list through a shared atomic counter, and each sound that is due is
 * made, saved under a temporary name and renamed into place. Once they have all ended, files in
 * the folder that match no listed sound are deleted, so nothing else should be kept there. A
 * failed save doesn't stop the rest, but makes the exit code 1.
 */
#include "Sounds.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <cstring>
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
    std::atomic<int> failure = 0;
    const auto work = [&] {
        for (std::size_t i = next++; i < all.size(); i = next++) {
            const fs::path file = folder / (all[i].name + ".ogg");
            // A missing file yields the earliest time and an error, so it gets made.
            if (std::error_code missing; fs::last_write_time(file, missing) > made && !missing) continue;
            const fs::path part = file.string() + ".part"; // an interrupted run leaves no incomplete sound
            const sounds::Track track = sounds::Make(all[i]);
            std::error_code problem;
            // Cleared so that an older error isn't reported for this save.
            errno = 0;
            if (track.Save(part, all[i].stereo)) {
                fs::rename(part, file, problem);
            } else {
                problem = {errno ? errno : EIO, std::generic_category()};
                std::error_code ignored;
                fs::remove(part, ignored);
            }
            if (problem) failure = problem.value();
        }
    };
    std::vector<std::jthread> workers;
    // From 1, as this thread works too: 8 reported means 7 started, 0 means none.
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i) workers.emplace_back(work);
    work();
    // Joins them, so no .part file is still being written when the cleanup deletes it.
    workers.clear();

    for (const auto& file : std::vector<fs::directory_entry>(fs::directory_iterator(folder), {})) // no longer played
        if (file.path().extension() != ".ogg" ||
            std::ranges::find(all, file.path().stem().string(), &sounds::Sound::name) == all.end())
            fs::remove(file.path());
    if (failure) std::fprintf(stderr, "The sounds can't be saved in %s: %s\n", folder.c_str(), std::strerror(failure));
    return failure != 0;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "The sounds can't be made: %s\n", failure.what());
    return 1;
}
