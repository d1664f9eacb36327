#include "config/SimpleStateMachine.h"

#include "engine/Engine.h"
#include "engine/Find.h"
#include "engine/Log.h"

namespace kelmor
{

SimpleStateMachine& SimpleStateMachine::CreateSSM(Object* object, std::string name)
{
    const bool isDedicated = !object;
    if (isDedicated) object = &Object::Make("SimpleStateMachine: " + name);
    auto& machine = object->Add<SimpleStateMachine>();
    machine.DedicatedObj = isDedicated;
    machine.m_name = std::move(name);
    return machine;
}

void SimpleStateMachine::RemoveSSM(Ref<SimpleStateMachine>& machine)
{
    if (machine) {
        if (machine->DedicatedObj) machine->GetObject().SetParent(nullptr);
        machine->UnloadSelf();
    }
    machine = nullptr;
}

void SimpleStateMachine::UnloadSelf()
{
    if (DedicatedObj)
        GetObject().Destroy();
    else
        Destroy();
}

void SimpleStateMachine::AddState(const SimpleState& state)
{
    if (!state.id)
        LogError("SSM {} state ID is empty", m_name);
    else if (GetState(state.id))
        LogError("SSM {}- Already contains state: {}", m_name, state.id.Text());
    else
        m_states.push_back(state);
}

const SimpleState* SimpleStateMachine::GetState(StateName id) const { return FindIn(m_states, id, &SimpleState::id); }

void SimpleStateMachine::Transition(StateName id)
{
    if (Lock) {
        LogWarning("SSM {} requested transition when state is locked: {}", m_name, id.Text());
        return;
    }
    WaitTime = 0;
    const StateName previous = State();
    if (m_current) {
        try {
            m_current->onExit(id);
        } catch (...) {
            LogFailure(Who());
        }
    }
    m_current = GetState(id);
    if (m_current) m_current->onEntry(previous);
}

void SimpleStateMachine::Update()
{
    if (AutoUpdate) Step();
}

void SimpleStateMachine::ManualUpdate()
{
    if (AutoUpdate)
        LogWarning("SimpleStateMachine: Manual Update called while AutoUpate is still enabled.");
    else
        Step();
}

void SimpleStateMachine::Step()
{
    if (WaitTime > 0) {
        WaitTime -= Clock::Frame();
        if (WaitTime > 0) return;
        WaitTime = 0;
    }
    if (m_current) m_current->onUpdate();
}

std::string SimpleStateMachine::GetDisplayText() const
{
    if (!m_current) return "No Current State";
    return m_current->id.Text() + (WaitTime > 0 ? ":Waiting" : "") + (Lock ? ":Locked" : "");
}

} // namespace kelmor
