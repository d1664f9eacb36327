/*
 * Collects log entries in a numbered window for display on the device. ConnectToLog empties it,
 * hooks into the log and from then on follows changes of the user's option. Entries arrive through
 * LogCB, and the text getters reach them through Find, which turns a running number into a place
 * in the deque.
 */
#include "ui/tools/ConsoleMgr.h"

#include "config/ServerTime.h"
#include "player/UserMgr.h"

namespace kelmor
{
namespace
{
const char* ColorTag(LogKind kind)
{
    switch (kind) {
    case LogKind::Log:
        return "[FFFFFF]";
    case LogKind::Warning:
        return "[FAAA05]";
    default:
        return "[FF0000]";
    }
}
} // namespace

void ConsoleMgr::ConnectToLog()
{
    ConsoleMgr& console = Instance();
    console.Clear();
    console.SetLogOption(true);
    console.On(UserMgr::ConsoleLog.OnChanged, &Self::FollowOption);
}

void ConsoleMgr::FollowOption() { SetLogOption(UserMgr::ConsoleLog); }

void ConsoleMgr::SetLogOption(bool enable)
{
    // A repeated value stops here, so there is at most one hook and it is not removed twice.
    if (std::exchange(m_logEnabled, enable) == enable) return;
    if (enable)
        m_hook = AddLogHook([this](const LogEntry& entry) { LogCB(entry); });
    else
        RemoveLogHook(m_hook);
    Log("ConsoleLog: Log monitoring {}", enable ? "Enabled" : "Disabled");
}

void ConsoleMgr::Clear()
{
    m_lines.clear();
    m_first = 0;
    onChanged();
}

void ConsoleMgr::LogCB(const LogEntry& entry)
{
    m_lines.push_back({entry, KUtility::realtimeSinceStartup()});
    if (m_lines.size() > kMostLines) {
        m_lines.pop_front();
        // The remaining lines keep their numbers: after 2001 entries, First() is 1 and End() is
        // 2001.
        ++m_first;
    }
    onChanged();
}

const ConsoleMgr::Entry* ConsoleMgr::Find(int index) const
{
    return index >= First() && index < End() ? &m_lines[static_cast<std::size_t>(index - m_first)] : nullptr;
}

std::string ConsoleMgr::Line(int index) const
{
    const Entry* entry = Find(index);
    return entry ? fmt::format("{}{} ({:.3f}): {}", ColorTag(entry->log.kind), index, entry->time, entry->log.text) : "";
}
std::string ConsoleMgr::StackTrace(int index) const
{
    const Entry* entry = Find(index);
    return entry ? entry->log.stack.Text() : "";
}
std::string ConsoleMgr::GetDetailLog(int index) const { return Find(index) ? Line(index) + "\n" + StackTrace(index) : ""; }
LogKind ConsoleMgr::GetLogType(int index) const
{
    const Entry* entry = Find(index);
    // An unknown index counts as an error, unlike the texts, which are empty then.
    return entry ? entry->log.kind : LogKind::Error;
}

} // namespace kelmor
