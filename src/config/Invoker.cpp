#include "config/Invoker.h"

#include "config/ServerTime.h"
#include "engine/Engine.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{

std::vector<Invoker::Pending>::iterator Invoker::Find(const Entry& entry)
{
    return std::ranges::find(m_entries, entry, &Pending::entry);
}

Invoker::Entry Invoker::Invoke(double waitTime, InvokerFunc func)
{
    auto entry = std::make_shared<InvokerEntry>(InvokerEntry{std::move(func), waitTime});
    Invoke(entry);
    return entry;
}

void Invoker::Invoke(const Entry& entry)
{
    if (!entry) {
        LogError("Invoker:  Invoke called with null entry");
        return;
    }
    Invoker& invoker = Instance();
    if (invoker.Find(entry) != invoker.m_entries.end()) return;
    entry->startTime = KUtility::realtimeSinceStartup();
    invoker.m_entries.push_back({entry, Clock::Frames()});
}

bool Invoker::CancelInvoke(const Entry& entry)
{
    if (!Exists()) return false;
    Invoker& invoker = Instance();
    const auto found = invoker.Find(entry);
    if (found == invoker.m_entries.end()) return false;
    invoker.m_entries.erase(found);
    return true;
}

void Invoker::Update()
{
    if (m_entries.empty()) return;
    const double now = KUtility::realtimeSinceStartup();
    std::vector<Entry> due;
    for (const Pending& pending : m_entries)
        if (pending.frame != Clock::Frames() && pending.entry->startTime + pending.entry->waitTime <= now)
            due.push_back(pending.entry);
    for (const Entry& entry : due) {
        if (const auto found = Find(entry); found != m_entries.end()) m_entries.erase(found);
        try {
            if (entry->func) entry->func();
        } catch (...) {
            LogFailure("Invoker");
        }
    }
}

} // namespace kelmor
