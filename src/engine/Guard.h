#pragma once

#include <utility>

namespace kelmor
{

// Runs a function at the end of the scope, also after an exception:
//     const Guard unlock = [this] { m_locked = false; };
template <class Action>
class [[nodiscard]] Guard
{
public:
    Guard(Action action) : m_action(std::move(action)) {}
    Guard(const Guard&) = delete;
    Guard& operator=(const Guard&) = delete;
    ~Guard() { m_action(); }

private:
    Action m_action;
};

} // namespace kelmor
