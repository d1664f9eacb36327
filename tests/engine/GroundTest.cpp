/*
 * Drives components, messages, processes, events and singletons through the engine a frame at a
 * time and checks what happens and in which order. Witness methods append lines of object name and
 * word to the shared s_story; a test acts, steps the engine, then compares the list with what
 * Story() hands out. Since Story() also empties the list, a bare call drops the lines of the setup
 * before the part that counts. Grandchild and Manager serve the tests of type descriptions and of
 * singletons.
 */
#include "engine/Guard.h"
#include "engine/Process.h"
#include "engine/RealLater.h"
#include "engine/Singleton.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

std::vector<std::string> s_story;
Message<int> Tab_{"Tab"};
// Has the same name as Tab_ but carries text. A handler registered for the int message must not
// receive it, so name and payload type together decide who listens.
Message<std::string> TabText_{"Tab"};
Message<> Ping_{"Ping"};

class Witness : public Component
{
    COMPONENT(Witness)
    void Created() override { Tell("created"); }
    void Enabled() override { Tell("enabled"); }
    void Disabled() override { Tell("disabled"); }
    void Started() override { Tell("started"); }
    void Update() override
    {
        // Only the first update is told, or the story would grow with each frame. The count goes
        // on, and UntilUpdated depends on it.
        if (updates++ == 0) Tell("updated");
    }
    void Destroyed() override { Tell("destroyed"); }
    void Refresh() { Tell("refreshed"); }
    void OnTab(int tab) { Tell("tab " + std::to_string(tab)); }
    void OnPing()
    {
        Tell("ping");
        if (hides) GetObject().SetActive(false);
    }
    void Tell(const std::string& what) { s_story.push_back(GetObject().Name() + " " + what); }

    Process Sleep(double seconds)
    {
        // The guard lives in the coroutine's frame, so "put back" is told when the body ends and
        // also when the process is stopped in the middle of its wait. In the second case "woke" is
        // missing.
        const Guard guard = [this] { Tell("put back"); };
        Tell("sleeps");
        co_await Seconds(seconds);
        Tell("woke");
    }
    Process Twice()
    {
        co_await Sleep(0.1);
        Tell("between");
        co_await Sleep(0.1);
    }
    Task<int> Ask(int value)
    {
        // Suspends once, so each Ask costs its caller one frame.
        co_await NextFrame();
        co_return value * 2;
    }
    Process Sum()
    {
        // Ask(1) gives 2 and Ask(2) gives 4, so the sum is 6 after two frames.
        const int a = co_await Ask(1);
        const int b = co_await Ask(a);
        Tell("sum " + std::to_string(a + b));
    }
    Process AwaitOutcome(Outcome<int> outcome) { Tell("got " + std::to_string(co_await outcome)); }
    Process EndOwner()
    {
        // Destroys the owner of the very process that is running. The body goes on to its next
        // co_await and is not resumed from there, so code in between still runs on a destroyed
        // component.
        GetObject().DestroyNow();
        Tell("runs on");
        co_await NextFrame();
        Tell("never");
    }
    Process WaitFor(Process other)
    {
        co_await other;
        Tell("other ended");
    }
    Process UntilUpdated(int count)
    {
        // The condition is looked at again as frames pass; count is captured by value and so stays
        // what it was at the call.
        co_await Until([this, count] { return updates >= count; });
        Tell("updated " + std::to_string(count));
    }

    int updates = 0;
    bool hides = false;
};
void Witness::Describe(Type<Self>& type)
{
    type.On(Tab_, &Self::OnTab);
    type.On(Ping_, &Self::OnPing);
    type.Fields<&Self::updates, &Self::hides>();
}

class Grandchild : public Witness
{
    // Nothing here assigns title. Parts in Describe has it filled with the Witness on an object
    // named like the field.
    COMPONENT(Grandchild)
    Ref<Witness> title;
};
void Grandchild::Describe(Type<Self>& type) { type.Parts<&Self::title>(); }

