#include "core/Restart.h"
#include "BootTest.h"
#include "core/GameCore.h"
#include "player/PlayerMgr.h"

namespace kelmor
{
namespace
{

class RestartTest : public BootTest
{
protected:
    RestartTest()
    {
        settings = {{"AssetServer", ""}, {"AssetVersionServer", ""}};
        Start();
        EXPECT_TRUE(Reach("Manor"));
    }
    // The session's own object.
    [[nodiscard]] testing::AssertionResult ReachRestart(double atMost)
    {
        const Ref<GameCore> core(GameCore::Instance());
        return Wait("the restart", [&] { return !core; }, atMost);
    }
};

TEST_F(RestartTest, LeavesNothingBehind)
{
    Run(1);
    const std::size_t objects = Object::Count();
    for (int i = 0; i < 5; ++i) {
        GameCore::Pause();
        kelmor::Restart("test");
        ASSERT_TRUE(ReachRestart(1));
        EXPECT_EQ(PlayerMgr::GetLocalPlayer(), nullptr);
        ASSERT_TRUE(Reach("Manor"));
        Run(1);
        EXPECT_EQ(Object::Count(), objects);
        EXPECT_EQ(Clock::TimeScale(), 1);
    }
    EXPECT_EQ(Count(LogKind::Exception), 0) << WholeLog();
}

TEST_F(RestartTest, TheEarliestRequestCountsAndWhoIsBusyHoldsItBack)
{
    kelmor::Restart("late", 10);
    Run(2);
    EXPECT_TRUE(GameCore::Exists());
    kelmor::Restart("now");
    kelmor::Restart("later still", 20);
    {
        const RestartHold busy;
        Run(3);
        EXPECT_TRUE(IsRestarting());
        EXPECT_TRUE(GameCore::Exists());
    }
    EXPECT_TRUE(ReachRestart(0.1));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_FALSE(IsRestarting());
}

TEST_F(RestartTest, ComesAfterALongTimeAway)
{
    for (const double seconds : {899.0, 901.0}) {
        Engine::Pause();
        Engine::Step(0, seconds);
        Engine::Resume();
        EXPECT_EQ(IsRestarting(), seconds > 900);
    }
    EXPECT_TRUE(ReachRestart(1));
    EXPECT_TRUE(Reach("Manor"));
}

} // namespace
} // namespace kelmor
