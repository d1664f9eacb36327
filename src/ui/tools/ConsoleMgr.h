#pragma once

#include "engine/Log.h"
#include "engine/Singleton.h"

#include <deque>
#include <string>

namespace kelmor
{

// Keeps the latest lines of the log, so that developers can read them on the device.
class ConsoleMgr : public Singleton<ConsoleMgr>
{
    PLAIN_COMPONENT(ConsoleMgr)
public:
    static constexpr std::size_t kMostLines = 2000; // older lines are dropped

    static void ConnectToLog();
    void SetLogOption(bool enable);
    void Clear();

    // Lines are numbered in order of arrival. The text for an unknown index is empty.
    int First() const { return m_first; }
    int End() const { return m_first + static_cast<int>(m_lines.size()); }
    std::string Line(int index) const; // with number, time and colour
    std::string StackTrace(int index) const;
    std::string GetDetailLog(int index) const; // the message and the call stack
    LogKind GetLogType(int index) const;

    Event<> onChanged;

private:
    struct Entry
    {
        LogEntry log;
        double time; // seconds since the app started
    };
    void Disabled() override { SetLogOption(false); }
    void LogCB(const LogEntry& entry);
    void FollowOption();
    const Entry* Find(int index) const;

    std::deque<Entry> m_lines;
    int m_first = 0;
    int m_hook = 0;
    bool m_logEnabled = false;
};

} // namespace kelmor
