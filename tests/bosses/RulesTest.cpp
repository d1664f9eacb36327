#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/team/EditTeam.h"
#include "engine/Preferences.h"
#include "modes/bosses/TimedBoss.h"
#include "support/PlayerTest.h"
#include "support/TestVoice.h"
#include "ui/GameUI.h"

// The common rules of all bosses that appear for half an hour.
namespace kelmor
{

namespace
{
struct Case
{
    TimedBoss& (*boss)();
    const char *link, *whose;
    const char* percent; // of a boss that has lost 333 of 1000 hit points
};

class BossRulesTest : public PlayerTest, public testing::WithParamInterface<Case>
{
protected:
    BossRulesTest()
    {
        Configure({{"EnableTenHero", "true"}, {"TenHeroUnlock", "C1"}, {"AllianceMiniBossUnlock", "C1"}});
        Load({.campaignHistory = {{.name = "C1", .score = 60}}});
        Me().allianceId = 7;
    }
    TimedBoss& boss = GetParam().boss();
    std::string id = boss.rules.rows().front().campaignId;

    void Say(int usedTime, int tries, std::int64_t start = 5000)
    {
        const MsgAllianceMiniBossUpdateRsp state{
            .campaignId = id, .usedTime = usedTime, .tryCount = tries, .startTime = start, .allianceId = 7};
        boss.HandleUpdate(&state);
    }
    void Write(const std::string& what, std::int64_t start, const std::string& from = {})
    {
        ChatLine line{.sender = from, .time = KUtility::NowSecond() - 60};
        const auto* link =
            ChatLink::Read(fmt::format("<{}:{}:{}:{}:{}>", GetParam().link, id, GetParam().whose, what, start), line);
        if (link && link->arrived) link->arrived(line);
    }
    static bool IsTold()
    {
        Run(0.3);
        const bool isTold = GameUI::IsDialogOpened("CityNotice");
        GameUI::CloseDialog("CityNotice");
        Run(1);
        return isTold;
    }
};

TEST_P(BossRulesTest, EachStartIsToldOnce)
{
    Say(100, 0);
    EXPECT_TRUE(IsTold());
    EXPECT_NEAR(boss.Until().Remaining(), 1700, 2);
    SessionBase::DropAll(); // the app starts anew
    PlayerMgr::Instance().UpdatePlayer("me");
    Say(110, 0);
    EXPECT_FALSE(IsTold());
    boss.HandleUpdate(nullptr);
    EXPECT_EQ(boss.Who(), nullptr);
    Say(1800, 0, 6000);
    EXPECT_EQ(boss.Who(), nullptr) << "his time is up";
    Say(5, 1, 7000);
    EXPECT_FALSE(IsTold()) << "who has fought him knows";
}

TEST_P(BossRulesTest, HealthIsWhatTheServerHasCounted)
{
    Say(100, 0);
    MsgWorldBossRecordRsp record{.tryCount = 2, .usedHeroes = {{.heroId = "HC001", .defeated = false, .casualty = 0}}};
    record.enemyHeroes = {{.heroId = boss.ArmyOf(id).front().UnitId, .defeated = false, .casualty = 333, .hp = 1000}};
    boss.HandleRecord(&record);
    EXPECT_EQ(fmt::format("{:.0f}%", boss.Health().value()), GetParam().percent);
    EXPECT_EQ(boss.FoodCost(), 10);
    EXPECT_FALSE(boss.MayFight(UnitKind::Hero, "HC001"));
    EXPECT_TRUE(boss.MayFight(UnitKind::Troop, "0"));
    record.enemyHeroes.front().casualty = 1000;
    boss.HandleRecord(&record);
    EXPECT_EQ(boss.Who(), nullptr);
}

TEST_P(BossRulesTest, OnlyTheServiceEndsHimAndOnlyThisOne)
{
    Say(100, 0, 5000);
    Write("timeout", 5000, "somebody");
    EXPECT_TRUE(boss.Who());
    Write("timeout", 4000);
    EXPECT_TRUE(boss.Who());
    Write("half", 5000);
    EXPECT_TRUE(boss.Who());
    Write("success", 5000);
    EXPECT_FALSE(boss.Who());
    // A server may count the start in seconds or in milliseconds, or not tell it.
    const std::int64_t now = KUtility::NowSecond() - 60;
    for (const std::int64_t start : {now, now * 1000, std::int64_t{0}}) {
        Write("trigger", start);
        ASSERT_TRUE(boss.Who()) << start;
        EXPECT_NEAR(boss.Until().Remaining(), 1740, 2);
        Write("timeout", start);
        EXPECT_FALSE(boss.Who()) << start;
    }
    Say(100, 0, 0); // the answer doesn't tell the start, the chat does
    Write("success", 5000);
    EXPECT_FALSE(boss.Who());
}

// The record has no enemies once a boss has left, or is about to.
TEST_P(BossRulesTest, TheEndOfItsTimeIsNoVictory)
{
    for (const auto& [used, end] : {std::pair{1799, boss.TimeoutText()}, {100, boss.FallText()}}) {
        const TestVoice voice;
        Say(used, 1, used);
        ASSERT_TRUE(boss.Who());
        const auto team = boss.Team();
        const MsgWorldBossRecordRsp gone;
        boss.HandleRecord(&gone);
        EXPECT_FALSE(boss.Who());
        team->LeaveIfGone();
        EXPECT_EQ(voice.toasts, std::vector{std::string(end.Key())});
    }
}

INSTANTIATE_TEST_SUITE_P(All, BossRulesTest,
                         testing::Values(Case{&WorldBossMgr::Instance, "worldboss_campaign", "0", "68%"},
                                         Case{&TenHeroMgr::Instance, "tenherobboss_campaign", "0", "68%"},
                                         Case{&AllianceMiniBossMgr::Instance, "alliance_mini_boss_campaign", "7", "67%"}),
                         [](const auto& one) { return one.param.boss().rules.entrance; });

} // namespace
} // namespace kelmor
