#include "engine/Log.h"

#include "engine/Engine.h"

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
std::atomic<bool> s_hasHooks{false}; // for other threads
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

CallStack StackFor(LogKind kind) { return Severity(kind) >= 2 ? CallStack::Here() : CallStack(); }

void TellHooks(const LogEntry& entry)
{
    if (s_hooks.empty() || s_inHook) return;
    s_inHook = true;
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

void Write(LogEntry entry)
{
    static constexpr const char* kNames[] = {"", "warning: ", "error: ", "assertion: ", "exception: "};
    {
        const std::string line = fmt::format("{}{}\n", kNames[static_cast<int>(entry.kind)], entry.text);
        const std::lock_guard lock(s_outputLock);
        std::fwrite(line.data(), 1, line.size(), stderr); // fmt::print would throw if the terminal has been closed
    }
    if (std::this_thread::get_id() == s_gameThread)
        TellHooks(entry);
    else if (s_hasHooks) // without hooks there may be no engine that runs what is posted
        Engine::Post([entry = std::move(entry)] { TellHooks(entry); });
}
} // namespace

bool LogWanted(LogKind kind) { return Severity(kind) >= s_level.load(std::memory_order_relaxed); }

void WriteLog(LogKind kind, std::string_view text)
{
    if (LogWanted(kind)) Write({kind, std::string(text), StackFor(kind)});
}

void LogFailure(std::string_view where)
{
    if (!LogWanted(LogKind::Exception)) return;
    std::string what = "unknown failure";
    CallStack stack;
    try {
        throw;
    } catch (const std::exception& failure) {
        what = failure.what();
        if (const auto* thrown = dynamic_cast<const Thrown*>(&failure)) stack = thrown->stack;
    } catch (...) {
    }
    if (stack.IsEmpty()) stack = StackFor(LogKind::Exception);
    Write({LogKind::Exception, fmt::format("{}: {}", where, what), std::move(stack)});
}

void SetLogLevel(int level) { s_level = level; }
int LogLevel() { return s_level; }

int AddLogHook(LogHook hook)
{
    s_hooks.emplace_back(++s_lastHook, std::move(hook));
    s_hasHooks = true;
    return s_lastHook;
}

void RemoveLogHook(int id)
{
    std::erase_if(s_hooks, [id](const auto& hook) { return hook.first == id; });
    s_hasHooks = !s_hooks.empty();
}

} // namespace kelmor
