#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

// Level 4: 100 food at most, 5 more each minute; 8000 mana at most.
struct ResourceTest : PlayerTest
{
    ResourceTest()
    {
        Configure({{"AllianceWarTokenProductRate", "60"}, {"AllianceWarTokenProductCount", "1"}});
        Me().SetLevel(4);
        On(ResFoodCurrency, 90);
        changes = 0;
        Player::OnPlayerDataChanged.Add([this](Player&) { ++changes; });
    }
    ~ResourceTest() override { Player::OnPlayerDataChanged.Clear(); }

    static void On(ResourceType type, int held) { Me().UpdateResource(type, held); }
    int changes = 0;
};

TEST_F(ResourceTest, ChangesFitBetweenNothingAndTheCap)
{
    const struct
    {
        ResourceType type;
        int held, change;
        bool overLimit;
        int applied, after;
    } cases[] = {{ResFoodCurrency, 90, 500, false, 500, 590},       // food may exceed its cap
                 {ResAbilityCurrency, 7900, 500, false, 100, 8000}, // mana may not
                 {ResAbilityCurrency, 7900, 500, true, 500, 8400},  // unless it is said
                 {ResAbilityCurrency, 9000, 1, false, 0, 9000},     // above it already
                 {ResPvpTicket, 3, 1, false, 0, 3},                 // no cap is set: none fits
                 {ResGoldCurrency, 30, -50, false, -50, 0},
                 {ResGoldCurrency, 2'147'483'000, 5000, false, 647, 2'147'483'647},
                 {ResGoldCurrency, 30, 0, false, 0, 30}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.type << " " << c.held << " " << c.change);
        On(c.type, c.held);
        changes = 0;
        EXPECT_EQ(Me().AddResource(c.type, c.change, c.overLimit), c.applied);
        EXPECT_EQ(Me().GetResource(c.type), c.after);
        EXPECT_EQ(changes, c.applied != 0);
    }
    EXPECT_EQ(Me().GetResource(ResourceType(16)), Player::INVALID_RESOURCE_VALUE);
    EXPECT_EQ(Me().AddResource(ResourceType(-1), 5), 0);
}

TEST_F(ResourceTest, TimeProducesWholeIntervalsUpToTheCap)
{
    const int now = KUtility::NowSecond();
    const struct
    {
        int held, since, after, moved;
    } cases[] = {{10, 130, 20, 120}, {10, 59, 10, 0}, {98, 130, 100, 0}, {100, 130, 100, 0}, {10, 1'000'000, 100, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.held << " since " << c.since);
        On(ResFoodCurrency, c.held);
        Me().foodProductTime = now - c.since;
        EXPECT_EQ(Me().UpdateResProduct(), c.after != c.held);
        EXPECT_EQ(Me().GetResource(ResFoodCurrency), c.after);
        EXPECT_EQ(Me().foodProductTime, now - c.since + c.moved);
    }
    Me().foodProductTime = 0; // isn't produced
    On(ResFoodCurrency, 10);
    EXPECT_FALSE(Me().UpdateResProduct());
}

TEST_F(ResourceTest, RefillingBeginsWhenTheAmountFallsBelowTheCap)
{
    On(ResWarToken, 5);
    Me().AddResource(ResWarToken, -1);
    EXPECT_EQ(Me().warTokenProductTime, KUtility::NowSecond());
    Me().warTokenProductTime = 7;
    Me().AddResource(ResWarToken, -1);
    EXPECT_EQ(Me().warTokenProductTime, 7);
}

TEST_F(ResourceTest, TheFeatureThatKnowsACapSaysIt)
{
    EXPECT_GT(PlayerMgr::GetResourceLimit(ResTocCurrency), 1'000'000);
    PlayerMgr::SetResourceLimit(ResTocCurrency, [] { return 40; });
    EXPECT_EQ(Me().AddResource(ResTocCurrency, 50), 40);
    PlayerMgr::SetResourceLimit(ResTocCurrency, nullptr);
}

} // namespace
} // namespace kelmor
