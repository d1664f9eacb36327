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
    double startTime = 0; // set when it is scheduled
};

// Calls once after a delay in real time (KUtility::realtimeSinceStartup), whatever the time scale, and also when the
// objects that asked are switched off: for waits that must survive a change of screens. What only concerns one
// component waits with Later or in a process.
//     Invoker::Invoke(5, *this, &Self::Retry);            not called if this component is gone by then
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
    // One's own entry, with its own wait. One that is pending stays as it is.
    static void Invoke(const Entry& entry);
    static bool CancelInvoke(const Entry& entry); // whether it was pending

private:
    void Update() override;
    struct Pending
    {
        Entry entry;
        std::uint32_t frame; // asked for in this one: not before the next
    };
    std::vector<Pending>::iterator Find(const Entry& entry);
    std::vector<Pending> m_entries; // in the order of asking
};

} // namespace kelmor