class GroundTest : public EngineTest
{
protected:
    // s_story outlives a single test, so lines left by the one before have to go first.
    GroundTest() { s_story.clear(); }
    static std::vector<std::string> Story() { return std::exchange(s_story, {}); }
    using Lines = std::vector<std::string>;
};

TEST_F(GroundTest, SettersComeBeforeCreatedAndDelayedCallsInTheNextFrame)
{
    // While the parent is inactive, neither it nor the child added below gets any callback;
    // "created" waits for the activation.
    Object& parent = Object::MakeInactive("parent");
    auto& witness = parent.Add<Witness>();
    Object::Make("child", &parent).Add<Witness>();
    witness.Later(0, &Witness::Refresh);
    EXPECT_TRUE(Story().empty());

    parent.SetActive(true);
    // Each stage runs through the whole tree, parent first, before the next stage begins. The
    // delayed call comes last in the frame, after the updates.
    EXPECT_EQ(Story(), (Lines{"parent created", "child created", "parent enabled", "child enabled"}));
    Frame();
    EXPECT_EQ(Story(), (Lines{"parent started", "child started", "parent updated", "child updated", "parent refreshed"}));

    witness.Later(0, &Witness::Refresh);
    witness.Later(5, &Witness::Refresh);
    // One Cancel takes away both waiting calls of the method, the immediate one and the one due in
    // five seconds.
    witness.Cancel(&Witness::Refresh);
    EXPECT_FALSE(witness.IsPending(&Witness::Refresh));
    Clock::SetTimeScale(0);
    parent.SetActive(false);
    witness.Later(0, &Witness::Refresh);
    Story();
    Frame();
    EXPECT_EQ(Story(), Lines{"parent refreshed"}); // hidden and paused
}

TEST_F(GroundTest, RealTimePassesWhileTheGameIsPaused)
{
    auto& witness = Object::Make("it").Add<Witness>();
    Frame();
    Clock::SetTimeScale(0);
    Story();
    // The second argument of Step is what counts here: 4 is short of the 5 seconds, while the next
    // step passes them even with 0 as its first argument.
    RealLater(witness, 5, &Witness::Refresh);
    Engine::Step(1, 4);
    EXPECT_TRUE(Story().empty());
    Engine::Step(0, 3600); // in the background
    EXPECT_EQ(Story(), Lines{"it refreshed"});
    EXPECT_FALSE(witness.IsPending(&Witness::Refresh));

    RealLater(witness, 5, &Witness::Refresh);
    witness.Cancel(&Witness::Refresh);
    // Neither a cancelled call nor one whose component has been destroyed may arrive once the 5
    // seconds are over.
    RealLater(Object::Make("gone").Add<Witness>(), 5, &Witness::Refresh);
    Object::Find("gone")->DestroyNow();
    Story();
    Engine::Step(0, 6);
    EXPECT_TRUE(Story().empty());
}

TEST_F(GroundTest, DestroyWaitsDestroyNowDoesNot)
{
    Object& parent = Object::Make("parent");
    Object& first = Object::Make("first", &parent);
    Ref<Witness> witness = first.Add<Witness>();
    first.Destroy();
    // Until the next frame a destroyed object is half gone: references and the parent's list still
    // hold it, but Find no longer does.
    EXPECT_TRUE(witness);
    EXPECT_EQ(Object::Find("first"), nullptr);
    EXPECT_EQ(parent.Children().size(), 1u);
    Frame();
    EXPECT_FALSE(witness);
    EXPECT_TRUE(parent.Children().empty());
    EXPECT_THROW(witness->Refresh(), DeadReference);

    Story();
    Object::Make("a", &parent).Add<Witness>();
    Object::Make("b", &parent).Add<Witness>();
    Story();
    parent.ClearChildren();
    // ClearChildren works at once and from the last child to the first, and each child is disabled
    // before it is destroyed.
    EXPECT_EQ(Story(), (Lines{"b disabled", "b destroyed", "a disabled", "a destroyed"}));
    EXPECT_TRUE(parent.Children().empty());

    Object& other = Object::Make("other");
    parent.DestroyNow(); // running methods can't add anything to it any more
    EXPECT_THROW(Object::Make("late", &parent), DeadReference);
    EXPECT_THROW(other.SetParent(&parent), DeadReference);
    // With the dead object as the one to be moved there is no exception; the call just has no
    // effect on other.
    parent.SetParent(&other);
    EXPECT_TRUE(other.Children().empty());
}

