#include "collection/items/Sources.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/MapFeatures.h"
#include "modes/campaign/RandomChallenge.h"
#include "modes/campaign/map/SpecialNodes.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

class ChallengeTest : public PlayerTest
{
protected:
    static RandomChallengeInfo Offer(int seconds)
    {
        return {.challengeId = "Poachers",
                .remainingTime = seconds,
                .heroes = {{.level = 20, .color = 2, .star = 2}},
                .foodCost = 6,
                .chapter = 2,
                .power = 777,
                .endTime = (std::int64_t(KUtility::NowSecond()) + seconds) * 1000};
    }
};

TEST_F(ChallengeTest, ItStandsOnTheMapAsLongAsItLasts)
{
    Object& tent = Object::Make("tent");
    Object& flag = Object::Make("flag", &tent);
    auto& node = tent.Add<CampaignStandaloneNode>();
    EXPECT_FALSE(flag.IsActive()) << "in a chapter that isn't reached yet";
    node.kind = "RandomChallenge";
    node.Init(2);
    node.Active(node.CanDoCampaign());
    EXPECT_FALSE(flag.IsActive());
    Hear<MSG_RANDOM_CHALLENGE_RSP>({.info = Offer(2)});
    EXPECT_EQ(RandomChallengeMgr::Chapter(), 2);
    EXPECT_FALSE(MapFeatures::HasNews(1));
    EXPECT_TRUE(MapFeatures::HasNews(2));
    node.Active(node.CanDoCampaign());
    EXPECT_TRUE(flag.IsActive());
    Hear<MSG_RANDOM_CHALLENGE_RSP>({}); // nothing new
    EXPECT_EQ(RandomChallengeMgr::Chapter(), 2);
    Run(5);
    EXPECT_FALSE(flag.IsActive());
}

TEST_F(ChallengeTest, TheServerSaysHowStrongTheyAre)
{
    Hear<MSG_RANDOM_CHALLENGE_RSP>({.info = Offer(60)});
    const auto info = BattleRandomChallengeInfoProvider(*RandomChallengeMgr::ChallengeInfo()).GetCampaignInfo();
    ASSERT_EQ(info->armyHeros.size(), 4u);
    EXPECT_EQ(info->armyHeros[0].level, 20);
    EXPECT_EQ(info->armyHeros[1].level, 2) << "as the encounter says";
    EXPECT_EQ(info->enemiesPower, 777);
    EXPECT_EQ(info->campaignName, "RANDOMCHALLENGE/POACHERS_NAME");
    EXPECT_EQ(RandomChallengeMgr::GetRandomChallengeUIInfo()->name, info->armyHeros[0].name);
    SessionBase::DropAll();
    EXPECT_EQ(RandomChallengeMgr::ChallengeInfo(), nullptr) << "the next account hasn't got it";
}

TEST_F(ChallengeTest, ItemsTellWhereTheyDrop)
{
    Me().SetLevel(1);
    const auto places = CampaignMgr::PlacesOf("Elixir_Large");
    ASSERT_GE(places.size(), 21u);
    EXPECT_TRUE(places.front().campaignNo.starts_with("3-")) << "the last chapter first";
    EXPECT_FALSE(places.front().linkable);
    EXPECT_TRUE(CampaignMgr::PlacesOf("Elixir_Small").front().linkable) << "the first node is open";
    EXPECT_TRUE(CampaignMgr::PlacesOf("Nothing").empty());
    EXPECT_FALSE(CampaignMgr::GoTo("Nowhere"));
}

} // namespace
} // namespace kelmor
