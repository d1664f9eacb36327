#include "config/SimpleStateMachine.h"

#include "config/TextMap.h"
#include "engine/Engine.h"
#include "engine/Log.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

namespace kelmor
{
namespace
{
// Names are for the log and last as long as the program.
struct Names
{
    std::deque<std::string> texts{std::string()};
    TextMap<std::uint16_t> numbers{{std::string(), 0}};
};
Names& AllNames()
{
    static Names names;
    return names;
}
} // namespace

StateName::StateName(std::string_view text)
{
    Names& names = AllNames();
    const auto known = names.numbers.find(text);
    if (known != names.numbers.end()) {
        m_number = known->second;
        return;
    }
    if (names.texts.size() > std::numeric_limits<std::uint16_t>::max()) throw std::length_error("too many names of states");
    m_number = static_cast<std::uint16_t>(names.texts.size());
    names.texts.emplace_back(text);
    names.numbers.emplace(text, m_number);
}

const std::string& StateName::Text() const { return AllNames().texts[m_number]; }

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

const SimpleState* SimpleStateMachine::GetState(StateName id) const
{
    const auto found = std::ranges::find(m_states, id, &SimpleState::id);
    return found == m_states.end() ? nullptr : &*found;
}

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
