#include "PracticeClient.h"
#include "proto/practice.pb.h"
#include "server/Time.h"
#include "server/World.h"

// The server's clock beside the machine's, which the user may set at any time.
namespace kelmor::practice
{

namespace
{

class ServerClockTest : public ServerTest
{
protected:
    static constexpr int kHour = 3600, kDay = 24 * kHour;

    void Start()
    {
        living.reset();
        living = std::make_unique<PracticeServer>(Options{.data = folder.path + "/living", .lives = true});
    }
    // The server's time and the giant's start when somebody asks after so many seconds.
    std::pair<int, int> After(int seconds)
    {
        WallClock::s_ahead += seconds;
        std::pair<int, int> seen;
        living->With("ansa", [&](Player& player) { seen = {Now(), player.World().Get<StandingBoss>().start}; });
        return seen;
    }
    static int Lead() { return Now() - static_cast<int>(std::time(nullptr) + WallClock::s_ahead); }

    std::unique_ptr<PracticeServer> living;
};

TEST_F(ServerClockTest, GoesOnWhenTheMachinesGoesBack)
{
    Start();
    After(0);
    const auto [late, last] = After(7 * kDay);
    auto [now, giant] = After(-7 * kDay);
    EXPECT_GE(now, late - 60);
    EXPECT_EQ(giant, last);
    for (int times = 0; times < 5; ++times) {
        const auto [then, next] = After(kHour / 2);
        EXPECT_NEAR(then - now, kHour / 2, 60);
        now = then;
        giant = next;
    }
    EXPECT_GT(giant, last) << "the next giant has come";

    Start(); // the lead is stored
    EXPECT_GE(After(0).first, now - 60);
    for (int day = 0; Lead() > 0; ++day) { // the player comes each day
        ASSERT_LT(day, 16);
        const int then = After(kDay).first;
        EXPECT_GT(then, now);
        now = then;
    }
}

} // namespace

} // namespace kelmor::practice
