#include "core/Nodes.h"
#include "modes/fortune/GameScreenFortuneTeller.h"
#include "modes/idle/IdleGenerateMgr.h"
#include "player/PlayerMgr.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Time.h"
#include "server/World.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

// What one comes back for: a card each day, and a chest that fills meanwhile.
namespace kelmor
{
namespace
{
using namespace proto;

class ComeBackTest : public GameTest
{
protected:
    ComeBackTest() { practice::s_saidTime = 1'800'000'000; }
    ~ComeBackTest() override { practice::s_saidTime = 0; }
    static GameScreenFortuneTeller& Screen() { return *Object::FindAll<GameScreenFortuneTeller>().front(); }
    static FortuneTellerMgr& Teller() { return FortuneTellerMgr::Instance(); }
    testing::AssertionResult Enter()
    {
        if (const auto entered = EnterCity(); !entered) return entered;
        if (!SwitchIn(ContextNodeType::FortuneTeller)) return testing::AssertionFailure() << "no way in";
        if (const auto seen = Wait("the teller", [] { return GameUI::CurrentScreen() == "FortuneTeller"; }); !seen) return seen;
        return Wait("the deal", [] { return !Screen().IsInPlay(); });
    }
    int Won()
    {
        return static_cast<int>(std::ranges::count(Teller().GetLootList(), true, &UIFortuneTellerLootItemInfo::isChecked));
    }
};

TEST_F(ComeBackTest, ACardADayIsFree)
{
    server.With("player", [](practice::Player& me) { me.Change<practice::MSG_PLAYER_DATA_RSP>().gemCurrency = 100; });
    ASSERT_TRUE(Enter());
    ASSERT_EQ(Teller().GetLootList().size(), 8u);
    server.Next({.on = "MSG_FORTUNE_TELLER_DOREWARD_REQ", .refuse = SYSTEM});
    ASSERT_TRUE(Press("btnFree"));
    ASSERT_TRUE(Wait("the refusal", [] { return !Screen().IsInPlay(); }));
    EXPECT_TRUE(Teller().isFreePlay()) << "a refused draw costs nothing";
    EXPECT_EQ(Won(), 0);

    ASSERT_TRUE(Press("btnFree"));
    ASSERT_TRUE(Wait("the prize", [] { return GameUI::IsAnyDialogOpened(); }));
    EXPECT_EQ(Won(), 0) << "nobody knows before the light has stopped";
    ASSERT_TRUE(Wait("the board again", [&] {
        if (GameUI::IsAnyDialogOpened()) PressKey(Key::Back);
        return !Screen().IsInPlay();
    }));
    EXPECT_EQ(Won(), 1);
    EXPECT_FALSE(Teller().isFreePlay());
    EXPECT_EQ(Teller().cost().amount, 20);
}

// All but one are won: it is taken at once. Then the board is dealt anew.
TEST_F(ComeBackTest, TheLastCardNeedsNoLight)
{
    server.With("player", [](practice::Player& me) {
        me.Change<practice::MSG_FORTUNE_TELLER_SPIN_RSP>() = {.spinTime = 2,
                                                              .sign = {true, true, true, true, false, true, true, true}};
    });
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Wait("the marks", [&] { return Won() == 7; }));
    const double begun = Clock::Game();
    ASSERT_TRUE(Press("btnFree"));
    ASSERT_TRUE(Wait("the prize", [] { return GameUI::IsAnyDialogOpened(); }));
    EXPECT_LT(Clock::Game() - begun, 2.5);
    ASSERT_TRUE(Wait("the board again", [&] {
        if (GameUI::IsAnyDialogOpened()) PressKey(Key::Back);
        return !Screen().IsInPlay();
    }));
    EXPECT_TRUE(Teller().IsLootRunOut());
}

TEST_F(ComeBackTest, TheHeroesCollectMeanwhile)
{
    server.With("player", [](practice::Player& me) {
        me.Change<practice::MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C2_E2_Normal", .score = 90}};
    });
    ASSERT_TRUE(EnterCity());
    IdleGenerateMgr& idle = IdleGenerateMgr::Instance();
    ASSERT_TRUE(Wait("the chest", [&] { return idle.CanClaim(); }));
    EXPECT_TRUE(idle.HasIdleInfo(2));
    EXPECT_FALSE(idle.HasIdleInfo(1));
    EXPECT_EQ(IdleGenerateMgr::Things().front().Count(), 80) << "ten minutes lie in the first one";
    const int gold = PlayerMgr::GetLocalPlayer()->GetResource(ResGoldCurrency);
    idle.Claim();
    idle.Claim();
    ASSERT_TRUE(Wait("the gold", [&] { return PlayerMgr::GetLocalPlayer()->GetResource(ResGoldCurrency) > gold; }));
    EXPECT_NEAR(PlayerMgr::GetLocalPlayer()->GetResource(ResGoldCurrency) - gold, 80, 8);
    EXPECT_FALSE(idle.CanClaim());
}

// By the record: steps of the chest, and amounts.
TEST(IdleTest, AmountsAndSteps)
{
    const auto record = [](int duration) {
        return IdleGenerateNetwork{
            .info = IdleGenerateInfo{.idleId = "C12_E1_Normal",
                                     .duration = duration,
                                     .rewards = {{.thing = GameGoldCurrency, .count = 1}, {.thing = GameGemCurrency}},
                                     .growth = {5},
                                     .cycle = {3600},
                                     .maxTime = 43'200}};
    };
    IdleGenerateMgr& idle = IdleGenerateMgr::Instance();
    IdleGenerateMgr::SetNetwork(record(7200));
    EXPECT_EQ(IdleGenerateMgr::Things()[0].Count(), 10);
    EXPECT_EQ(IdleGenerateMgr::Things()[1].Count(), 0) << "it was told no growth";
    EXPECT_FALSE(idle.HasIdleInfo(1)) << "C1 isn't C12";
    EXPECT_TRUE(idle.HasIdleInfo(12));
    SessionBase::DropAll();
}

} // namespace
} // namespace kelmor
