#pragma once

#include "engine/Numbers.h"

#include <fmt/format.h>
#include <functional>
#include <map>
#include <stdexcept>
#include <vector>

namespace kelmor
{

// A state machine. Each state lists the triggers that it accepts, and functions to call on entry and exit.
//     StateMachine<State, Trigger, ClientControl> m_sm{*this, State::Init};
//     m_sm.In(State::Login)
//         .To(Trigger::LoginSuccess, State::LoadingData)
//         .Again(Trigger::LoginRedirect)
//         .Ignore(Trigger::NetworkError)
//         .Enter(&ClientControl::OnEntryLogin)
//         .Leave(&ClientControl::OnExitLogin);
//     m_sm.Fire(Trigger::LoginSuccess);
// A function may fire another trigger, which takes effect at once. When that call returns, the current state may therefore be
// another one.
template <class State, class Trigger, class Owner>
class StateMachine
{
public:
    struct Transition
    {
        State source, destination;
        Trigger trigger;
    };

    class Rules
    {
    public:
        Rules& To(Trigger trigger, State state) { return Add({trigger, state, false}); }
        Rules& Again(Trigger trigger) { return Add({trigger, m_state, false}); } // leaves the state and enters it again
        Rules& Ignore(Trigger trigger) { return Add({trigger, m_state, true}); }

        // Methods of the owner that take the transition or nothing. Those for a specific trigger are called after the general
        // ones.
        template <class Step>
        Rules& Enter(Step step)
        {
            m_enter.push_back(Wrap(step));
            return *this;
        }
        template <class Step>
        Rules& Enter(Trigger trigger, Step step)
        {
            m_enterFrom.emplace_back(trigger, Wrap(step));
            return *this;
        }
        template <class Step>
        Rules& Leave(Step step)
        {
            m_leave.push_back(Wrap(step));
            return *this;
        }

    private:
        friend class StateMachine;
        using Call = std::function<void(Owner&, const Transition&)>;
        struct Way
        {
            Trigger trigger;
            State to;
            bool ignored;
        };

        explicit Rules(State state) : m_state(state) {}

        template <class Step>
        static Call Wrap(Step step)
        {
            return [step](Owner& owner, const Transition& transition) {
                if constexpr (std::is_invocable_v<Step, Owner&, const Transition&>)
                    std::invoke(step, owner, transition);
                else
                    std::invoke(step, owner);
            };
        }
        const Way* Find(Trigger trigger) const
        {
            for (const Way& way : m_ways)
                if (way.trigger == trigger) return &way;
            return nullptr;
        }
        Rules& Add(Way way)
        {
            if (Find(way.trigger))
                throw std::logic_error(fmt::format("{} has two rules for {}", EnumName(m_state), EnumName(way.trigger)));
            m_ways.push_back(way);
            return *this;
        }

        State m_state;
        std::vector<Way> m_ways;
        std::vector<Call> m_enter, m_leave;
        std::vector<std::pair<Trigger, Call>> m_enterFrom;
    };

    StateMachine(Owner& owner, State start) : m_owner(owner), m_current(start) {}
    StateMachine(const StateMachine&) = delete;
    StateMachine& operator=(const StateMachine&) = delete;

    Rules& In(State state) { return m_rules.try_emplace(state, Rules(state)).first->second; }

    State Current() const { return m_current; }
    // Also true for ignored triggers.
    bool CanFire(Trigger trigger) const { return Find(trigger) != nullptr; }

    // Throws std::logic_error if the state doesn't list the trigger. The state then remains unchanged.
    void Fire(Trigger trigger)
    {
        const auto* way = Find(trigger);
        if (!way) throw std::logic_error(fmt::format("{} is not permitted in {}", EnumName(trigger), EnumName(m_current)));
        if (way->ignored) return;
        const Transition transition{m_current, way->to, trigger};
        for (const auto& leave : In(transition.source).m_leave) leave(m_owner, transition);
        m_current = transition.destination;
        const Rules& rules = In(transition.destination);
        for (const auto& enter : rules.m_enter) enter(m_owner, transition);
        for (const auto& [from, enter] : rules.m_enterFrom)
            if (from == trigger) enter(m_owner, transition);
    }

private:
    const typename Rules::Way* Find(Trigger trigger) const
    {
        const auto rules = m_rules.find(m_current);
        return rules == m_rules.end() ? nullptr : rules->second.Find(trigger);
    }

    Owner& m_owner;
    State m_current;
    std::map<State, Rules> m_rules;
};

} // namespace kelmor
