#pragma once

#include "engine/Singleton.h"

#include <functional>
#include <memory>
#include <vector>

namespace kelmor
{

using InvokerFunc = std::function<void()>;

struct InvokerEntry
{
    InvokerFunc func;
    double waitTime = 0;  // seconds
    double startTime = 0; // set when the entry is scheduled
};

// Calls a function once after a delay in real time (KUtility::realtimeSinceStartup), regardless of the time scale and of
// inactive objects. Use it for delays that must survive a change of screen. Within a single component, use Later or a process
// instead.
//     Invoker::Invoke(5, *this, &Self::Retry);            not called if this component no longer exists
//     m_retry = Invoker::Invoke(5, [] { AccountMgr::Retry(); });
class Invoker : public Singleton<Invoker>
{
    PLAIN_COMPONENT(Invoker)
public:
    using Entry = std::shared_ptr<InvokerEntry>;

    static Entry Invoke(double waitTime, InvokerFunc func);
    template <class Owner, class Result>
    static Entry Invoke(double waitTime, Owner& owner, Result (Owner::*method)())
    {
        return Invoke(waitTime, [owner = Ref<Owner>(owner), method] {
            if (Owner* target = owner.Get()) (target->*method)();
        });
    }
    // Schedules an existing entry, with its own delay. Does nothing if it is already pending.
    static void Invoke(const Entry& entry);
    static bool CancelInvoke(const Entry& entry); // true if it was pending

private:
    void Update() override;
    struct Pending
    {
        Entry entry;
        std::uint32_t frame; // the frame in which it was scheduled; it runs in a later one
    };
    std::vector<Pending>::iterator Find(const Entry& entry);
    std::vector<Pending> m_entries; // in the order of scheduling
};

} // namespace kelmor
