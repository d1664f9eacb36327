#pragma once

#include "engine/CallStack.h"

#include <fmt/core.h>
#include <functional>
#include <string>
#include <string_view>

// The log of the game thread and its workers. Texts are built only when somebody wants them.
// No secrets, no message bodies.
namespace kelmor
{

enum class LogKind
{
    Log,
    Warning,
    Error,
    Assertion,
    Exception
};

bool LogWanted(LogKind kind);
void WriteLog(LogKind kind, std::string_view text);

template <class... Args>
void Log(fmt::format_string<Args...> pattern, Args&&... args)
{
    if (LogWanted(LogKind::Log)) WriteLog(LogKind::Log, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args>
void LogWarning(fmt::format_string<Args...> pattern, Args&&... args)
{
    if (LogWanted(LogKind::Warning)) WriteLog(LogKind::Warning, fmt::format(pattern, std::forward<Args>(args)...));
}
template <class... Args>
void LogError(fmt::format_string<Args...> pattern, Args&&... args)
{
    if (LogWanted(LogKind::Error)) WriteLog(LogKind::Error, fmt::format(pattern, std::forward<Args>(args)...));
}

// For the guards round handlers: tells what failed, with the text of the exception in flight.
void LogFailure(std::string_view where);

// 0 all, 1 warnings and above, 2 errors and above, 3 exceptions only.
void SetLogLevel(int level);
int LogLevel();

// Hears every entry that passes the level, on the game thread: one written by a worker arrives at the next frame.
// What a hook itself logs reaches the output, but no hook.
struct LogEntry
{
    LogKind kind;
    std::string text;
    CallStack stack; // only for errors, assertions and exceptions
};
using LogHook = std::function<void(const LogEntry&)>;
int AddLogHook(LogHook hook);
void RemoveLogHook(int id);

} // namespace kelmor
