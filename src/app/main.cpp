#include "app/MainLoop.h"
#include "engine/Engine.h"
#include "engine/Object.h"
#include "engine/Preferences.h"

#include <fmt/core.h>

using namespace kelmor;

namespace
{

constexpr const char* kUsage = "kelmor [--headless] [--until SCREEN] [--seconds N]\n"
                               "  --headless       without a window, as fast as the work goes\n"
                               "  --until SCREEN   ends when the screen shows; fails if it doesn't within --seconds (300)\n"
                               "  --seconds N      ends after N seconds of the game\n";

struct Options
{
    bool headless = false;
    std::string until;
    double seconds = 0; // 0: no end
};

bool Read(int count, char** arguments, Options& options)
{
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const char* value = i + 1 < count ? arguments[i + 1] : nullptr;
        if (name == "--headless") {
            options.headless = true;
            continue;
        }
        if (!value) return false;
        if (name == "--until")
            options.until = value;
        else if (name == "--seconds")
            options.seconds = std::atof(value);
        else
            return false;
        ++i;
    }
    if (!options.until.empty() && options.seconds <= 0) options.seconds = 300;
    return true;
}

} // namespace

int main(int count, char** arguments)
{
    Options options;
    if (!Read(count, arguments, options)) {
        fmt::print(stderr, "{}", kUsage);
        return 2;
    }

    Engine::Begin();
    bool shown = false;
    const auto done = [&] {
        shown = !options.until.empty() && Object::Find(options.until);
        return shown || (options.seconds > 0 && Clock::Real() >= options.seconds);
    };
    options.headless ? RunFast(done) : RunByTheClock(done);
    if (!options.until.empty())
        fmt::print("{} {} after {:.1f} s\n", options.until, shown ? "shows" : "doesn't show", Clock::Real());
    Engine::Quit();
    Preferences::Save();
    return options.until.empty() || shown ? 0 : 1;
}
