#include "config/SimpleStateMachine.h"
#include "engine/Engine.h"

#include <gtest/gtest.h>

namespace kelmor
{
namespace
{

struct StateMachine : testing::Test
{
    StateMachine()
    {
        Engine::Begin();
        machine = SimpleStateMachine::CreateSSM(nullptr, "Army");
        std::string* const out = &told;
        const auto add = [&](const char* name) {
            machine->AddState({name, [out](StateName from) { *out += "+" + from.Text(); }, [out] { *out += "."; },
                               [out](StateName to) { *out += "-" + to.Text(); }});
        };
        add("Idle");
        add("March");
    }
    std::string Take() { return std::exchange(told, {}); }

    std::string told;
    Ref<SimpleStateMachine> machine;
};

TEST_F(StateMachine, EntersUpdatesAndLeaves)
{
    Engine::Step(0.1);
    EXPECT_EQ(Take(), "");
    machine->Transition("Idle");
    EXPECT_EQ(Take(), "+");
    Engine::Step(0.1);
    machine->Transition("March");
    EXPECT_EQ(Take(), ".-March+Idle");
    machine->Transition("March");
    EXPECT_EQ(Take(), "-March+March");
    machine->Transition("Nowhere");
    EXPECT_EQ(Take(), "-Nowhere");
    EXPECT_FALSE(machine->State());
    EXPECT_EQ(machine->GetDisplayText(), "No Current State");
}

TEST_F(StateMachine, WaitsAndRefusesWhileLocked)
{
    machine->Transition("Idle");
    Take();
    machine->WaitTime = 0.5;
    machine->Lock = true;
    machine->Transition("March");
    EXPECT_EQ(machine->GetDisplayText(), "Idle:Waiting:Locked");
    Engine::Step(0.2);
    Engine::Step(0.2);
    EXPECT_EQ(Take(), "");
    Engine::Step(0.2);
    EXPECT_EQ(Take(), ".");

    machine->WaitTime = 5;
    machine->Lock = false;
    machine->Transition("March");
    EXPECT_EQ(machine->WaitTime, 0);
}

TEST_F(StateMachine, KeepsTheFirstOfTwoStatesAndIsSteppedByHandOnlyWithoutItsOwnUpdate)
{
    machine->AddState({"Idle", [](StateName) { FAIL(); }});
    machine->AddState({""});
    machine->Transition("Idle");
    Take();
    machine->ManualUpdate();
    EXPECT_EQ(Take(), "");
    machine->AutoUpdate = false;
    machine->ManualUpdate();
    Engine::Step(0.1);
    EXPECT_EQ(Take(), ".");
}

TEST_F(StateMachine, RemovesItsOwnObjectButNotAnothers)
{
    Ref<Object> own = machine->GetObject();
    SimpleStateMachine::RemoveSSM(machine);
    Ref<Object> host = Object::Make("host");
    Ref<SimpleStateMachine> guest = SimpleStateMachine::CreateSSM(host.Get(), "guest");
    SimpleStateMachine::RemoveSSM(guest);
    Engine::Step(0.1);
    EXPECT_FALSE(own);
    EXPECT_TRUE(host);
    EXPECT_EQ(host->Get<SimpleStateMachine>(), nullptr);
}

} // namespace
} // namespace kelmor
