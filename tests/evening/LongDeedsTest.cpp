#include "Deeds.h"

#include "collection/heroes/HeroRows.h"
#include "net/KNetworkClient.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"

namespace kelmor
{
using namespace proto;

namespace
{

// A player of several weeks does each activity once. The sheets define the conditions besides the level.
//     build/play/test_evening --gtest_filter='LongDeeds*Shops*'
class LongDeedsTest : public DeedsTest
{
protected:
    LongDeedsTest() : DeedsTest(1)
    {
        settings["TutorialEnabled"] = "false";
        server.With("player", [](practice::Player& player) {
            MsgPlayerDataRsp& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.level = kLevel;
            data.hasSetName = true;
            data.name = "Ansa";
            data.heroInfo.clear();
            for (int number = 1; number <= 12; ++number) {
                MemHero hero = NewHero(fmt::format("HC{:03}", number), 2);
                hero.level = kLevel;
                for (std::int32_t& ability : hero.abilityLevels)
                    if (ability > 0) ability = kLevel;
                data.heroInfo.push_back({.heroInfo = std::move(hero)});
            }
            for (int chapter = 1; chapter <= 3; ++chapter)
                for (int node = 1; node <= 7; ++node)
                    data.campaignHistory.push_back({.name = fmt::format("C{}_E{}_Normal", chapter, node), .score = 90});
            for (int node = 1; node <= 4; ++node)
                data.campaignHistory.push_back({.name = fmt::format("C1_E{}_Elite", node), .score = 90});
            for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
            Did(player, {.kind = GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E7_Normal", .count = 90});
            player.Give({{.thing = GameGoldCurrency, .count = 50'000},
                         {.thing = GamePvpCurrency, .count = 500},
                         {.thing = GameAllianceCurrency, .count = 500},
                         {.thing = GameTocCurrency, .count = 500},
                         {.thing = GameSiegeCurrency, .count = 500},
                         {.thing = GameAutoChessCurrency, .count = 500},
                         {.thing = GameAbilityCurrency, .count = 5'000},
                         {.thing = GameFoodCurrency, .count = 200}});
        });
    }
    ~LongDeedsTest() override
    {
        for (const std::string& complaint : Complaints())
            if (!complaint.ends_with("Tutorial is Disabled")) ADD_FAILURE() << complaint;
    }

    // Starts at this time or later, because the clock never goes back.
    void Do(DateTime when, const std::function<bool()>& deed)
    {
        try {
            Start(std::max(when, m_latest));
            const bool isDone = deed();
            m_latest = WallClock::Utc();
            EXPECT_TRUE(isDone);
            if (!isDone) Picture("left undone");
            Tell("has done it");
            GoHome();
        } catch (const Stuck&) { // already reported
        }
    }
    static constexpr int kLevel = 18;

private:
    DateTime m_latest;
};

TEST_F(LongDeedsTest, TheWorldsBoss)
{
    Do(NextOf('A', 18), [this] { return Hunt("WorldBoss"); });
}
TEST_F(LongDeedsTest, TheBossOfTen)
{
    Do(NextOf('C', 19), [this] { return Hunt("TenHeroBoss"); });
}
TEST_F(LongDeedsTest, TheAlliancesBoss)
{
    Do(NextOf('A', 18), [this] { return SitDown(); });
    Do(NextOf('A', 19), [this] { return Hunt("AllianceMiniBoss"); });
}
TEST_F(LongDeedsTest, WhoeverStopsOnTheRoad)
{
    for (const char* who : {"Ambush", "MiniBoss", "Goblins", "Treasure"})
        Do(NextOf('A', 18), [&] {
            KNetworkClient::Instance().RequestGm("visitor", who);
            Run(1);
            return MeetOnTheRoad();
        });
}
TEST_F(LongDeedsTest, TheFestival)
{
    for (const char day : {'A', 'B', 'C'}) Do(NextOf(day, 19), [this] { return VisitFestival(); });
}
TEST_F(LongDeedsTest, TheArena)
{
    Do(NextOf('A', 18), [] { return true; });
    Do(NextOf('B', 18), [this] { return AvengeHimself(); });
}
TEST_F(LongDeedsTest, TheSiege)
{
    Do(NextOf('A', 18), [this] { return GuardCity() && RaidCity(); });
    Do(NextOf('B', 18), [this] { return ReadOfRaids(); });
}
TEST_F(LongDeedsTest, TheChessTable)
{
    Do(NextOf('A', 18), [this] { return PlayChess(); });
}
TEST_F(LongDeedsTest, TheTournament)
{
    Do(NextOf('C', 18), [this] { return PlayTournament(); });
}
TEST_F(LongDeedsTest, TheWar)
{
    Do(NextOf('A', 18), [this] { return SitDown(); });
    WallClock::Follow(NextOf('B', 18));
    for (int wars = 0; wars < 3; ++wars) Do(NextWar(), [this] { return WageWar(); });
}
TEST_F(LongDeedsTest, TheRaid)
{
    Do(NextOf('A', 18), [this] { return SitDown() && HuntWithFriends(); });
    Do(NextOf('A', 18, 20), [this] { return HuntWithFriends(); });
}
TEST_F(LongDeedsTest, TheTv)
{
    Do(NextOf('A', 18), [this] { return WatchTv(); });
}
TEST_F(LongDeedsTest, TheChat)
{
    Do(NextOf('A', 18), [this] { return Talk(); });
}
TEST_F(LongDeedsTest, TheShops)
{
    Do(NextOf('A', 18), [this] { return SitDown() && Shop() > 8; });
}

} // namespace
} // namespace kelmor
