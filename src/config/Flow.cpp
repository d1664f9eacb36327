#include "config/Flow.h"

#include <algorithm>

namespace kelmor
{

void FlowLockCtrl::Tell(bool locking)
{
    OnLockingChange(locking);
    lockingChanged(locking);
}

void FlowLockCtrl::Lock(std::string lockName)
{
    if (m_set.empty()) Tell(true);
    m_set.push_back(std::move(lockName));
}

void FlowLockCtrl::Release(std::string_view lockName)
{
    const auto held = std::ranges::find(m_set, lockName);
    if (held != m_set.end()) m_set.erase(held);
    if (m_set.empty()) Tell(false);
}

} // namespace kelmor
