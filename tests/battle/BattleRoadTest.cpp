#include "battle/Battle.h"
#include "battle/report/CombatReport.h"
#include "collection/heroscreen/HeroSnapshot.h"
#include "modes/campaign/CampaignMgr.h"
#include "proto/player.pb.h"
#include "server/Handler.h"
#include "tests/battle/FieldTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

struct BattleRoadTest : FieldTest
{};

TEST_F(BattleRoadTest, FromTheCityToAFightAndItsReportAndBack)
{
    server.With("player", [](practice::Player& me) {
        proto::MsgPlayerDataRsp& data = me.Change<proto::MSG_PLAYER_DATA_RSP>();
        proto::MemHero& hero = data.heroInfo.at(0).heroInfo.Make();
        hero.troopId = 7;
        data.troops.push_back({.type = "Pikemen",
                               .star = 1,
                               .level = 1,
                               .index = "7",
                               .unlock = true,
                               .heroId = hero.id,
                               .tacitValue = 50,
                               .tacitMaxValue = 60});
    });
    ASSERT_TRUE(EnterField());
    ASSERT_TRUE(Press("Begin"));
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 130));
    EXPECT_EQ(CombatMgr::Instance().Result().result, proto::CombatResult_Victory);
    const auto fought = GetPlayerHeroes(Battle::Current(), CombatMgr::Instance().Result());
    EXPECT_EQ(fought.at(0).tacitGain, 1) << "his soldiers trust him more";
    ASSERT_TRUE(Press("Continue"));
    ASSERT_TRUE(Reach("Campaign"));
}

TEST_F(BattleRoadTest, WhoLosesChangesTheTeamAndTriesAgain)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E1_Normal", .score = 90}};
    });
    ASSERT_TRUE(BeginFight());
    const std::string node = Battle::Current().campaign;
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 20));
    ASSERT_TRUE(Press("Try again"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    EXPECT_EQ(CampaignMgr::Instance().SelectedNode()->uniqueName, node);
}

TEST_F(BattleRoadTest, AfterADefeatTheAdviceLeadsToTheWeakestHero)
{
    server.With("player", [](practice::Player& me) {
        for (proto::MsgHeroInfo& hero : me.Change<proto::MSG_PLAYER_DATA_RSP>().heroInfo)
            hero.heroInfo.Make().level = hero.heroInfo->id == "HC002" ? 1 : 5;
    });
    ASSERT_TRUE(BeginFight());
    CombatMgr::Instance().Retreat();
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 20));
    ASSERT_TRUE(Press("ReportHintPromotion"));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), "HC002");
}

} // namespace
} // namespace kelmor
