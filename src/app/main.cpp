#include "app/Launch.h"
#include "app/LessonFinger.h"
#include "app/MainLoop.h"
#include "app/OnlyTap.h"
#include "app/gallery/Pictures.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/DebugBattle.h"
#include "core/Lessons.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Files.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Scenes.h"
#include "engine/Screen.h"
#include "engine/Window.h"
#include "engine/sound/AudioOutput.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <csignal>
#include <fmt/core.h>

using namespace kelmor;

namespace
{

constexpr const char* kUsage =
    "kelmor [OPTION...]\n"
    "  --headless       runs without a window, as fast as possible\n"
    "  --until SCREEN   taps through messages and lessons until this screen shows; fails if it\n"
    "                   doesn't within --seconds (300)\n"
    "  --seconds N      ends after N seconds of game time\n"
    "  --shot FILE      saves the last picture as PNG; without --until, of the city\n"
    "  --after N        seconds between the screen of --until and the picture (0.5)\n"
    "  --size WxH       size of the screen without a window (1920x1080)\n"
    "  --gallery FOLDER [NAME]\n"
    "                   saves a picture of every screen and dialog, or only of this one, for an\n"
    "                   account that owns something of everything\n"
    "  --battle SCENE   repeats a battle between the armies of the scene. Also: the realm of a\n"
    "                   dungeon, such as goblins_2, with the account's heroes; or \"replay\" for\n"
    "                   the log in Documents/Brimfall Combat Streams\n"
    "  --scene NAME     opens a developer scene: MapPrototype, PaperDoll, Effects, Exploder,\n"
    "                   Abilities, Tools, Lod, Performance, Expansion\n"
    "  --account NAME   the account; \"practice\" owns something of everything and has all unlocked\n"
    "  --developer      adds a developer menu and a console\n"
    "  --settings FILE  settings for this run, as lines of KEY=VALUE\n"
    "  --game FOLDER    folder of the game's files (data)\n"
    "  --kept FOLDER    folder for the files that the game keeps on the device\n";

struct Options
{
    bool headless = false;
    std::string until, shot, gallery, onlyPicture, battle, scene, account;
    std::vector<std::string> settings; // files; a later one counts more
    std::string more;                  // settings from other options
    LaunchOptions launch;
    double seconds = 0; // 0: no end
    double after = 0.5; // from the screen to its picture: it has faded in
    int width = 0, height = 0;
};

// Returns what is wrong with the arguments; empty: nothing.
std::string Read(int count, char** arguments, Options& options)
{
    for (int i = 1; i < count; ++i) {
        const std::string_view name = arguments[i];
        const bool hasValue = i + 1 < count;
        const char* value = hasValue ? arguments[i + 1] : "";
        if (name == "--headless") {
            options.headless = true;
            continue;
        }
        if (name == "--developer") {
            options.more += "\nDebugMenuEnabled=true";
            continue;
        }
        if (name == "--until")
            options.until = value;
        else if (name == "--shot")
            options.shot = value;
        else if (name == "--size") {
            constexpr int kMost = 8192;
            char rest;
            if (std::sscanf(value, "%dx%d%c", &options.width, &options.height, &rest) != 2 ||
                std::min(options.width, options.height) < 1 || std::max(options.width, options.height) > kMost)
                return fmt::format("--size needs a width and a height of at most {}: 1920x1080", kMost);
        } else if (name == "--gallery") {
            options.gallery = value;
            if (i + 2 < count && *arguments[i + 2] != '-') options.onlyPicture = arguments[++i + 1];
        } else if (name == "--battle")
            options.battle = value;
        else if (name == "--scene")
            options.scene = "tools/" + std::string(value);
        else if (name == "--account")
            options.account = value;
        else if (name == "--settings")
            options.settings.emplace_back(value);
        else if (name == "--game")
            options.launch.game = value;
        else if (name == "--kept")
            options.launch.kept = value;
        else if (name == "--after" || name == "--seconds") {
            const auto seconds = Parse<double>(value);
            if (!seconds || *seconds < 0) return fmt::format("{} needs a number of seconds.", name);
            (name == "--after" ? options.after : options.seconds) = *seconds;
        } else
            return fmt::format("There is no option \"{}\".", name);
        if (!hasValue) return fmt::format("{} needs a value.", name);
        ++i;
    }
    if (!options.shot.empty() && options.until.empty() && options.seconds <= 0) {
        options.headless = true;
        options.until = "Manor";
    }
    if (!options.until.empty() && options.seconds <= 0) options.seconds = 300;
    return {};
}

// False if what was asked for didn't show.
bool Play(const Options& options)
{
    const double begun = Clock::Real(); // pictures may have been drawn before
    options.scene.empty() ? Launch() : static_cast<void>(Scenes::Load(options.scene));
    bool shown = false, isUnknown = false;
    std::string battle = options.battle;
    const auto done = [&] {
        if (!battle.empty() && GameUI::CurrentScreen() == "Manor" && GameUI::IsIdle()) {
            if (battle == "replay")
                CombatMgr::Instance().HandleDebugReplay();
            else if (DebugFight::Exists(battle))
                CombatMgr::Instance().StartDebugBattle(battle);
            isUnknown = CombatMgr::Instance().IsIdle();
            if (isUnknown) return true;
            battle.clear();
        }
        if (!options.until.empty()) {
            const bool isCurrent = GameUI::CurrentScreen() == options.until;
            shown = isCurrent && GameUI::IsIdle();
            if (!FollowLesson()) TapOnlyButton(isCurrent || Lessons::IsTeaching() ? OfSeveral::None : OfSeveral::Main);
        }
        return shown || (!options.headless && !Window::IsOpen()) ||
               (options.seconds > 0 && Clock::Real() - begun >= options.seconds);
    };
    options.headless ? RunFast(done) : RunByTheClock(done);
    if (!options.until.empty())
        fmt::print("{} {} after {:.1f} s\n", options.until, shown ? "shows" : "doesn't show", Clock::Real());
    if (shown && !options.shot.empty()) {
        const double fadedIn = Clock::Real() + options.after;
        RunFast([&] { return Clock::Real() >= fadedIn; });
    }
    const bool isSaved = options.shot.empty() || Screen::Save(options.shot);
    if (!isSaved) fmt::print(stderr, "The picture could not be written to {}\n", options.shot);
    if (isUnknown) fmt::print(stderr, "There is no battle \"{}\".\n", battle);
    return isSaved && !isUnknown && (shown || options.until.empty());
}

bool Draw(const Options& options)
{
    const auto enter = [] {
        Preferences::SetInt("SlideShowPlayed", 1);
        Play({.headless = true, .until = "Manor", .seconds = 60});
    };
    const bool hasServer = !options.settings.empty();
    return DrawPictures(options.gallery, options.onlyPicture, hasServer ? std::function<void()>(enter) : nullptr);
}

} // namespace

