#pragma once

#include <memory>
#include <optional>
#include <utility>

// Static state that belongs to one session. It is created at first use, and the soft restart destroys it.
//     namespace { struct State { std::map<std::string, Store> stores; }; Session<State> s; }
//     s->stores.clear();
namespace kelmor
{

class SessionBase
{
public:
    SessionBase(const SessionBase&) = delete;
    SessionBase& operator=(const SessionBase&) = delete;

    // Destroys the state of all sessions, the newest first. State that is created meanwhile is destroyed as well.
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
    // Move the state out first: if its destructor uses the session, it gets a new state instead of a half-destroyed one.
    void Drop() override { const auto gone = std::move(m_state); }
    std::unique_ptr<State> m_state;
};

} // namespace kelmor
