#include "app/MainLoop.h"
#include "engine/Web.h"
#include "support/EngineTest.h"
#include "support/RoughServer.h"

#include <thread>

namespace kelmor
{
namespace
{

using MainLoopTest = EngineTest;

TEST_F(MainLoopTest, AStallCostsTheGameAQuarterOfASecond)
{
    StepFrame(1.0 / 60);
    StepFrame(30);
    EXPECT_NEAR(Clock::Game(), 1.0 / 60 + 0.25, 1e-9);
    EXPECT_NEAR(Clock::Real(), 1.0 / 60 + 30, 1e-9);
    EXPECT_EQ(Clock::Frames(), 2u);
}

TEST_F(MainLoopTest, AFasterGameTakesMoreStepsNotLongerOnes)
{
    Clock::SetTimeScale(10);
    StepFrame(1.0 / 60);
    EXPECT_EQ(Clock::Frames(), 5u);
    EXPECT_NEAR(Clock::Game(), 10.0 / 60, 1e-9);
    EXPECT_NEAR(Clock::Real(), 1.0 / 60, 1e-9);
}

class Quitter : public Component
{
    PLAIN_COMPONENT(Quitter)
    void Update() override { Engine::Quit(); }
};

TEST_F(MainLoopTest, EndsWhenTheGameQuits)
{
    Object::Make("quitter").Add<Quitter>();
    RunFast([] { return Clock::Real() > 10; });
    EXPECT_TRUE(Engine::IsQuitting());
    EXPECT_LT(Clock::Real(), 1);
}

TEST_F(MainLoopTest, ClosingTheGameDoesNotWaitForDownloads)
{
    RoughServer server({{"/icons.ab", [](auto& client, auto&) {
                             client.Send("HTTP/1.1 200 OK\r\n\r\nicons");
                             client.Pause(200);
                         }}});
    const WebRequest update = Fetch(server.Address("/icons.ab"));
    while (update.Received() == 0) std::this_thread::yield();
    FinishSaving();
    EXPECT_FALSE(update.IsDone());
}

} // namespace
} // namespace kelmor
