#include "core/Nodes.h"
#include "engine/Camera.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignNode.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "player/PlayerMgr.h"
#include "proto/event.pb.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/hud/GameUICommon.h"

// Navigation between chapters, and the conditions for entering them.
namespace kelmor
{
namespace
{
using namespace proto;

struct ChapterWayTest : GameTest
{
    static CampaignMgr& Campaign() { return CampaignMgr::Instance(); }
    // Chapter 1 is won.
    testing::AssertionResult EnterMap(int level = 10)
    {
        if (const auto inCity = EnterCity(); !inCity) return inCity;
        std::vector<CampaignRecord> records;
        for (int i = 1; i <= 7; ++i) records.push_back({.name = fmt::format("C1_E{}_Normal", i), .score = 90});
        Me().SetLevel(level);
        Me().Get<CampaignRecords>().ReloadCampaignHistory(std::move(records));
        if (const auto pressed = Press("buttonBattle"); !pressed) return pressed;
        if (const auto isThere = Reach("Campaign"); !isThere) return isThere;
        Run(5);
        return testing::AssertionSuccess();
    }
    static auto Standing(int chapter)
    {
        const auto nodes = CampaignMap::Instance()->GetArea(chapter)->Nodes();
        return std::ranges::count(nodes, CampaignNode::State::BobEnd, &CampaignNode::NodeState);
    }
};

TEST_F(ChapterWayTest, BackFromANodeLeadsWhereOneCameFrom)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_EQ(Campaign().RegionNo(), 2);
    ASSERT_TRUE(Press("btnPreviousChapter"));
    Run(5);
    const Vec3 place = Camera::Main()->WorldToScreen(Campaign().GetNode("C1_E3")->Top().Position());
    Tap({place.x, place.y});
    ASSERT_TRUE(Reach("BattlePveSetup"));
    ASSERT_TRUE(Press("BattleSetupBack"));
    ASSERT_TRUE(Reach("Campaign"));
    Run(3);
    EXPECT_EQ(Campaign().RegionNo(), 1);

    Campaign().SetSelectedDifficulty(CampaignDifficultyElite);
    Campaign().OpenCampaign("C2_E1_Normal"); // as a link does
    ASSERT_TRUE(Reach("BattlePveSetup"));
    EXPECT_EQ(Campaign().RegionNo(), 2);
    ASSERT_TRUE(Press("BattleSetupBack"));
    ASSERT_TRUE(Reach("Campaign"));
    Run(3);
    EXPECT_EQ(Campaign().RegionNo(), 1);
    EXPECT_EQ(Campaign().SelectedDifficulty(), CampaignDifficultyElite);
}

TEST_F(ChapterWayTest, TheCityHasItsButtonsAfterAChapter)
{
    ASSERT_TRUE(EnterMap());
    EXPECT_FALSE(CanPress("PowerRank"));
    ASSERT_TRUE(Press("btnCity"));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_TRUE(Press("PowerRank"));
}

TEST_F(ChapterWayTest, AJumpLeavesNoChapterStanding)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_GT(Standing(2), 0);
    SwitchTo(ContextNodeType::Campaign, {key::IgnoreOnce = true}); // as the notice of a challenge does
    SwitchIn(ContextNodeType::CampaignRegion,
             {key::EnterRegion = 1, key::Instant = false, key::OverrideLoader = true, key::IgnoreIdle = true});
    Run(8);
    EXPECT_EQ(Standing(2), 0);
}

TEST_F(ChapterWayTest, BackWhileAChapterChangesLeadsBack)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_TRUE(Press("btnPreviousChapter"));
    Run(0.1);
    ASSERT_TRUE(CanPress("CampaignTurnBack"));
    ASSERT_TRUE(PlayTest::Press("CampaignTurnBack"));
    Run(5);
    EXPECT_FALSE(Campaign().IsRegionView());
    EXPECT_EQ(GameUI::CurrentScreen(), "Campaign");

    GameUICommon::Current()->SetChatPanel(true);
    ASSERT_TRUE(GameUICommon::Current()->ChatPanelActive());
    CampaignMap::Instance()->TapChapter(2);
    Run(5);
    EXPECT_EQ(Campaign().RegionNo(), 2);
    EXPECT_FALSE(GameUICommon::Current()->ChatPanelActive()) << "it would cover the chapter";
}

TEST_F(ChapterWayTest, ALockedChapterIsntEntered)
{
    ASSERT_TRUE(EnterMap(1));
    ASSERT_TRUE(Campaign().IsChapterLvLocked(2));
    EXPECT_NE(Campaign().RegionNo(), 2);
}

TEST_F(ChapterWayTest, ASweepGoesOnWithFullMana)
{
    ASSERT_TRUE(EnterMap());
    Me().UpdateItem("Raid_Ticket", 5);
    Me().UpdateResource(ResAbilityCurrency, 999999);
    ASSERT_TRUE(CampaignMgr::OpenRaid("C1_E1_Normal"));
    Run(1);
    ASSERT_TRUE(Press("RaidCampaign"));
    Run(1);
    ASSERT_TRUE(Press(Text("PVE/MANA_FULL_CONTINUE").Shown()));
    Run(3);
    EXPECT_EQ(server.Count(MSG_CAMPAIGN_RAID_REQ), 1);
}

} // namespace
} // namespace kelmor
