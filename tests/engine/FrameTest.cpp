#include "engine/Process.h"
#include "engine/Singleton.h"
#include "support/EngineTest.h"

namespace kelmor
{
namespace
{

std::vector<std::string> s_story;
bool s_tells = false; // what is added to the frame runs in all other tests, too

template <FrameStep step>
void TellStep()
{
    static constexpr const char* kNames[] = {"background", "scenes",    "input",  "physics",
                                             "tweens",     "animation", "layout", "draw"};
    if (s_tells) s_story.emplace_back(kNames[static_cast<int>(step)]);
}

class Teller : public Component
{
    PLAIN_COMPONENT(Teller)
    void Tell(const char* what) const { s_story.push_back(GetObject().Name() + " " + what); }

    void Started() override { Tell("started"); }
    void PhysicsStep() override { Tell("physics step"); }
    void Update() override { Tell("update"); }
    void LateUpdate() override { Tell("late update"); }
    void Destroyed() override { Tell("destroyed"); }
    void AppPaused() override { Tell("paused"); }
    void Quit() override { Tell("quit"); }
    void Delayed() { Tell("delayed call"); }

    Process WaitForFrames()
    {
        co_await NextFrame();
        Tell("process");
        co_await EndOfFrame();
        Tell("end of frame");
    }
    Process WaitForTime(double game, double real)
    {
        co_await RealSeconds(real);
        Tell("real time");
        co_await Seconds(game);
        Tell("game time");
    }
    Process WaitForOther(Process other)
    {
        co_await other;
        Tell("other ended");
    }
};

// Creates another component in its update and destroys itself.
class Parent : public Teller
{
    PLAIN_COMPONENT(Parent)
    void Update() override
    {
        Teller& child = Object::Make("child").Add<Teller>();
        child.Later(0, &Teller::Delayed);
        child.WaitForFrames();
        GetObject().Destroy();
    }
};

class FrameTest : public EngineTest
{
protected:
    FrameTest() { s_story.clear(); }
    ~FrameTest() override { s_tells = false; }
    static std::vector<std::string> Story() { return std::exchange(s_story, {}); }
    using Lines = std::vector<std::string>;
};

TEST_F(FrameTest, EverythingHasItsTurn)
{
    Engine::AddToFrame(FrameStep::Draw, &TellStep<FrameStep::Draw>);
    Engine::AddToFrame(FrameStep::Layout, &TellStep<FrameStep::Layout>);
    Engine::AddToFrame(FrameStep::Animation, &TellStep<FrameStep::Animation>);
    Engine::AddToFrame(FrameStep::Tweens, &TellStep<FrameStep::Tweens>);
    Engine::AddToFrame(FrameStep::Physics, &TellStep<FrameStep::Physics>);
    Engine::AddToFrame(FrameStep::Input, &TellStep<FrameStep::Input>);
    Engine::AddToFrame(FrameStep::Scenes, &TellStep<FrameStep::Scenes>);
    Engine::AddToFrame(FrameStep::Background, &TellStep<FrameStep::Background>);

    Teller& a = Object::Make("a").Add<Teller>();
    a.WaitForFrames();
    a.Later(0, &Teller::Delayed);
    Object::Make("parent").Add<Parent>();
    s_tells = true;
    Frame(0.05);
    EXPECT_EQ(Story(), (Lines{
                           "background",
                           "scenes",
                           "input",
                           "a started",
                           "parent started", // what is new
                           "a physics step",
                           "parent physics step",
                           "physics", // each 0.02 s
                           "a physics step",
                           "parent physics step",
                           "physics", //
                           "a update",
                           "a process",
                           "a delayed call", //
                           "tweens",
                           "animation",
                           "a late update",
                           "parent late update", //
                           "parent destroyed",
                           "layout",
                           "draw",
                           "a end of frame", //
                       }));
    a.GetObject().DestroyNow();
    Story();
    Frame(0.001);
    EXPECT_EQ(Story(),
              (Lines{"background", "scenes", "input", "child started", "child update", "child process", "child delayed call",
                     "tweens", "animation", "child late update", "layout", "draw", "child end of frame"}));
}

TEST_F(FrameTest, WaitsFollowTheirClock)
{
    Teller& a = Object::Make("a").Add<Teller>();
    Teller& b = Object::Make("b").Add<Teller>();
    a.WaitForTime(0.5, 0.5);
    b.WaitForOther(Object::Make("c").Add<Teller>().WaitForTime(1, 1));
    Clock::SetTimeScale(0);
    Run(0);
    for (int i = 0; i < 60; ++i) Frame();
    const auto told = [](const char* what) { return std::ranges::count(s_story, what); };
    EXPECT_EQ(told("a real time"), 1);
    EXPECT_EQ(told("a game time"), 0) << "the game is paused";
    Clock::SetTimeScale(2);
    for (int i = 0; i < 16; ++i) Frame();
    EXPECT_EQ(told("a game time"), 1);

    EXPECT_EQ(told("b other ended"), 0);
    Object::Find("c")->Destroy();
    Frame();
    Frame();
    EXPECT_EQ(told("b other ended"), 1) << "nobody waits for what has lost its owner";
}

// Throws in all callbacks.
class Clumsy : public Component
{
    COMPONENT(Clumsy)
    [[noreturn]] static void Fail() { throw std::runtime_error("oops"); }
    void Created() override { Fail(); }
    void Enabled() override { Fail(); }
    void Disabled() override { Fail(); }
    void Started() override { Fail(); }
    void PhysicsStep() override { Fail(); }
    void Update() override { Fail(); }
    void LateUpdate() override { Fail(); }
    void Destroyed() override { Fail(); }
    void OnPing() { Fail(); }
    void Delayed() { Fail(); }
    Process Run()
    {
        co_await NextFrame();
        Fail();
    }
    Process Test()
    {
        co_await Until([this] {
            if (GetObject().IsActive() && Clock::Frames() > 0) Fail();
            return false;
        });
    }
};
Message<> Ping_{"Ping"};
void Clumsy::Describe(Type<Self>& type) { type.On(Ping_, &Self::OnPing); }

TEST_F(FrameTest, AFailureEndsOnlyItsOwnCall)
{
    Object& object = Object::Make("both");
    Clumsy& clumsy = object.Add<Clumsy>();
    Teller& teller = object.Add<Teller>();
    clumsy.Run();
    clumsy.Test();
    clumsy.Later(0, &Clumsy::Delayed);
    teller.Later(0, &Teller::Delayed);
    teller.WaitForFrames();
    clumsy.Tell(Ping_);
    Frame(0.02);
    object.DestroyNow();
    EXPECT_EQ(Story(), (Lines{"both started", "both physics step", "both update", "both process", "both delayed call",
                              "both late update", "both end of frame", "both destroyed"}));
    EXPECT_EQ(Count(LogKind::Exception), 12);
    for (const LogEntry& entry : log) EXPECT_TRUE(entry.text.starts_with("Clumsy on 'both'")) << entry.text;
}

TEST_F(FrameTest, AllAreToldInOrderOfCreation)
{
    Object& first = Object::Make("first");
    Object::Make("second").Add<Teller>();
    first.Add<Teller>();
    Object::MakeInactive("hidden").Add<Teller>();
    Engine::Pause();
    EXPECT_EQ(Story(), (Lines{"second paused", "first paused"}));
    Engine::Quit();
    EXPECT_EQ(Story(), (Lines{"second quit", "first quit", "second destroyed", "first destroyed"}));
}

// Managers that need each other to the last.
class Ping : public Singleton<Ping>
{
    PLAIN_COMPONENT(Ping)
    void Destroyed() override;
};
class Pong : public Singleton<Pong>
{
    PLAIN_COMPONENT(Pong)
    void Destroyed() override
    {
        EXPECT_TRUE(Engine::IsQuitting());
        Ping::Instance();
        Engine::Quit();
    }
};
void Ping::Destroyed() { Pong::Instance(); }

// Pictures and shadows are cached until an object moves.
TEST_F(FrameTest, WhoIsToldToStandWhereHeStandsHasntMoved)
{
    Object &army = Object::Make("army"), &soldier = Object::Make("soldier", &army);
    const auto moves = [&](const auto& order) {
        const std::uint32_t before = soldier.Moves();
        order();
        return soldier.Moves() != before;
    };
    const auto stand = [&] { army.SetPosition({1, 2, 3}); };
    const auto turn = [&] { army.SetLocalRotation({0, 0, 1, 0}); };
    EXPECT_TRUE(moves(stand));
    EXPECT_FALSE(moves(stand));
    EXPECT_TRUE(moves(turn));
    EXPECT_FALSE(moves(turn));
    EXPECT_EQ(soldier.Position(), Vec3(1, 2, 3));
}

TEST_F(FrameTest, QuittingComesToAnEnd)
{
    Ping::Instance();
    Pong::Instance();
    Engine::Quit();
    EXPECT_EQ(Object::Count(), 0u);
    EXPECT_FALSE(Ping::Exists());
}

} // namespace
} // namespace kelmor
