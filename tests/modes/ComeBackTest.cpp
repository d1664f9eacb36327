#include "core/Nodes.h"
#include "engine/Find.h"
#include "modes/fortune/GameScreenFortuneTeller.h"
#include "modes/idle/IdleGenerateMgr.h"
#include "player/PlayerMgr.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Time.h"
#include "server/World.h"
#include "support/GameTest.h"
#include "ui/GainsDialog.h"
#include "ui/GameUI.h"

#include <set>

// Rewards for returning players: a daily card, and a chest that fills over time.
namespace kelmor
{
namespace
{
using namespace proto;

class ComeBackTest : public GameTest
{
protected:
    ComeBackTest() { practice::s_saidTime = 1'800'000'000; }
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
    ASSERT_TRUE(Press("mask")); // impatiently
    ASSERT_TRUE(Wait("the prize", [] { return GameUI::IsAnyDialogOpened(); }));
    EXPECT_EQ(Won(), 0) << "nobody knows before the light has stopped";
    bool isDealt = false;
    ASSERT_TRUE(Wait("the board again", [&] {
        if (GameUI::IsAnyDialogOpened()) PressKey(Key::Back);
        isDealt |= Object::Find("card0")->LocalScale().x < 0.5f;
        return !Screen().IsInPlay();
    }));
    EXPECT_TRUE(isDealt) << "only taps during the deal skip it";
    EXPECT_EQ(Won(), 1);
    EXPECT_FALSE(Teller().isFreePlay());
    EXPECT_EQ(Teller().cost().amount, 20);
}

// Three cards are won, as the player knows; on the server only the fifty gems are left, so nothing else can fall.
TEST_F(ComeBackTest, TheLightStopsOnWhatTheServerNames)
{
    const auto mark = [&](std::vector<bool> sign) {
        server.With("player", [&](practice::Player& me) {
            me.Change<practice::MSG_FORTUNE_TELLER_SPIN_RSP>() = {.spinTime = 2, .sign = {sign.begin(), sign.end()}};
        });
    };
    mark({true, false, true, false, true, false, false, false});
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Wait("the marks", [&] { return Won() == 3; }));
    mark({true, false, true, true, true, true, true, true});
    std::set<std::string> lit;
    const auto light = [&] {
        std::string where;
        for (const UIFortuneTellerLootItem* card : Object::FindAll<UIFortuneTellerLootItem>())
            if (card->IsSelected()) where = card->GetObject().Name();
        if (!where.empty()) lit.insert(where);
        return where;
    };
    const int draws = server.Count(MSG_FORTUNE_TELLER_DOREWARD_REQ);
    ASSERT_TRUE(Press("btnFree"));
    ASSERT_TRUE(Wait("the prize", [&] { return light(), GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(server.Count(MSG_FORTUNE_TELLER_DOREWARD_REQ), draws + 1);
    const auto& cards = Teller().GetLootList();
    const auto* gems = FindIn(cards, GameGemCurrency, [](const auto& card) { return card.thing.thing; });
    EXPECT_EQ(light(), "card" + std::to_string(gems->index));
    EXPECT_EQ(lit.size(), 5u) << "it never stands on a card that was won";
    for (const UIFortuneTellerLootItemInfo& card : cards)
        EXPECT_FALSE(card.isChecked && lit.contains("card" + std::to_string(card.index)));
    const auto& gains = *Object::FindAll<DialogGameThingGainsNew>().front();
    ASSERT_EQ(gains.rewards->Count(), 1u);
    EXPECT_EQ(gains.rewards->Cell(0)->item->Amount(), "50");
}

// What is won stays won, over a restart and past midnight; the price begins anew with the day.
TEST_F(ComeBackTest, MarksStayAndPricesBeginAnew)
{
    server.With("player", [](practice::Player& me) {
        me.Change<practice::MSG_PLAYER_DATA_RSP>().fortuneTellerRefreshedTime = practice::Now();
        me.Change<practice::MSG_PLAYER_DATA_RSP>().fortuneTellerCount = 0;
        me.Change<practice::MSG_PLAYER_DATA_RSP>().fortuneTellerLootStr = "Fortune";
        me.Change<practice::MSG_FORTUNE_TELLER_SPIN_RSP>() = {.spinTime = 3,
                                                              .sign = {true, false, true, false, true, false, false, false}};
    });
    const auto marks = [] {
        std::set<int> won;
        for (const UIFortuneTellerLootItemInfo& card : Teller().GetLootList())
            if (card.isChecked) won.insert(card.originIndex);
        return won;
    };
    for (const int restart : {1, 2}) {
        ASSERT_TRUE(Enter());
        ASSERT_TRUE(Wait("the marks", [&] { return Won() == 3; })) << restart;
        EXPECT_EQ(marks(), (std::set{0, 2, 4})) << restart;
        EXPECT_EQ(Teller().cost().amount, 60) << restart;
        EXPECT_FALSE(Teller().isFreePlay()) << restart;
    }
    practice::s_saidTime += 86'400;
    ASSERT_TRUE(Enter());
    ASSERT_TRUE(Wait("the free card", [] { return Teller().isFreePlay(); }));
    ASSERT_TRUE(Wait("today's price", [] { return Teller().cost().amount == 20; }));
    EXPECT_EQ(marks(), (std::set{0, 2, 4}));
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

    server.With("player", [](practice::Player& me) { me.Change<practice::MSG_PLAYER_DATA_RSP>().gemCurrency = 100; });
    const auto reset = Teller().DoReset();
    ASSERT_TRUE(Wait("the new board", [&] { return reset.IsDone(); }));
    EXPECT_EQ(Teller().cost().amount, 20) << "prices begin anew with the board";
}

// The day's news deals the cards anew, but not under the light.
TEST_F(ComeBackTest, ANewDayWaitsUntilTheLightHasStopped)
{
    ASSERT_TRUE(Enter());
    const auto things = [] {
        std::vector<int> places;
        for (const UIFortuneTellerLootItemInfo& card : Teller().GetLootList()) places.push_back(card.originIndex);
        return places;
    };
    ASSERT_TRUE(Press("btnFree"));
    ASSERT_TRUE(Wait("the draw", [] { return !Teller().isFreePlay(); }));
    const auto before = things();
    practice::s_saidTime += 86'400;
    for (int i = 0; i < 5; ++i) { // five shuffles leave the same order by chance only
        const auto news = Teller().SendRefreshDataReq();
        ASSERT_TRUE(Wait("the news", [&] { return news.IsDone(); }));
    }
    EXPECT_TRUE(Screen().IsInPlay());
    EXPECT_EQ(things(), before);
    ASSERT_TRUE(Wait("the board again", [&] {
        if (GameUI::IsAnyDialogOpened()) PressKey(Key::Back);
        return !Screen().IsInPlay();
    }));
    EXPECT_TRUE(Teller().isFreePlay()) << "today's card";
    EXPECT_EQ(Won(), 1);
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

    // Twelve hours fill the chest on the map in six steps.
    for (const auto& [seconds, step] : {std::pair{299, 1}, {300, 2}, {7'199, 2}, {7'200, 3}, {43'199, 6}, {43'200, 6}}) {
        IdleGenerateMgr::SetNetwork(
            IdleGenerateNetwork{.info = IdleGenerateInfo{.idleId = "C2_E1_Normal", .duration = seconds, .maxTime = 43'200}});
        EXPECT_EQ(idle.ChestCount("C2"), step) << seconds;
    }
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
