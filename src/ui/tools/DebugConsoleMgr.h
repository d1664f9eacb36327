#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>
#include <string>
#include <vector>

namespace kelmor
{

// What a developer can tell the game on the device, from the console or from a button of the debug menu. Declared beside what
// it does:
//     const ConsoleCommand timescale{"timescale", "2: how fast the game runs", &SetTimeScale};
// Every other word goes to the game server, whose commands are declared in the same way (server/Command.h).
struct ConsoleCommand
{
    using Words = std::optional<std::string>; // what stands behind it; none: it stands alone
    using Do = void (*)(const Words& words);
    ConsoleCommand(std::string name, std::string help, Do run);

    // What stands between the slashes. Throws if nothing stands behind the command: the console tells it.
    static std::vector<std::string> Fields(const Words& words);
    static void TellUnreadable(const std::string& name); // they mean nothing to it

    std::string help;
    Do run;
};

class DebugConsoleMgr : public Singleton<DebugConsoleMgr>
{
    PLAIN_COMPONENT(DebugConsoleMgr)
public:
    struct Line
    {
        std::string command;
        ConsoleCommand::Words parameter;
    };
    static std::optional<Line> ParseGMCommand(const std::string& line); // none: the server's commands need words behind them
    static bool IsClientCommand(const std::string& command);            // in any case of its letters
    static std::vector<std::string> ClientCommands();

    // Its own at once, and what fails there reaches the caller. The server's answer is shown when it comes; with `reqData` the
    // player is asked for anew behind it. The outcome is whether it went well.
    Outcome<bool> ExecuteGMCommand(const Line& line, bool reqData);

    // For those of the game's own that the server carries out: what it says stands in the log alone.
    static void ForwardToServer(const std::string& command, const ConsoleCommand::Words& words, const std::string& before = {});

    // On the console while it is open. Elsewhere what has a number is a toast, and the rest is gone.
    static void AppendText(const std::string& text) { AppendText(0, text); }
    static void AppendText(int id, const std::string& text);

    struct Result
    {
        bool success = false;
        std::string text;
    };
    static Result ParseGMResult(const std::string& reply);

private:
    Process ExecuteGMCommandProcess(Line line, bool reqData, Resolver<bool> done);
    Process Forward(std::string command, std::string parameter);
};

} // namespace kelmor
