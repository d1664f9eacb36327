#include "modes/daily/DailyBuff.h"
#include "modes/daily/DailyLogin.h"
#include "modes/daily/MapTreasure.h"

#include "battle/Battle.h"
#include "battle/Modes.h"
#include "battle/Ways.h"
#include "config/Days.h"
#include "core/Happenings.h"
#include "core/Nodes.h"
#include "engine/Guard.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/challenges/DailyChallenge.h"
#include "modes/city/BuildingBehavior.h"
#include "modes/events/SeasonEventMgr.h"
#include "modes/festival/FestivalScreens.h"
#include "modes/festival/SpecialEventMgr.h"
#include "player/PlayerMgr.h"
#include "proto/battle.pb.h"
#include "proto/event.pb.h"
#include "proto/practice.pb.h"
#include "proto/shop.pb.h"
#include "server/Battles.h"
#include "server/Handler.h"
#include "server/Time.h"
#include "server/World.h"
#include "shop/StoreMgr.h"
#include "support/GameTest.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Prompts.h"
#include "ui/hud/GameUICommon.h"

// Daily rewards and offers.
namespace kelmor
{
using namespace proto;

namespace
{

constexpr std::time_t kMidnight = 1'766'534'400; // a festival's day begins

class DaysTest : public GameTest
{
protected:
    ~DaysTest() override { WallClock::FollowDevice(); }
    static void At(std::time_t time)
    {
        practice::s_saidTime = time;
        WallClock::Follow(DateTime::FromUnix(time));
    }
    // The game runs on, and the server's clock with it.
    static void LiveUntil(std::time_t second)
    {
        while (KUtility::NowSecond() < second) {
            Frame(1);
            practice::s_saidTime = std::max<std::time_t>(practice::s_saidTime, KUtility::NowSecond());
        }
        Run(1);
    }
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
    CenterMessage({.title = "NOTICE_TITLE"});
    ASSERT_TRUE(Wait("a notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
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

    const practice::AnyHandler usual = *practice::FindHandler(MSG_DAILY_REWARD_REQ);
    const Guard over = [&] { practice::ReplaceHandler(MSG_DAILY_REWARD_REQ, usual); };
    practice::ReplaceHandler(MSG_DAILY_REWARD_REQ, [](practice::Player&, MessageBody&) { ADD_FAILURE() << "asked again"; });
    ASSERT_TRUE(Press("DailyLogin"));
    ASSERT_TRUE(Reach("DailyReward"));
    EXPECT_EQ(at(day), UIDailyClaimState::Claimed);
}

TEST_F(DaysTest, TheTwentyNinthClaimOfAMonthShowsWhatItBrings)
{
    At(kMidnight + 5 * 86'400 + 43'200); // 29 December
    server.With("player", [](practice::Player& me) {
        Win(me, "C2_E6_Normal");
        const Days days = practice::DaysOf(me);
        MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
        data.lastDailyLoginClaimCount = 28;
        data.lastDailyLoginClaimDate = days.Date(days.Today() - 1);
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Press("DailyLogin"));
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(States()[0], UIDailyClaimState::Claimed);
    EXPECT_EQ(States()[1], UIDailyClaimState::None);
}

// From 23:50 to 0:10, when a festival begins. Nothing is tapped meanwhile.
TEST_F(DaysTest, AGameThatIsLeftOpenOverMidnightShowsTheNewDay)
{
    At(kMidnight - 600);
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().level = 20;
        for (const char* node : {"C1_E1_Elite", "C1_E2_Elite", "C2_E6_Normal", "C3_E1_Normal", "C3_E4_Normal"}) Win(me, node);
        const Days days = practice::DaysOf(me);
        me.Change<MSG_PLAYER_DATA_RSP>().lastDailyLoginClaimDate = days.Date();
        me.Change<MSG_PLAYER_DATA_RSP>().lastDailyLoginClaimCount = 3;
        me.World().Change<DaysGifts>(me.Id()).blessed = practice::Now() - 7200;
        me.World().Change<Dares>(me.Id()).dailyDone = days.Today();
    });
    ASSERT_TRUE(EnterCity());
    Run(1);
    const SeasonEventMgr& season = SeasonEventMgr::Instance();
    EXPECT_EQ(DailyChallengeMgr::CurrentState(), DailyChallengeMgr::DailyChallengeState::Done);
    EXPECT_FALSE(SpecialEventMgr::Instance().CurrentEvent());
    EXPECT_FALSE(Notices::Has("DailyLogin"));
    EXPECT_LT(DailyBuffMgr::GetRemainingTime(), 0) << "today's is over";
    EXPECT_FALSE(CanPress("DailyBuff"));
    Happened({.kind = GAME_EVENT_TYPE_TRAIN, .count = 1});
    EXPECT_EQ(season.FindNode("Arts_Brew")->state, QUEST_STATE_TYPE_COMPLETE);

    LiveUntil(kMidnight + 600);
    EXPECT_EQ(DailyChallengeMgr::CurrentState(), DailyChallengeMgr::DailyChallengeState::Progressing);
    ASSERT_TRUE(SpecialEventMgr::Instance().CurrentEvent());
    EXPECT_EQ(SpecialEventMgr::Instance().CurrentEventState(), PREPARE);
    EXPECT_TRUE(Notices::Has("DailyLogin"));
    EXPECT_EQ(DailyBuffMgr::GetRemainingTime(), 0);
    EXPECT_EQ(season.FindNode("Arts_Brew")->state, QUEST_STATE_TYPE_INPROGRESS);
    EXPECT_TRUE(Press("DailyBuff"));
}

TEST_F(DaysTest, OneThingOfATreasureCostsOnceAndARefusalNothing)
{
    settings["RuneBagSize"] = "0"; // elixirs need no room for runes
    server.With("player", [](practice::Player& me) {
        Win(me, "C1_E5_Normal"); // opens the shop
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
    ASSERT_TRUE(Wait("it", [] { return GameUI::CurrentScreen() == "ScreenMapTreasure" && GameUI::IsIdle(); }));

    const practice::AnyHandler usual = *practice::FindHandler(MSG_MAP_TREASURE_BUY_REQ);
    practice::ReplaceHandler(MSG_MAP_TREASURE_BUY_REQ,
                             [](practice::Player& player, MessageBody&) { player.Refuse(MAP_TREASURE_BUY_ONE_FAIL); });
    MapTreasureMgr& treasure = MapTreasureMgr::Instance();
    Me().SetGemCurrency(9);
    ASSERT_TRUE(Press("MapTreasureOne"));
    ASSERT_TRUE(Wait("the way to more gems", [] { return GameUI::IsDialogOpened("Prompt"); }));
    GameUI::CloseDialog("Prompt");
    Me().SetGemCurrency(10);
    Run(1);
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

    const int before = Me().ItemCount("Elixir_Small");
    buy();
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "ScreenMapTreasure") << "the lid isn't up yet";
    ASSERT_TRUE(Wait("what was in it", [] { return GameUI::CurrentScreen() == "ChestOpen"; }));
    EXPECT_EQ(Me().GemCurrency(), 0);
    EXPECT_EQ(Me().ItemCount("Elixir_Small"), before + 1);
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
    DailyBuffMgr::HandleDailyBuffRsp({.remainingTime = 2});
    EXPECT_TRUE(Wait("its end", [] { return DailyBuffMgr::GetRemainingTime() == 0; }));

    server.With("player", [](practice::Player& me) {
        me.World().Change<DaysGifts>(me.Id()).blessed = practice::Now() - 3601; // today's is over
        me.Change<MSG_PLAYER_DATA_RSP>().gemCurrency = 20;
    });
    Send<MSG_PREMIUM_SHOP_BUY_REQ>({.packageId = "res_daily_boost"});
    EXPECT_TRUE(Wait("another one", [] { return DailyBuffMgr::GetRemainingTime() > 3500; }));
    EXPECT_TRUE(Wait("its words", [] { return GameUI::IsDialogOpened("GameThingGains"); }));

    server.With("player", [](practice::Player& me) { me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.clear(); });
    ASSERT_TRUE(EnterCity()); // anew
    Run(1);
    EXPECT_TRUE(GameUICommon::Current()->buttons->Button(HudButton::DailyBuff)) << "one can be bought before the first is free";
}

// On each third day.
class FestivalTest : public DaysTest
{
protected:
    testing::AssertionResult ComeAt(int second)
    {
        At(kMidnight + second);
        const testing::AssertionResult isThere = EnterCity();
        Run(1);
        return isThere;
    }
    static EventAreaBuildingState Look() { return EventAreaBuildingState(SpecialEventMgr::CurrentBuildingIndex()); }
    static std::string Said() { return Object::FindAll<GameDialogSpecialEvent>().front()->content->GetText(); }
    static void Tap() { BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_EVENTAREA, "tap_building", true); }
};

TEST_F(FestivalTest, TheGroundChangesBeforeThePlayersEyesAndHasBossesInTheOddHours)
{
    server.With("player", [](practice::Player& me) {
        Win(me, "C1_E1_Elite");
        for (BuildingInfo& building : me.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
        me.Give({{.thing = GameItem, .count = 100, .key = "Festival_Lantern"}});
    });
    ASSERT_TRUE(ComeAt(1795));
    EXPECT_EQ(Look(), EventAreaBuildingState::Prepare);
    Tap();
    ASSERT_TRUE(Wait("who invites", [] { return GameUI::IsDialogOpened("DialogSpecialEvent"); }));
    const std::string before = Said();
    practice::s_saidTime = kMidnight + 1803;
    ASSERT_TRUE(Wait("the lamps", [] { return Look() == EventAreaBuildingState::Start; }));
    EXPECT_EQ(Said(), before) << "it ends at midnight";
    EXPECT_NE(before.find("00:00"), std::string::npos) << before;
    ASSERT_TRUE(Press("SpecialEventGo")); // no bosses
    ASSERT_TRUE(Reach("Store"));
    ASSERT_TRUE(Wait("wares", [] { return StoreMgr::Instance().Items().size() == 6; }));
    const std::vector<UIStoreItemInfo> wares = StoreMgr::Instance().Items();
    ASSERT_EQ(Me().ItemCount("Festival_Lantern"), 100);
    StoreMgr::Instance().Buy(wares.front());
    ASSERT_TRUE(Wait("an awakening's shard", [&] { return Me().ItemCount(wares.front().thing.id) == 1; }));
    EXPECT_EQ(Me().ItemCount("Festival_Lantern"), 80);

    ASSERT_TRUE(ComeAt(3700));
    Tap();
    ASSERT_TRUE(Press("SpecialEventGo"));
    ASSERT_TRUE(Reach("ScreenEvent"));
    ASSERT_TRUE(Press("EventBoss_Quarry"));
    ASSERT_TRUE(Reach("ScreenEventBoss"));
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    Battle fight;
    fight.mode = &ModeOf(BATTLE_MODE_EVENT);
    EXPECT_EQ(WayOf(fight, {}).to, ContextNodeType::EventArea) << "to the other bosses";

    ASSERT_TRUE(ComeAt(5390));
    Tap();
    ASSERT_TRUE(Press("SpecialEventGo"));
    ASSERT_TRUE(Reach("ScreenEvent"));
    for (const char* tap : {"EventBoss_Quarry", "BattleSetupConfirm"}) ASSERT_TRUE(Press(tap));
    ASSERT_TRUE(Reach("BattlePveEditTeam"));
    LiveUntil(kMidnight + 5410);
    ASSERT_TRUE(Wait("the city", [] { return GameUI::CurrentScreen() == "Manor"; }, 20)) << "the bosses have left";
    Tap();
    ASSERT_TRUE(Press("SpecialEventGo"));
    ASSERT_TRUE(Reach("Store")) << "they stay half an hour";

    ASSERT_TRUE(ComeAt(86'400 - 600));
    EXPECT_EQ(SpecialEventMgr::Instance().EndingId(), "Festival");
    Tap();
    ASSERT_TRUE(Wait("what ends", [] { return GameUI::IsDialogOpened("DialogSpecialEvent"); }));
    for (const int day : {1, 2}) {
        ASSERT_TRUE(ComeAt(day * 86'400 + 3700));
        EXPECT_FALSE(SpecialEventMgr::Instance().CurrentEvent()) << "who is there on other days is somebody else";
    }
    std::vector<Thing> loots;
    SpecialEventMgr::CheckEventLoots(BATTLE_MODE_CAMPAIGN, loots);
    EXPECT_TRUE(loots.empty());
}

TEST_F(FestivalTest, SweepsBringItsMoneyAndItsLampGoesOutOnce)
{
    server.With("player", [](practice::Player& me) {
        Win(me, "C1_E1_Elite");
        for (BuildingInfo& building : me.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = false;
        me.Give({{.thing = GameItem, .count = 10, .key = "Raid_Ticket"}});
        me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E2_Normal", .score = 90});
    });
    ASSERT_TRUE(ComeAt(3600));
    EXPECT_TRUE(Notices::Has("FestivalGround"));
    Tap();
    ASSERT_TRUE(Wait("who invites", [] { return GameUI::IsDialogOpened("DialogSpecialEvent"); }));
    GameUI::CloseDialog("DialogSpecialEvent");
    Run(1);
    ASSERT_TRUE(SwitchTo(ContextNodeType::Campaign));
    ASSERT_TRUE(Wait("the map", [] { return GameUI::CurrentScreen() != "Manor" && GameUI::IsIdle(); }));
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
    ASSERT_TRUE(Reach("Manor"));
    Run(1);
    EXPECT_FALSE(Notices::Has("FestivalGround")) << "the player has looked at it";

    ASSERT_TRUE(CampaignMgr::Instance().RaidCampaignWithName("C1_E2_Normal", 3));
    ASSERT_TRUE(Wait("lanterns", [] { return Me().ItemCount("Festival_Lantern") >= 3 * 2; }));
    EXPECT_LE(Me().ItemCount("Festival_Lantern"), 3 * 4);
}

TEST_F(FestivalTest, ANewcomerHearsNothingOfIt)
{
    ASSERT_TRUE(ComeAt(3 * 3600));
    EXPECT_FALSE(SpecialEventMgr::Instance().CurrentEvent());
    std::vector<Thing> loots;
    SpecialEventMgr::CheckEventLoots(BATTLE_MODE_CAMPAIGN, loots);
    EXPECT_TRUE(loots.empty());
}

} // namespace
} // namespace kelmor
