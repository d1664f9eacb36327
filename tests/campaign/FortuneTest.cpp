#include "modes/fortune/FortuneTellerMgr.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

TEST_F(PlayerTest, EachPrizeOfTheFortuneTellerHasItsCard)
{
    MoreSheets::Use({{"LootInfo", "Category,Table,Drop,Min,Max,Weight\n"
                                  "c,Things,Elixir_Small,1,1,1\n"
                                  "c,Heroes,HC005,1,1,1\n"
                                  "c,Board,Things,1,1,1\n"
                                  "c,Board,Elixir_Medium,5,5,1\n"
                                  "c,Board,Stone_HC004,5,5,1\n"
                                  "c,Board,Heroes,1,1,1\n"
                                  "c,Few,Gold,10,10,1\n"
                                  "c,Few,Heroes,1,1,1\n"},
                     {"ReplaceHeroStone", "Category,HeroStone,TroopStone,Icon\nc,Stone_HC004,Stone_Spearmen,\n"}});
    PlayerMgr::Instance().UpdatePlayer("me");
    FortuneTellerMgr& teller = FortuneTellerMgr::Instance();
    const auto cardOf = [&](GameThing thing, const char* key, int count) {
        const int index = teller.GetRewardIndex({.thing = thing, .count = count, .key = key});
        return teller.GetLootList()[static_cast<std::size_t>(index)].originIndex;
    };
    for (int deal = 0; deal < 10; ++deal) { // in any order
        teller.InitFortuneTeller(1, KUtility::NowSecond(), "Board");
        ASSERT_EQ(teller.GetLootList().size(), 4u);
        EXPECT_EQ(cardOf(GameItem, "Elixir_Small", 1), 0) << "any thing";
        EXPECT_EQ(cardOf(GameItem, "Elixir_Medium", 5), 1);
        EXPECT_EQ(cardOf(GameItem, "Stone_Spearmen", 5), 2) << "the hero has come since the deal";
        EXPECT_EQ(cardOf(GameItem, "Stone_Spearmen", 3), 2) << "another number of them";
        EXPECT_EQ(cardOf(GameHero, "HC005", 1), 3);
        EXPECT_EQ(cardOf(GameItem, "Wildcard_Hero", 1), 3) << "for a hero, although there is a card for any thing";
        teller.InitFortuneTeller(1, KUtility::NowSecond(), "Few");
        EXPECT_EQ(cardOf(GameItem, "Wildcard_Hero", 1), 1);
    }
}

TEST_F(OnlinePlayerTest, AFreeCardCountsOnceAlsoIfTheNewCountComesBeforeThePrize)
{
    LogIn();
    FortuneTellerMgr& teller = FortuneTellerMgr::Instance();
    for (const bool isToldBefore : {false, true}) {
        teller.InitFortuneTeller(2, KUtility::NowSecond(), "Fortune");
        teller.DoReward(true);
        if (isToldBefore) teller.InitFortuneTeller(1, KUtility::NowSecond(), "Fortune");
        teller.HandleDraw();
        EXPECT_TRUE(teller.isFreePlay()) << "one of two is left";
        teller.DoReward(true);
        teller.HandleDraw();
        EXPECT_FALSE(teller.isFreePlay());
    }
}

TEST_F(OnlinePlayerTest, TheNextFreeCardComesAlsoWhileTheGameIsInTheBackground)
{
    LogIn();
    FortuneTellerMgr& teller = FortuneTellerMgr::Instance();
    teller.InitFortuneTeller(0, KUtility::NowSecond(), "Fortune");
    const double left = teller.NextFree().Remaining();
    ASSERT_GT(left, 0);
    Engine::Step(0.01, left + 2);
    ASSERT_TRUE(Wait("the question", [&] { return server.Count(MSG_FORTUNE_TELLER_INFO_REQ) == 1; }, 2));
}

} // namespace
} // namespace kelmor
