#pragma once

#include "engine/Name.h"
#include "engine/Object.h"

#include <deque>
#include <string>
#include <string_view>

namespace kelmor
{

using StateName = Name;

struct SimpleState
{
    StateName id;
    Callback<StateName> onEntry = {}; // called with the name of the previous state
    Callback<> onUpdate = {};
    Callback<StateName> onExit = {}; // called with the name of the next state, even if it is unknown
};

// A state machine for the phases of battles, armies, soldiers and screens.
//     m_phases = SimpleStateMachine::CreateSSM(&GetObject(), "Army");
//     m_phases->AddState({kMarch, {*this, &Self::EnterMarch}, {*this, &Self::March}});
//     m_phases->Transition(kMarch);
class SimpleStateMachine : public Component
{
    PLAIN_COMPONENT(SimpleStateMachine)
public:
    // Creates an object for the machine if `object` is null.
    static SimpleStateMachine& CreateSSM(Object* object, std::string name);
    static void RemoveSSM(Ref<SimpleStateMachine>& machine);
    void UnloadSelf();

    void AddState(const SimpleState& state);
    const SimpleState* GetState(StateName id) const;

    // Leaves the current state and enters the new one at once, even if it is the same. After an unknown name there is no
    // current state.
    void Transition(StateName id);
    bool IsState(StateName id) const { return id && id == State(); }
    StateName State() const { return m_current ? m_current->id : StateName(); }
    const std::string& Name() const { return m_name; }

    void ManualUpdate(); // only if AutoUpdate is off
    std::string GetDisplayText() const;

    bool Lock = false;         // refuses transitions
    double WaitTime = 0;       // seconds until the next update; a transition resets it
    bool AutoUpdate = true;    // updates each frame
    bool DedicatedObj = false; // the object was created for this machine

private:
    void Update() override;
    void Step();
    std::string m_name;
    std::deque<SimpleState> m_states; // a deque, so that pointers to states stay valid
    const SimpleState* m_current = nullptr;
};

} // namespace kelmor
