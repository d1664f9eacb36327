#include "battle/Battle.h"
#include "battle/team/GameScreenEditTeam.h"
#include "collection/heroes/HeroMgr.h"
#include "core/Nodes.h"
#include "modes/bosses/TimedBoss.h"
#include "player/PlayerMgr.h"
#include "server/Alliances.h"
#include "server/Time.h"
#include "tests/battle/FieldTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"

// Bosses for everybody: the same script for all three, and an even hour by taps.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::time_t kEight = 1'766'563'200; // in the morning of a day B

class BossTest : public FieldTest
{
protected:
    BossTest()
    {
        practice::s_saidTime = kEight + 100;
        settings = {{"TenHeroUnlock", "C1_E1_Normal"}, {"AllianceMiniBossUnlock", "C1_E1_Normal"}};
        server.With("player", [](practice::Player& player) {
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.name = "Ansa";
            data.level = 10;
            data.campaignHistory.push_back({.name = "C1_E1_Normal", .score = 60});
            data.resources.resize(std::max<std::size_t>(data.resources.size(), ResEnd));
            data.resources[ResFoodCurrency] = 100;
        });
    }
    ~BossTest() override { practice::s_saidTime = 0; }

    void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds;
        FetchPushes();
        Run(2);
    }
    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
};

TEST_F(BossTest, TwoTriesAgainstTheGlassGiant)
{
    ASSERT_TRUE(EnterCity());
    TimedBoss& boss = WorldBossMgr::Instance();
    ASSERT_TRUE(Wait("the boss", [&] { return boss.Who() != nullptr; }));
    EXPECT_NEAR(boss.Until().Remaining(), 1700, 30);
    ASSERT_TRUE(Press("WorldBoss"));
    ASSERT_TRUE(Reach("WorldBossCampaignSetup"));

    std::string first;
    for (const int cost : {6, 8}) {
        Run(1);
        EXPECT_EQ(boss.FoodCost(), cost);
        const int food = Me().GetResource(ResFoodCurrency);
        ASSERT_TRUE(Press("Choose your team"));
        ASSERT_TRUE(Reach("WorldBossCampaignEditTeam"));
        Run(1);
        BattleEditTeamBasicSnapshot* team = Object::FindAll<GameScreenBasicEditTeam>().front()->GetProvider();
        ASSERT_TRUE(team);
        for (const std::string& id : team->HeroIdList()) team->HeroSelected(id); // out again
        for (const UIBattlePlayerHeroInfo& hero : team->GetReserveHeros()) {
            if (hero.id == first) EXPECT_EQ(hero.status, HeroItemStatus::Invalid);
            if (team->GetSeletedCount() == 0) team->HeroSelected(hero.id);
        }
        EXPECT_NE(team->HeroIdList().front(), first);
        first = team->HeroIdList().front();
        ASSERT_TRUE(Press("EditTeamConfirm"));
        ASSERT_TRUE(Reach("CombatDeploy"));
        ASSERT_TRUE(Press("Begin"));
        ASSERT_TRUE(
            Wait("the report", [] { return GameUI::CurrentScreen() == "WorldBossCampaignReport" && GameUI::IsIdle(); }, 130));
        EXPECT_NEAR(Me().GetResource(ResFoodCurrency), food - cost, 12) << "some comes by itself";
        const auto& result = CombatMgr::Instance().Result().worldBossCampaignResult;
        EXPECT_GT(result->damageDealt, 0);
        ASSERT_FALSE(result->lootDrops.empty());
        ASSERT_TRUE(Press("UIRaidLootItem"));
        ASSERT_TRUE(Press("ReportConfirm"));
        ASSERT_TRUE(Reach("WorldBossCampaignSetup"));
    }
    ASSERT_TRUE(Press("Ranking"));
    ASSERT_TRUE(Reach("WorldBossRanking"));
    Run(1);
    EXPECT_GT(boss.Own(false).place, 0);
    EXPECT_NE(boss.Own(true).battleId, 0);
    EXPECT_EQ(boss.Own(false).battleId, 0);

    ASSERT_TRUE(Press("Best try")); // which can be watched, and leads back
    Run(1);
    ASSERT_TRUE(Press("replayBtn"));
    ASSERT_TRUE(Wait("the replay", [] { return GameUI::CurrentScreen() == "CombatNew" && Battle::Current().isReplay; }));
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Reach("WorldBossRanking"));
    ASSERT_TRUE(Press("PowerRankClose"));
    ASSERT_TRUE(Reach("WorldBossCampaignSetup"));

    Pass(1800); // his time is up, wherever one is
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_FALSE(Entrances::Of("WorldBoss").IsOn());
    server.With("player", [](practice::Player& player) {
        const auto& letters = player.Get<MSG_MAIL_LIST_RSP>().mails;
        EXPECT_EQ(std::ranges::count(letters, std::string("MAIL/WORLD_BOSS"), &Mail::title), 1);
    });
    Pass(5500);
    ASSERT_TRUE(Wait("the other one", [&] { return boss.Who() != nullptr; }));
    EXPECT_EQ(boss.FoodCost(), 6);
}

} // namespace
} // namespace kelmor
