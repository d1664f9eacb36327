/*
 * Checks a state machine on a small login example: which steps a trigger runs, in which order, and
 * what is refused. Client builds the table of states in its constructor, and its callbacks write
 * to story, which the tests compare after firing triggers. With skips set, a callback fires a
 * further trigger while the first transition is still under way.
 */
#include "engine/StateMachine.h"

#include <gtest/gtest.h>

namespace kelmor
{
namespace
{
enum class State
{
    Init,
    Login,
    Retry,
    Idle
};
enum class Trigger
{
    Start,
    Redirect,
    Error,
    Success,
    Skip
};

struct Client
{
    using Machine = StateMachine<State, Trigger, Client>;
    std::vector<std::string> story;
    Machine machine{*this, State::Init};
    bool skips = false;

    Client()
    {
        machine.In(State::Init).To(Trigger::Start, State::Login).Leave([](Client& self) {
            self.story.push_back("leave Init");
        });
        // Again leaves and re-enters the same state, so both callbacks run. Ignore, used for Retry
        // below, accepts the trigger and does nothing.
        machine.In(State::Login)
            .To(Trigger::Success, State::Idle)
            .To(Trigger::Skip, State::Idle)
            .To(Trigger::Error, State::Retry)
            .Again(Trigger::Redirect)
            .Enter(&Client::EnterLogin)
            .Leave(&Client::LeaveLogin);
        machine.In(State::Retry).Ignore(Trigger::Error);
        // The callback tied to Skip runs only for that trigger, and after the general one,
        // although it is registered first.
        machine.In(State::Idle).Enter(Trigger::Skip, &Client::EnterIdleSkipped).Enter(&Client::EnterIdle);
    }
    void EnterLogin(const Machine::Transition& transition)
    {
        story.push_back("enter Login from " + EnumName(transition.source) + " by " + EnumName(transition.trigger));
        if (!skips) return;
        // The nested transition is complete when Fire returns: Login has been left and Idle
        // entered. The rest of this method then runs with Idle as the current state.
        machine.Fire(Trigger::Skip);
        story.push_back("outer step runs on in " + EnumName(machine.Current()));
    }
    void LeaveLogin(const Machine::Transition& transition)
    {
        story.push_back("leave Login to " + EnumName(transition.destination));
    }
    void EnterIdle() { story.push_back("enter Idle"); }
    void EnterIdleSkipped() { story.push_back("enter Idle skipped"); }
};
using Story = std::vector<std::string>;

TEST(StateMachine, RunsTheStepsOfATransition)
{
    Client client;
    client.machine.Fire(Trigger::Start);
    client.machine.Fire(Trigger::Redirect);
    client.machine.Fire(Trigger::Success);
    EXPECT_EQ(client.story, (Story{"leave Init", "enter Login from Init by Start", "leave Login to Login",
                                   "enter Login from Login by Redirect", "leave Login to Idle", "enter Idle"}));
}

TEST(StateMachine, ANestedTriggerActsAtOnce)
{
    Client client;
    client.skips = true;
    client.machine.Fire(Trigger::Start);
    EXPECT_EQ(client.story, (Story{"leave Init", "enter Login from Init by Start", "leave Login to Idle", "enter Idle",
                                   "enter Idle skipped", "outer step runs on in Idle"}));
}

TEST(StateMachine, RefusesWhatAStateDoesntList)
{
    Client client;
    EXPECT_FALSE(client.machine.CanFire(Trigger::Error));
    // The refusal comes before any step, so the state stays Init and not even the Leave callback
    // has run.
    EXPECT_THROW(client.machine.Fire(Trigger::Error), std::logic_error);
    EXPECT_EQ(client.machine.Current(), State::Init);
    EXPECT_TRUE(client.story.empty());

    client.machine.Fire(Trigger::Start);
    client.machine.Fire(Trigger::Error);
    client.story.clear();
    // An ignored trigger counts as one that can be fired, though it changes neither state nor
    // story.
    EXPECT_TRUE(client.machine.CanFire(Trigger::Error));
    client.machine.Fire(Trigger::Error);
    EXPECT_EQ(client.machine.Current(), State::Retry);
    EXPECT_TRUE(client.story.empty());
    // A trigger can have only one rule in a state; a second one is refused when the table is
    // built, not when it fires.
    EXPECT_THROW(client.machine.In(State::Retry).To(Trigger::Error, State::Idle), std::logic_error);
}
} // namespace
} // namespace kelmor
