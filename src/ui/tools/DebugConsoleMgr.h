#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>
#include <string>
#include <vector>

namespace kelmor
{

// Developer commands, entered in the console or started by a button of the debug menu. Declare a command beside its function:
//     const ConsoleCommand timescale{"timescale", "2: how fast the game runs", &SetTimeScale};
// Unknown commands are sent to the game server, which declares its own in the same way (server/Command.h).
struct ConsoleCommand
{
    using Words = std::optional<std::string>; // the arguments; empty if there are none
    using Do = void (*)(const Words& words);
    ConsoleCommand(std::string name, std::string help, Do run);

    // Splits the arguments at slashes. Throws if there are none; the console shows the error.
    static std::vector<std::string> Fields(const Words& words);
    static void TellUnreadable(const std::string& name); // reports that the arguments are invalid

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
    // Empty if arguments are missing, which server commands need.
    static std::optional<Line> ParseGMCommand(const std::string& line);
    static bool IsClientCommand(const std::string& command); // ignores upper and lower case
    static std::vector<std::string> ClientCommands();

    // Runs a client command at once and lets its exceptions through. For a server command, shows the answer when it arrives;
    // `reqData` then loads the player's data again. The result is whether it succeeded.
    Outcome<bool> ExecuteGMCommand(const Line& line, bool reqData);

    // For client commands that the server carries out. The answer is only logged.
    static void ForwardToServer(const std::string& command, const ConsoleCommand::Words& words, const std::string& before = {});

    // Writes to the console if it is open. Otherwise texts with an id are shown as toasts, and others are dropped.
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
