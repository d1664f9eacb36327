#include "server/PracticeServer.h"

#include "engine/Files.h"
#include "engine/Numbers.h"

#include <csignal>
#include <cstdio>
#include <fmt/core.h>

// practice_server [--port N] [--data FOLDER] [--assets FOLDER] [--settings FILE]
// Writes the settings that connect a client to this server to the settings file as soon as the server is ready.
// Without a port, a free one is chosen and printed in the first line, so that several servers can run side by side.
int main(int count, char** words)
{
    using namespace kelmor;
    practice::Options options{.data = "practice", .lives = true};
    std::string settings;
    for (int i = 1; i < count; i += 2) {
        const std::string_view option = words[i], value = i + 1 < count ? words[i + 1] : "";
        const auto port = Parse<int>(value);
        if (option == "--port" && port)
            options.port = *port;
        else if (option == "--data" && !value.empty())
            options.data = value;
        else if (option == "--assets" && !value.empty())
            options.assets = value;
        else if (option == "--settings" && !value.empty())
            settings = value;
        else
            return fmt::print(stderr, "practice_server [--port N] [--data FOLDER] [--assets FOLDER] [--settings FILE]\n"), 2;
    }
    options.log = [](const std::string& line) {
        std::puts(line.c_str()); // fmt::print would throw if the output has been closed
        std::fflush(stdout);
    };

    sigset_t ends;
    sigemptyset(&ends);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&ends, signal);
    pthread_sigmask(SIG_BLOCK, &ends, nullptr); // before starting threads, because otherwise they would receive the signals
    try {
        const practice::PracticeServer server(options);
        options.log("The practice server answers at " + server.Address());
        if (!settings.empty() && !ReplaceFile(settings, server.ClientSettings())) return 1;
        int signal = 0;
        sigwait(&ends, &signal);
    } catch (const std::exception& trouble) {
        return fmt::print(stderr, "{}\n", trouble.what()), 1;
    }
}
