#pragma once

#include <utility>

namespace kelmor
{

// What must be put back, however the scope ends:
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