int main(int count, char** arguments)
{
    if (count == 2 && arguments[1] == std::string_view("--help")) return fmt::print("{}", kUsage), 0;
    Options options;
    if (const std::string wrong = Read(count, arguments, options); !wrong.empty()) {
        fmt::print(stderr, "{}\n\n{}", wrong, kUsage);
        return 2;
    }

    std::signal(SIGPIPE, SIG_IGN); // otherwise writing to a connection that the server has closed would end the game
    for (const std::string& file : options.settings) {
        const auto settings = ReadFile(file);
        if (!settings) return fmt::print(stderr, "{} can't be read\n", file), 1;
        options.launch.settings += *settings + "\n";
    }
    options.launch.settings += options.more;
    if (!options.gallery.empty()) { // with another player and a separate folder for the device's data
        options.account = "practice";
        options.launch.kept += "-gallery";
    }
    if (!options.account.empty()) options.launch.settings += "\nUserName=" + options.account;
    if (options.account == "practice" || !options.battle.empty()) options.launch.settings += "\nTutorialEnabled=false";
    Install(options.launch);

    Engine::Begin();
    if (options.width) {
        Device::Facts().screenWidth = options.width;
        Device::Facts().screenHeight = options.height;
    }
    if (!options.gallery.empty()) {
        const bool isWhole = Draw(options);
        Engine::Quit();
        return isWhole ? 0 : 1;
    }
    if (options.scene.empty() && !Scenes::CanLoad("Launcher")) {
        fmt::print(stderr, "The game's files are not in {}\n", options.launch.game);
        return 2;
    }
    if (!options.scene.empty() && !Scenes::CanLoad(options.scene)) {
        fmt::print(stderr, "There is no such scene in {}/resources/scenes/tools\n", options.launch.game);
        return 2;
    }
    const bool skipsStory = !options.scene.empty() && Preferences::GetInt("SlideShowPlayed") <= 0;
    if (skipsStory) Preferences::SetInt("SlideShowPlayed", 1);
    if (!options.headless) AudioOutput::UseSpeakers();
    if (!options.headless && !Window::Open("Kelmor", 1600, 900)) {
        fmt::print(stderr, "There is no display to open a window on; --headless plays without.\n");
        return 1;
    }
    const bool isDone = Play(options);
    for (const int one : {SIGINT, SIGTERM, SIGHUP}) std::signal(one, SIG_IGN); // the game ends by itself once all is saved
    Window::Close();
    FinishSaving();
    if (skipsStory) Preferences::Delete("SlideShowPlayed"); // the player has yet to see it
    Engine::Quit();
    Preferences::Save();
    return isDone ? 0 : 1;
}
