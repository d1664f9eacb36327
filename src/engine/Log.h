#pragma once

#include "engine/CallStack.h"

#include <fmt/core.h>
#include <functional>
#include <string>
#include <string_view>

// Writes the log. May be used in any thread. A text is only formatted if its level is enabled. Never log secrets or the
// contents of messages.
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

// Logs the current exception. For code that calls handlers and must continue if one fails.
void LogFailure(std::string_view where);

// 0 all, 1 warnings and above, 2 errors and above, 3 exceptions only.
void SetLogLevel(int level);
int LogLevel();

// Called in the game thread for every entry of an enabled level. Entries from other threads arrive in the next frame. Entries
// that a hook writes itself are logged, but not passed to hooks.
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
