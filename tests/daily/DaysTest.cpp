#include "modes/daily/DailyBuff.h"
#include "modes/daily/DailyLogin.h"
#include "modes/daily/MapTreasure.h"

#include "config/Days.h"
#include "core/Nodes.h"
#include "player/PlayerMgr.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Time.h"
#include "server/World.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"

// What waits each day.
namespace kelmor
{
using namespace proto;

namespace
{

class DaysTest : public GameTest
{
protected:
    static Player& Me() { return *PlayerMgr::GetLocalPlayer(); }
    static void Win(practice::Player& me, const char* node)
    {
        me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 90});
    }
    std::vector<UIDailyClaimState> States() const
    {
        std::vector<UIDailyClaimState> states;
        for (const UIDailyRewardItemInfo& day : DailyLoginMgr::Instance().GetItems()) states.push_back(day.claim);
        return states;
    }
};

TEST_F(DaysTest, TheFifthClaimOfAMonthIsStampedAndASecondVisitAsksNothing)
{
    server.With("player", [](practice::Player& me) {
        Win(me, "C2_E6_Normal");
        const Days days = practice::DaysOf(me);
        MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
        data.lastDailyLoginClaimCount = 4;
        data.lastDailyLoginClaimDate = days.Date(days.Today() - 1);
    });
    ASSERT_TRUE(EnterCity());
    const bool isNewMonth = UserDays().Date().day == 1;
    const int day = isNewMonth ? 1 : 5;
    ASSERT_TRUE(Press("DailyLogin"));
    ASSERT_TRUE(Wait("the month", [] { return GameUI::CurrentScreen() == "DailyReward" && GameUI::IsIdle(); }));
    const auto at = [&](int place) { return States().at(static_cast<std::size_t>(place - 1)); };
    if (!isNewMonth) EXPECT_EQ(at(4), UIDailyClaimState::Claimed);
    EXPECT_EQ(at(day), UIDailyClaimState::Ready);
    EXPECT_EQ(at(day + 1), UIDailyClaimState::None);
    ASSERT_TRUE(Wait("the stamp", [&] { return at(day) == UIDailyClaimState::Claimed; }, 2));
    ASSERT_TRUE(Wait("what it was", [] { return GameUI::IsDialogOpened("GameThingGains"); }, 3));
    EXPECT_FALSE(DailyLoginMgr::CanReq());
    GameUI::CloseDialog("GameThingGains");
    ASSERT_TRUE(Press("DailyRewardConfirm"));
    ASSERT_TRUE(Reach("Manor"));

    practice::ReplaceHandler(MSG_DAILY_REWARD_REQ, [](practice::Player&, MessageBody&) { ADD_FAILURE() << "asked again"; });
    ASSERT_TRUE(Press("DailyLogin"));
    ASSERT_TRUE(Reach("DailyReward"));
    EXPECT_EQ(at(day), UIDailyClaimState::Claimed);
}

TEST_F(DaysTest, OneThingOfATreasureCostsOnceAndARefusalNothing)
{
    server.With("player", [](practice::Player& me) {
        MsgMapTreasureRsp& offer = me.Change<MSG_MAP_TREASURE_RSP>();
        offer = {.chapter = 1, .unitPrice = 10};
        for (int i = 0; i < 5; ++i)
            offer.items.push_back({.item = GameThingInfo{.thing = GameItem, .count = 1, .key = "Elixir_Small"}});
        me.World().Change<DaysGifts>(me.Id()).treasureLeaves = practice::Now() + 1000;
        me.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 10;
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Wait("the offer", [] { return MapTreasureMgr::IsTriggered(1); }));
    ASSERT_TRUE(SwitchIn(ContextNodeType::MapTreasure));
    ASSERT_TRUE(Reach("ScreenMapTreasure"));

    const practice::AnyHandler usual = *practice::FindHandler(MSG_MAP_TREASURE_BUY_REQ);
    practice::ReplaceHandler(MSG_MAP_TREASURE_BUY_REQ,
                             [](practice::Player& player, MessageBody&) { player.Refuse(MAP_TREASURE_BUY_ONE_FAIL); });
    MapTreasureMgr& treasure = MapTreasureMgr::Instance();
    const auto buy = [&] {
        ASSERT_TRUE(Press("MapTreasureOne"));
        ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("StoreRefreshConfirmation"); }));
        ASSERT_TRUE(Press("buttonConfirm"));
    };
    buy();
    Run(3);
    EXPECT_EQ(Me().GemCurrency(), 10);
    EXPECT_EQ(GameUI::CurrentScreen(), "ScreenMapTreasure");
    practice::ReplaceHandler(MSG_MAP_TREASURE_BUY_REQ, usual);
    for (int i = 0; i < 10 && GameUI::IsDialogOpened("Message"); ++i) GameUI::CloseDialog("Message"), Run(0.5);

    buy();
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "ScreenMapTreasure") << "the lid isn't up yet";
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen"; }));
    EXPECT_EQ(Me().GemCurrency(), 0);
    EXPECT_EQ(Me().ItemCount("Elixir_Small"), 1);
    EXPECT_EQ(std::ranges::count(treasure.GetTreasureInfos(), true, &UITreasureThingInfo::isBuy), 1);
    EXPECT_EQ(treasure.PriceBuyAll(), 32) << "four are left";
}

TEST_F(DaysTest, ABlessingMakesVictoriesRicherAndRunsOut)
{
    server.With("player", [](practice::Player& me) { Win(me, "C3_E4_Normal"); });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("DailyBuff"));
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("Prompt"); }));
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(Wait("the blessing", [] { return DailyBuffMgr::GetRemainingTime() > 3500; }));
    EXPECT_TRUE(MgrResDailyBuff::GetEnableFromId("Gold"));
    EXPECT_FALSE(MgrResDailyBuff::GetEnableFromId("Tickets"));
    server.With("player", [](practice::Player& me) { me.World().Change<DaysGifts>(me.Id()).blessed = 1; });
    Run(3601);
    EXPECT_TRUE(Wait("its end", [] { return DailyBuffMgr::GetRemainingTime() == 0; }));
}

} // namespace
} // namespace kelmor
