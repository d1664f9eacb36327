/*
 * Keeps the table of client commands and runs a typed line either here or on the game server.
 * ConsoleCommand objects enter themselves in the table when they are constructed. A line goes
 * through ParseGMCommand and then ExecuteGMCommand, which calls the function from the table or
 * starts a process that waits for the server's reply. Both ways report through AppendText or the
 * log. The commands at the end are those without a feature of their own.
 */
#include "ui/tools/DebugConsoleMgr.h"

#include "config/AbTest.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/draw/Markup.h"
#include "net/KNetworkClient.h"
#include "net/PlayerMessage.h"
#include "platform/KAccount.h"
#include "player/Player.h"
#include "ui/tools/GameDialogConsole.h"

#include <fmt/format.h>
#include <map>

namespace kelmor
{
namespace
{
int s_sid = 0; // number of the last command sent to the server; continues after a restart

// The map is created on first use because commands are constructed as globals in several source
// files, whose order of initialization is not fixed. A plain global map might not exist yet.
std::map<std::string, ConsoleCommand>& Commands()
{
    static std::map<std::string, ConsoleCommand> commands;
    return commands;
}
} // namespace

ConsoleCommand::ConsoleCommand(std::string name, std::string help, Do run) : help(std::move(help)), run(run)
{
    // The table holds a copy of the command. Lookups convert the typed name to lower case but not
    // this key, so a command has to be declared in lower case to be found. A second command with
    // the same name throws during startup.
    if (!Commands().emplace(name, *this).second) throw std::logic_error("Two console commands named " + name);
}

std::vector<std::string> ConsoleCommand::Fields(const Words& words)
{
    if (!words) throw std::invalid_argument("something has to stand behind it");
    return Split(*words, '/');
}

void ConsoleCommand::TellUnreadable(const std::string& name)
{
    DebugConsoleMgr::AppendText("[Error] can't load cmd param of '" + name + "' ");
}

void DebugConsoleMgr::AppendText(int id, const std::string& text)
{
    // Without an open console only numbered texts, which belong to server commands, become toasts.
    // They are shown as plain text, so the colour tags are removed first.
    if (GameDialogConsole* console = GameDialogConsole::Instance())
        console->AppendText(id, text);
    else if (id > 0)
        Toast(Text::Plain(StripMarkup(text)));
}

bool DebugConsoleMgr::IsClientCommand(const std::string& command) { return Commands().contains(ToLower(command)); }

std::vector<std::string> DebugConsoleMgr::ClientCommands()
{
    std::vector<std::string> names;
    for (const auto& [name, command] : Commands()) names.push_back(name);
    return names;
}

std::optional<DebugConsoleMgr::Line> DebugConsoleMgr::ParseGMCommand(const std::string& line)
{
    const std::size_t blank = line.find(' ');
    // Only the first blank separates: "timescale 2" gives "timescale" and "2", and further blanks
    // stay in the parameter. A blank at the end is enough to give an empty parameter, so "help "
    // is accepted while "help" alone is not, unless a client command has that name.
    if (blank != std::string::npos && blank > 0) {
        Line parsed{line.substr(0, blank), line.substr(blank + 1)};
        Log("Parse gm command: Cmd=\"{}\" Param=\"{}\".", parsed.command, *parsed.parameter);
        return parsed;
    }
    if (!IsClientCommand(line)) {
        Log("Invalid gm command line: {}", line);
        return {};
    }
    Log("Parse gm command: Cmd=\"{}\" no param.", line);
    return Line{line, {}};
}

Outcome<bool> DebugConsoleMgr::ExecuteGMCommand(const Line& line, bool reqData)
{
    // A client command takes precedence over a server command of the same name. It counts as
    // successful if it returns, whatever text it has shown, because its function has no result.
    if (const auto own = Commands().find(ToLower(line.command)); own != Commands().end()) {
        own->second.run(line.parameter);
        return true;
    }
    Resolver<bool> done;
    // The outcome is fetched before the resolver moves into the process, which resolves it after
    // the reply.
    const Outcome<bool> outcome = done.GetOutcome();
    ExecuteGMCommandProcess(line, reqData, std::move(done));
    return outcome;
}

// The line is taken by value because the process goes on after the caller has returned, when a
// reference could be dangling.
Process DebugConsoleMgr::ExecuteGMCommandProcess(Line line, bool reqData, Resolver<bool> done)
{
    // The number is kept in a local variable, since other commands may raise s_sid during the
    // wait. It lets the reader match a reply to its command.
    const int id = ++s_sid;
    const std::string words = line.parameter.value_or("");
    AppendText(id, fmt::format("Executing: [00FFFF]{}", EscapeMarkup(line.command + " " + words)));
    const ServerText reply = co_await KNetworkClient::Instance().RequestGm(line.command, words);
    Result result = reply.ok ? ParseGMResult(reply.text) : Result{false, reply.text};
    if (ToLower(line.command) == "help") // the server lists only its own
        for (const auto& [name, command] : Commands()) result.text += fmt::format("\n{}  {}", name, command.help);
    // The word tells whether the request was answered, the colour whether the command succeeded.
    // An answer such as "invalid id" within the body is therefore a red "Result". Escaping keeps
    // brackets in the answer from acting as markup.
    AppendText(id, fmt::format("{}: {}{}", reply.ok ? "Result" : "Error", result.success ? "[00FF00]" : "[FF0000]",
                               EscapeMarkup(result.text)));
    if (result.success && reqData) PlayerMessage::SendPlayerDataReq(-1);
    done.Resolve(result.success);
}

void DebugConsoleMgr::ForwardToServer(const std::string& command, const ConsoleCommand::Words& words, const std::string& before)
{
    // The prefix lets a client command fill in leading arguments: with "5/" before and "7" typed,
    // the server gets "5/7". The console shows only the typed part.
    Instance().Forward(command, before + words.value_or(""));
    AppendText(EscapeMarkup(words.value_or("")));
}

Process DebugConsoleMgr::Forward(std::string command, std::string parameter)
{
    const ServerText reply = co_await KNetworkClient::Instance().RequestGm(command, parameter);
    Log("gm {} {}: {}", command, parameter, reply.text);
}

DebugConsoleMgr::Result DebugConsoleMgr::ParseGMResult(const std::string& reply)
{
    constexpr std::string_view kOpening = "<body>", kClosing = "</body>";
    const std::size_t opening = reply.find(kOpening), closing = reply.find(kClosing), start = opening + kOpening.size();
    // If a tag is missing or the closing one comes first, the whole reply is returned as a
    // failure. This test has to precede substr, as `start` is meaningless without an opening tag.
    // For "<body>done</body>", start is 6 and closing is 10, which gives "done".
    if (opening == std::string::npos || closing == std::string::npos || closing < start) return {false, reply};
    const std::string text = reply.substr(start, closing - start), lower = ToLower(text);
    // Success is judged by the wording alone. Even "0 errors" is a failure, because it contains
    // "error".
    return {lower.find("invalid") == std::string::npos && lower.find("error") == std::string::npos, text};
}

// ---- what belongs to no feature

namespace
{
using Words = ConsoleCommand::Words;

// These lambdas must not capture anything, or they would not convert to the function pointer `Do`.
const ConsoleCommand timescale{"timescale", "2: how fast the game runs", [](const Words& words) {
                                   if (!words) return;
                                   const auto scale = Parse<double>(*words);
                                   if (!scale) return DebugConsoleMgr::AppendText("unknow time scale cmd param.");
                                   Clock::SetTimeScale(*scale);
                                   DebugConsoleMgr::AppendText(fmt::format("time scale now is {}", *scale));
                               }};

const ConsoleCommand address{"changeserveraddress", "ADDRESS: the game server from the next start on", [](const Words& words) {
                                 if (!words) return;
                                 Preferences::SetText("GameServer", *words);
                                 // Saved at once, so that the address does not depend on a later
                                 // save. The command itself does not reconnect.
                                 Preferences::Save();
                             }};

const ConsoleCommand logout{"logout", "signs the account out", [](const Words&) {
                                DebugConsoleMgr::AppendText(KAccount::Logout() ? "Logout success" : "Logout failed");
                            }};

const ConsoleCommand passed{
    "showpassplayertime", "how far the player's clock has been moved",
    [](const Words&) { Toast(Text::Plain(fmt::format("now gm pass time: {} sec", Me().passTime)), MessageType::Success); }};

const ConsoleCommand tests{"showabtestids", "which tests the player takes part in", [](const Words&) {
                               std::string text = "Current assigned ab test ids:";
                               for (const std::string& id : Me().abTestIds) text += "\n    " + id;
                               // Written to the log instead of AppendText, which would drop a text
                               // without a number while the console is closed.
                               Log("{}", text);
                           }};

const ConsoleCommand allTests{"showallabtestids", "which tests there are", [](const Words&) {
                                  for (const auto& [group, ids] : AbTestData::GetAbTestIds()) {
                                      std::string text = "Test Group: " + group;
                                      for (const std::string& id : ids) text += "\n    " + id;
                                      Log("{}", text);
                                  }
                              }};
} // namespace

} // namespace kelmor
