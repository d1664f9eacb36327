#pragma once

#include <memory>
#include <optional>
#include <utility>

// Static state that belongs to one session: made at first use, dropped as a whole by the soft restart.
//     namespace { struct State { std::map<std::string, Store> stores; }; Session<State> s; }
//     s->stores.clear();
namespace kelmor
{

class SessionBase
{
public:
    SessionBase(const SessionBase&) = delete;
    SessionBase& operator=(const SessionBase&) = delete;

    // Drops every session's state, last made first. What one drop makes anew is dropped as well.
    static void DropAll();

protected:
    constexpr SessionBase() = default;
    ~SessionBase();
    void Note();

private:
    virtual void Drop() = 0;
    SessionBase* m_before = nullptr;
    static SessionBase* s_last;
};

template <class State>
class Session final : public SessionBase
{
public:
    State* operator->() { return &**this; }
    State& operator*()
    {
        if (!m_state) {
            m_state = std::make_unique<State>();
            Note();
        }
        return *m_state;
    }
    bool IsMade() const { return m_state != nullptr; }

private:
    // Taken out first: a destructor that asks for the state gets a fresh one, not half a dead one.
    void Drop() override { const auto gone = std::move(m_state); }
    std::unique_ptr<State> m_state;
};

} // namespace kelmor