TEST_F(GroundTest, MessagesGoUpPastTheHidden)
{
    Object& screen = Object::Make("screen");
    Object& panel = Object::Make("panel", &screen);
    Object& cell = Object::Make("cell", &panel);
    screen.Add<Witness>();
    panel.Add<Witness>();
    auto& sender = cell.Add<Witness>();
    Story();
    // The way up begins at the sender's own object, so the cell hears its own message first.
    sender.SendUp(Tab_, 3);
    sender.SendUp(TabText_, "nobody");
    EXPECT_EQ(Story(), (Lines{"cell tab 3", "panel tab 3", "screen tab 3"}));

    sender.hides = true; // a line that has just hidden itself still reaches its panel
    sender.SendUp(Ping_);
    EXPECT_EQ(Story(), (Lines{"cell ping", "cell disabled", "panel ping", "screen ping"}));
}

TEST_F(GroundTest, ProcessesEndWithTheirOwnerAndWhenItIsHidden)
{
    auto& witness = Object::Make("w").Add<Witness>();
    Frame();
    Story();
    const Process asleep = witness.Sleep(0.5);
    // A process runs at its call up to the first wait, before any frame has passed.
    EXPECT_EQ(Story(), Lines{"w sleeps"});
    Run(0.4);
    EXPECT_TRUE(asleep.IsRunning());
    witness.GetObject().SetActive(false);
    // Hiding ends the processes before Disabled is called, so a guard can still undo its work on
    // an enabled component.
    EXPECT_EQ(Story(), (Lines{"w put back", "w disabled"}));
    // On a hidden object the body doesn't even begin: no "sleeps" is told.
    EXPECT_FALSE(witness.Sleep(1).IsRunning());
    EXPECT_TRUE(Story().empty());
    witness.GetObject().SetActive(true);

    Story();
    witness.Twice();
    Run(0.3);
    // The inner guard runs before the outer process goes on, hence "put back" ahead of "between".
    EXPECT_EQ(Story(), (Lines{"w sleeps", "w woke", "w put back", "w between", "w sleeps", "w woke", "w put back"}));

    witness.Sleep(0.01);
    Engine::Post([&witness] { witness.Sleep(-1); }); // a process that ends before it begins doesn't delay others
    Story();
    Frame();
    EXPECT_EQ(Story(), (Lines{"w sleeps", "w woke", "w put back"}));
    Frame();
    EXPECT_EQ(Story(), (Lines{"w woke", "w put back"}));

    Process twice = witness.Twice();
    Story();
    twice.Stop(); // the part ends with the whole
    EXPECT_EQ(Story(), Lines{"w put back"});

    Process other = witness.Sleep(9);
    witness.WaitFor(other);
    Story();
    // A stopped process counts as ended for those who wait for it, just like one that ran to its
    // end.
    other.Stop();
    Frame();
    EXPECT_EQ(Story(), (Lines{"w put back", "w other ended"}));

    witness.EndOwner();
    Frame();
    // Disabled and Destroyed run inside DestroyNow, before the process tells its next line.
    EXPECT_EQ(Story(), (Lines{"w disabled", "w destroyed", "w runs on"}));
    EXPECT_EQ(Object::Count(), 0u);
}

