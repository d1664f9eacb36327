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
    Callback<StateName> onEntry = {}; // with the previous state's name
    Callback<> onUpdate = {};
    Callback<StateName> onExit = {}; // with the next one's, known or not
};

// The phases of battles, armies, soldiers and screens.
//     m_phases = SimpleStateMachine::CreateSSM(&GetObject(), "Army");
//     m_phases->AddState({kMarch, {*this, &Self::EnterMarch}, {*this, &Self::March}});
//     m_phases->Transition(kMarch);
class SimpleStateMachine : public Component
{
    PLAIN_COMPONENT(SimpleStateMachine)
public:
    // Without an object it gets one of its own.
    static SimpleStateMachine& CreateSSM(Object* object, std::string name);
    static void RemoveSSM(Ref<SimpleStateMachine>& machine);
    void UnloadSelf();

    void AddState(const SimpleState& state);
    const SimpleState* GetState(StateName id) const;

    // Leaves and enters at once, also into the same state again. An unknown name leaves no state.
    void Transition(StateName id);
    bool IsState(StateName id) const { return id && id == State(); }
    StateName State() const { return m_current ? m_current->id : StateName(); }
    const std::string& Name() const { return m_name; }

    void ManualUpdate(); // only while AutoUpdate is off
    std::string GetDisplayText() const;

    bool Lock = false;         // refuses transitions
    double WaitTime = 0;       // seconds until the next update; a transition ends the wait
    bool AutoUpdate = true;    // steps by itself each frame
    bool DedicatedObj = false; // the object was made for this machine

private:
    void Update() override;
    void Step();
    std::string m_name;
    std::deque<SimpleState> m_states; // they stay where they are when more are added
    const SimpleState* m_current = nullptr;
};

} // namespace kelmor
