#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/NodeBase.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

struct FinishCount : Component
{
    PLAIN_COMPONENT(FinishCount)
    void Hear(const CampaignRecords::Change* const& change) { finishes += change && change->isFirstFinish; }
    int finishes = 0;
};

class AccessTest : public PlayerTest
{
protected:
    static CampaignMgr& Campaign() { return CampaignMgr::Instance(); }
    static void Win(const std::string& node, int score = 90)
    {
        Me().Get<CampaignRecords>().UpdateCampaignHistory({.name = node, .score = score});
    }
    static void WinChapter(int chapter, CampaignDifficulty difficulty = CampaignDifficultyNormal)
    {
        for (const ResCampaignInfo* node : CampaignMgr::Nodes().Of(chapter, difficulty)) Win(node->uniqueName);
    }
};

TEST_F(AccessTest, EliteOpensWithTheLastMissingEnd)
{
    Me().SetLevel(3);
    EXPECT_EQ(Campaign().ChapterFlag(), 1);
    WinChapter(1);
    EXPECT_EQ(Campaign().ChapterFlag(), 2);
    EXPECT_EQ(Campaign().IsChapterLvLocked(2), 4);
    EXPECT_EQ(Campaign().IsChapterLvLocked(1), -1);
    EXPECT_TRUE(Campaign().GetChapterNotice(CampaignDifficultyNormal, 2));
    Win("C2_E1_Normal");
    EXPECT_FALSE(Campaign().GetChapterNotice(CampaignDifficultyNormal, 2));
    for (int chapter = 3; CampaignMgr::GetChapterInfo(chapter); ++chapter) WinChapter(chapter);
    EXPECT_FALSE(Campaign().CanDoChapter(CampaignDifficultyElite, 1));
    WinChapter(2);
    EXPECT_TRUE(Campaign().CanDoChapter(CampaignDifficultyElite, 1));
    EXPECT_FALSE(Campaign().CanDoChapter(CampaignDifficultyElite, 2));
    EXPECT_EQ(Campaign().GetLastNode()->uniqueName, "C1_E1_Elite");
}

TEST_F(AccessTest, ADefeatFinishesNothing)
{
    auto& listener = Object::Make("listener").Add<FinishCount>();
    listener.On(CampaignRecords::OnCampaignRecordsChanged, &FinishCount::Hear);
    Win("C1_E1_Normal", 0);
    EXPECT_EQ(listener.finishes, 0);
    EXPECT_EQ(Campaign().NextNode()->uniqueName, "C1_E1_Normal");
    Win("C1_E1_Normal", 30);
    Win("C1_E1_Normal", 90);
    EXPECT_EQ(listener.finishes, 1);
}

TEST_F(AccessTest, SweepsCostWhatTheyWillCost)
{
    Configure({{"Raid Ticket Item", "Raid_Ticket"}, {"Challenge Ticket Item", "Challenge_Ticket"}});
    const ResCampaignInfo normal{.uniqueName = "A", .difficulty = CampaignDifficultyNormal, .foodCost = {3, 3, 5}};
    const ResCampaignInfo elite{.uniqueName = "A", .difficulty = CampaignDifficultyElite, .foodCost = {3, 3, 5}};
    Me().Get<CampaignRecords>().UpdateCampaignHistory({.name = "A", .score = 90, .playCount = 1});
    Me().UpdateResource(ResFoodCurrency, 20);
    EXPECT_EQ(CampaignMgr::GetMaxRaidCount(normal), 0) << "no tickets";
    Me().UpdateItem("Raid_Ticket", 300);
    Me().UpdateItem("Challenge_Ticket", 2);
    EXPECT_EQ(CampaignMgr::GetFootCost(normal, 4), 3 + 5 + 5 + 5);
    EXPECT_EQ(CampaignMgr::GetMaxRaidCount(normal), 4);
    EXPECT_EQ(CampaignMgr::GetMaxRaidCount(elite), 2);
}

TEST_F(AccessTest, ABaseTellsWhatWasWon)
{
    using enum NodeMaterialType;
    const CampaignNodeBaseMaterial& base = Object::Make("base").Add<CampaignNodeBaseMaterial>();
    const ResCampaignInfo plain{.difficulty = CampaignDifficultyElite},
        boss{.difficulty = CampaignDifficultyHell, .isBossNode = true}, special{.difficulty = CampaignDifficultyUnknown};
    struct Case
    {
        const ResCampaignInfo& node;
        NodeMaterialType type;
        const char *mesh, *material;
    };
    for (const Case& one : {Case{plain, Dark, "EliteBase", "MAT_MRK_Base_Dark"},
                            {plain, Silver, "EliteBase", "MAT_MRK_Nml_Boss_Silver"},
                            {plain, Gold, "EliteBaseLocked", "MAT_MRK_Base_Locked"},
                            {boss, Gold, "HellBoss", "MAT_MRK_Nml_Boss_Gold"},
                            {special, Gold, "NormalBaseLocked", "MAT_MRK_Base_Normal"}}) {
        EXPECT_EQ(CampaignNodeBaseMaterial::MeshName(one.node, one.type), one.mesh);
        EXPECT_EQ(base.MaterialName(&one.node, one.type), one.material);
    }
}

} // namespace
} // namespace kelmor