TEST_F(GroundTest, TasksAndOutcomes)
{
    auto& witness = Object::Make("w").Add<Witness>();
    Frame();
    Story();
    witness.Sum();
    Frame();
    Frame();
    EXPECT_EQ(Story(), Lines{"w sum 6"});
    {
        // The end of this block matters: dropped is destroyed unresolved, and its waiter gets the
        // default 0 instead of waiting for good. Of the two results given to resolver the first
        // one holds.
        Resolver<int> resolver, dropped;
        witness.AwaitOutcome(resolver.GetOutcome());
        witness.AwaitOutcome(dropped.GetOutcome());
        resolver.Resolve(7);
        resolver.Resolve(8);
    }
    Frame();
    EXPECT_EQ(Story(), (Lines{"w got 7", "w got 0"}));
    witness.UntilUpdated(witness.updates + 2);
    Frame();
    EXPECT_TRUE(Story().empty());
    Frame();
    EXPECT_EQ(Story().size(), 1u);
}

TEST_F(GroundTest, EventsHoldASnapshotOfLiveListeners)
{
    auto& a = Object::Make("a").Add<Witness>();
    auto& b = Object::Make("b").Add<Witness>();
    Event<int> event;
    a.On(event, &Witness::OnTab);
    // Adding the same method of the same component twice still gives one call.
    a.On(event, &Witness::OnTab);
    b.On(event, &Witness::Refresh);
    Story();
    event(1);
    EXPECT_EQ(Story(), (Lines{"a tab 1", "b refreshed"}));

    struct
    {
        Event<int>& event;
        Witness& b;
    } both{event, b};
    Event<int> order;
    // Takes b's listener off the other event. The handler after it throws, which is logged as one
    // exception and doesn't keep the third from being called.
    order.Add([&both] { both.b.Off(both.event, &Witness::Refresh); });
    order.Add([] { throw std::runtime_error("a stranger's fault"); });
    order.Add([](int value) { s_story.push_back("last " + std::to_string(value)); });
    order(2);
    EXPECT_EQ(Story(), Lines{"last 2"});
    EXPECT_EQ(Count(LogKind::Exception), 1);
    a.GetObject().DestroyNow();
    Story();
    event(3);
    EXPECT_TRUE(Story().empty());
    // b was taken off above and a was destroyed, so the event has let go of both without an Off
    // for a.
    EXPECT_FALSE(event.HasHandlers());
}

TEST_F(GroundTest, ADescriptionHoldsItsBases)
{
    auto& component = Object::Make("g").Add<Grandchild>();
    const TypeInfo& type = component.GetType();
    EXPECT_EQ(type.name, "Grandchild");
    EXPECT_EQ(type.parent, &TypeOf<Witness>());
    EXPECT_TRUE(type.Is(TypeOf<Witness>()));
    ASSERT_NE(type.Field("updates"), nullptr);
    // Both handlers and the field "updates" come from Witness; Grandchild describes only its part.
    EXPECT_EQ(type.handlers.size(), 2u);
    EXPECT_EQ(component.title->GetObject().Name(), "title");
    EXPECT_EQ(FindType("Grandchild"), &type);
}

class Manager : public Singleton<Manager>
{
    PLAIN_COMPONENT(Manager)
};

TEST_F(GroundTest, ASingletonIsMadeAnewAfterItsEnd)
{
    EXPECT_FALSE(Manager::Exists());
    Ref<Manager> first = Manager::Instance();
    first->GetObject().Destroy();
    EXPECT_FALSE(Manager::Exists());
    // The old manager waits for the end of its Destroy but no longer counts, so Instance makes a
    // second one beside it. The frame then removes the old one and must leave the new one
    // registered.
    EXPECT_NE(&Manager::Instance(), first.Get());
    Frame();
    EXPECT_TRUE(Manager::Exists());
}

} // namespace
} // namespace kelmor
