#include "engine/Log.h"

#include <atomic>
#include <cstdio>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace kelmor
{
namespace
{
std::atomic<int> s_level{0};
const std::thread::id s_gameThread = std::this_thread::get_id();
std::mutex s_outputLock;
std::vector<std::pair<int, LogHook>> s_hooks;
int s_lastHook = 0;
bool s_inHook = false;

int Severity(LogKind kind)
{
    switch (kind) {
    case LogKind::Log:
        return 0;
    case LogKind::Warning:
        return 1;
    case LogKind::Error:
    case LogKind::Assertion:
        return 2;
    case LogKind::Exception:
        return 3;
    }
    return 3;
}
} // namespace

bool LogWanted(LogKind kind) { return Severity(kind) >= s_level.load(std::memory_order_relaxed); }

void WriteLog(LogKind kind, std::string_view text)
{
    if (!LogWanted(kind)) return;
    static constexpr const char* kNames[] = {"", "warning: ", "error: ", "assertion: ", "exception: "};
    {
        const std::lock_guard lock(s_outputLock);
        fmt::print(stderr, "{}{}\n", kNames[static_cast<int>(kind)], text);
    }
    if (s_hooks.empty() || s_inHook || std::this_thread::get_id() != s_gameThread) return;
    s_inHook = true;
    const LogEntry entry{kind, std::string(text), {}};
    const auto hooks = s_hooks;
    for (const auto& [id, hook] : hooks) {
        try {
            hook(entry);
        } catch (...) {
            LogFailure("log hook");
        }
    }
    s_inHook = false;
}

void LogFailure(std::string_view where)
{
    std::string what = "unknown failure";
    try {
        throw;
    } catch (const std::exception& failure) {
        what = failure.what();
    } catch (...) {
    }
    WriteLog(LogKind::Exception, fmt::format("{}: {}", where, what));
}

void SetLogLevel(int level) { s_level = level; }
int LogLevel() { return s_level; }

int AddLogHook(LogHook hook)
{
    s_hooks.emplace_back(++s_lastHook, std::move(hook));
    return s_lastHook;
}

void RemoveLogHook(int id)
{
    std::erase_if(s_hooks, [id](const auto& hook) { return hook.first == id; });
}

} // namespace kelmor
