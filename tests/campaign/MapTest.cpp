#include "app/OnlyTap.h"
#include "assets/LooseBundles.h"
#include "assets/ModelSlot.h"
#include "battle/Battle.h"
#include "battle/Plan.h"
#include "battle/abilities/EnemyBot.h"
#include "battle/flow/CombatMgr.h"
#include "battle/report/GameScreenCombatReport.h"
#include "collection/units/UseItem.h"
#include "core/GameModes.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Camera.h"
#include "engine/Device.h"
#include "engine/ui/UIFollow.h"
#include "engine/ui/UITouch.h"
#include "modes/campaign/CampaignMgr.h"
#include "modes/campaign/map/CampaignConfig.h"
#include "modes/campaign/map/CampaignMap.h"
#include "modes/campaign/map/CampaignNode.h"
#include "modes/campaign/map/CampaignRegion.h"
#include "modes/campaign/map/MapHuds.h"
#include "modes/city/BuildingCtrl.h"
#include "modes/idle/IdleGenerateMgr.h"
#include "player/PlayerMgr.h"
#include "player/Stars.h"
#include "proto/event.pb.h"
#include "server/Handler.h"
#include "server/Time.h"
#include "social/quests/QuestMgr.h"
#include "support/GameTest.h"
#include "ui/Entrances.h"
#include "ui/GameUI.h"
#include "ui/Tabs.h"

namespace kelmor
{
using namespace proto;

namespace
{

class MapTest : public GameTest
{
protected:
    static CampaignMgr& Campaign() { return CampaignMgr::Instance(); }

    // Simulates the server's message.
    static void HaveWon(const std::vector<std::string>& nodes)
    {
        std::vector<CampaignRecord> records;
        for (const std::string& node : nodes) records.push_back({.name = node, .score = 90});
        Me().SetLevel(10);
        Me().Get<CampaignRecords>().ReloadCampaignHistory(std::move(records));
    }
    // The battles of the first chapters, however many there are. They are known once the game runs.
    static std::vector<std::string> Chapters(int count)
    {
        std::vector<std::string> names;
        for (int chapter = 1; chapter <= count; ++chapter)
            for (const ResCampaignInfo* node : CampaignMgr::Nodes().Of(chapter, CampaignDifficultyNormal))
                names.push_back(node->uniqueName);
        return names;
    }
    testing::AssertionResult EnterMap(const std::vector<std::string>& won = {})
    {
        if (const auto inCity = EnterCity(); !inCity) return inCity;
        if (!won.empty()) HaveWon(won);
        if (const auto pressed = Press("buttonBattle"); !pressed) return pressed;
        return Reach("Campaign");
    }
    static void TapOn(const Object& object)
    {
        const Vec2 place(Camera::Main()->WorldToScreen(object.Position()));
        LookAt(place);
        Swipe(place, place + Vec2(30, 0), 2); // a thumb rolls
    }
    static bool AllAre(int chapter, CampaignNode::State state)
    {
        const CampaignRegionArea* area = CampaignMap::Instance()->GetArea(chapter);
        return std::ranges::all_of(area->Nodes(), [&](const CampaignNode* node) { return node->NodeState() == state; });
    }
};

TEST_F(MapTest, FromANodeToItsRewardAndTheNextOne)
{
    const auto held = [] {
        return Me().ItemCount("Elixir_Small") + Me().ItemCount("Raid_Ticket") + Me().ItemCount("ChestBronzeKey");
    };
    ASSERT_TRUE(EnterMap());
    const int before = held();
    ASSERT_TRUE(Wait("the nodes", [] { return AllAre(1, CampaignNode::State::BobEnd); }));
    TapOn(Campaign().GetNode("C1_E2")->Top()); // not open yet
    Run(1);
    EXPECT_EQ(GameUI::CurrentScreen(), "Campaign");

    TapOn(Campaign().GetNode("C1_E1")->Top());
    ASSERT_TRUE(Reach("BattlePveSetup"));
    ASSERT_TRUE(Press("BattleSetupConfirm"));
    ASSERT_TRUE(Reach("CombatDeploy"));
    static_cast<void>(PlayTest::Press("Begin")); // unless it was tapped away on the way there
    ASSERT_TRUE(Wait("the fight", [] { return GameUI::CurrentScreen() == "CombatNew"; }));
    EnemyBot::EnableCombat(TEAM_FRIEND, true);
    ASSERT_TRUE(Wait("the report", [] { return GameUI::CurrentScreen() == "CombatReport"; }, 130));
    const int stars = StarsOf(CombatMgr::Instance().Result().score);
    EXPECT_GT(stars, 0);
    const auto isHeardOut = [] { // what it brought, in several dialogs
        const bool isBack = GameUI::CurrentScreen() == "Campaign" && GameUI::IsIdle() && LevelMgr::Instance().IsFinished();
        if (!isBack) TapOnlyButton(OfSeveral::Main);
        return isBack;
    };
    ASSERT_TRUE(Wait("the map", isHeardOut, 60));

    EXPECT_EQ(StarsOf(CampaignRecords::GetRecord("C1_E1_Normal")->score), stars);
    EXPECT_GT(held(), before);
    EXPECT_TRUE(ItemUse().Step("Elixir_Small", UnitKind::Hero, "HC001")) << "what was won makes stronger";
    ASSERT_TRUE(Wait("the nodes", [] { return AllAre(1, CampaignNode::State::BobEnd); }));
    TapOn(Campaign().GetNode("C1_E2")->Top());
    ASSERT_TRUE(Reach("BattlePveSetup"));
    EXPECT_EQ(Campaign().GetNodeInfo()->link, "C1_E2_Normal");
}

// Otherwise the same page would open again, behind itself.
TEST_F(MapTest, NoTapOnAPageReachesTheMapBehindIt)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_TRUE(Press("buttonFight"));
    ASSERT_TRUE(Reach("BattlePveSetup"));
    const Vec2 screen(Device::Facts().screenWidth, Device::Facts().screenHeight);
    for (const float x : {0.1f, 0.3f, 0.5f, 0.7f, 0.9f})
        for (const float y : {0.02f, 0.1f, 0.5f, 0.98f})
            EXPECT_NE(UITouch::Topmost(screen * Vec2(x, y)), nullptr) << x << " " << y;
}

// Its figure has a collider of its own.
TEST_F(MapTest, ATapOnABosssHeadOpensItsPage)
{
    practice::s_saidTime = 1'766'563'200 + 7200 + 100; // the boss of chapter 2 has come
    const std::vector<std::string> won{"C1_E1_Normal", "C1_E2_Normal", "C1_E3_Normal", "C1_E4_Normal",
                                       "C1_E5_Normal", "C1_E6_Normal", "C1_E7_Normal", "C1_E1_Elite"};
    server.With("player", [&](practice::Player& player) {
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        data.level = 10;
        for (const std::string& node : won) data.campaignHistory.push_back({.name = node, .score = 90});
    });
    ASSERT_TRUE(EnterCity());
    UseLooseBundles(SourceFolder("data/bundles"));
    ASSERT_TRUE(Wait("the boss", [] { return Entrances::Of("WorldBoss").IsOn(); }));
    ASSERT_TRUE(Press("buttonBattle"));
    ASSERT_TRUE(Reach("Campaign"));
    const auto figure = []() -> Object* {
        const Object* place = CampaignMap::Instance()->GetArea(2)->GetObject().Child("worldboss");
        const auto* slot = place ? place->GetBelow<ModelSlot>(true) : nullptr;
        return slot ? slot->Model() : nullptr;
    };
    ASSERT_TRUE(Wait("its figure", [&] { return figure() != nullptr; }));
    Run(2);
    const Bounds body = BoundsCalculator::GetBounds(*figure());
    Tap(Vec2(Camera::Main()->WorldToScreen(body.center + Vec3(0, body.size.y * 0.35f, 0))));
    EXPECT_TRUE(Reach("WorldBossCampaignSetup"));
}

TEST_F(MapTest, OnlyAFullChestOffersItsContents)
{
    ASSERT_TRUE(EnterMap());
    ASSERT_TRUE(Wait("the nodes", [] { return AllAre(1, CampaignNode::State::BobEnd); }));
    for (const auto& [seconds, words] : {std::pair{10, "IDLE/LOOK"}, {4'000, "IDLE/CLAIM"}}) {
        IdleGenerateMgr::SetNetwork(
            IdleGenerateNetwork{.info = IdleGenerateInfo{.idleId = "C1_E1_Normal", .duration = seconds, .maxTime = 43'200}});
        Frame();
        const auto huds = Object::FindAll<UICampaignHUD>();
        const auto chest = std::ranges::find_if(huds, [](const UICampaignHUD* hud) { return hud->Shown().stage > 0; });
        ASSERT_NE(chest, huds.end());
        EXPECT_EQ((*chest)->btnClaim->GetText(), Text(words).Shown());
    }
    EXPECT_FALSE(Object::Find("noticeNewNormal"));
    Campaign().SetSelectedDifficulty(CampaignDifficultyElite);
    Frame();
    EXPECT_TRUE(Object::Find("noticeNewNormal")) << "the chest waits behind this tab";
}

TEST_F(MapTest, ATapFliesIntoAChapterThatIsReached)
{
    ASSERT_TRUE(EnterMap(
        {"C1_E1_Normal", "C1_E2_Normal", "C1_E3_Normal", "C1_E4_Normal", "C1_E5_Normal", "C1_E6_Normal", "C1_E7_Normal"}));
    EXPECT_EQ(Campaign().RegionNo(), 2) << "where the road goes on";
    ASSERT_TRUE(Press("CampaignTurnBack"));
    ASSERT_FALSE(Campaign().IsRegionView());
    Run(4);
    const CampaignMap& map = *CampaignMap::Instance();
    const Object& camera = Camera::Main()->GetObject();

    const Vec3 before = camera.Position();
    ASSERT_NE(map.GetArea(3), nullptr) << "one sees where the road leads";
    TapOn(*map.GetArea(3)->guideArea);
    Run(0.5);
    EXPECT_EQ(camera.Position(), before);

    const Object& forest = *map.GetArea(2)->guideArea;
    const Vec3 place = Camera::Main()->WorldToScreen({forest.Position().x, 0, forest.Position().z - 8});
    Tap({place.x, place.y});
    ASSERT_EQ(Campaign().RegionNo(), 2);
    Run(1);
    EXPECT_TRUE(AllAre(2, CampaignNode::State::Bob)) << "they wait for the camera";
    const Vec3 nearly = camera.Position();
    Run(0.3);
    const Vec3 there = camera.Position();
    EXPECT_NE(there, nearly);
    Run(1);
    EXPECT_EQ(camera.Position(), there);
    ASSERT_TRUE(Wait("the nodes", [] { return AllAre(2, CampaignNode::State::BobEnd); }));

    ASSERT_TRUE(Press("CampaignTurnBack"));
    EXPECT_TRUE(AllAre(2, CampaignNode::State::Sink));
    ASSERT_TRUE(Wait("the way back", [] { return AllAre(2, CampaignNode::State::SinkEnd); }));
    EXPECT_FALSE(Campaign().IsRegionView());

    const auto names = [] { return UIHudRoot::Current()->GetAllBelow<UIMapRegionInfo>(true).size(); };
    EXPECT_GT(names(), 0u);
    ASSERT_TRUE(SwitchTo(ContextNodeType::Manor));
    ASSERT_TRUE(Reach("Manor"));
    EXPECT_EQ(names(), 0u) << "they go with the map";
}

TEST_F(MapTest, SweepsTakeTicketsAndARefusalGivesThemBack)
{
    ASSERT_TRUE(EnterCity());
    HaveWon({"C1_E1_Elite"});
    Player& me = Me();
    me.UpdateItem("Raid_Ticket", 5);
    me.UpdateItem("Challenge_Ticket", 5);
    MsgCampaignRaidReq asked;
    const practice::AnyHandler usual = *practice::FindHandler(MSG_CAMPAIGN_RAID_REQ);
    practice::ReplaceHandler(MSG_CAMPAIGN_RAID_REQ, [&asked](practice::Player& player, MessageBody& body) {
        asked = body.Make(BodyOf<MSG_CAMPAIGN_RAID_REQ>::kField);
        if (asked.raidCount == 2) return player.Refuse(NOT_ENOUGH_FOOD);
        player.Send<MSG_CAMPAIGN_RAID_RSP>({.rewards = {{.thing = GameItem, .count = 1, .key = "Elixir_Small"}}});
    });

    EXPECT_FALSE(Campaign().RaidCampaignWithName("C1_E1_Elite", 0));
    EXPECT_FALSE(Campaign().RaidCampaignWithName("C1_E2_Elite", 1)) << "never won";
    ASSERT_TRUE(Campaign().RaidCampaignWithName("C1_E1_Elite", 2, false));
    EXPECT_EQ(me.ItemCount("Raid_Ticket"), 3);
    EXPECT_EQ(me.ItemCount("Challenge_Ticket"), 3);
    ASSERT_TRUE(Wait("the refusal", [&] { return me.ItemCount("Raid_Ticket") == 5; }));
    EXPECT_EQ(me.ItemCount("Challenge_Ticket"), 5);
    EXPECT_EQ(asked.raidCount, 2);
    EXPECT_EQ(asked.challangeTicketsCount, 2);
    EXPECT_EQ(asked.raidCampaign, "C1_E1_Elite");

    GameUI::CloseDialog("Message");
    me.UpdateItem("Challenge_Ticket", 0);
    EXPECT_FALSE(Campaign().RaidCampaignWithName("C1_E1_Elite", 1, false));
    ASSERT_TRUE(Wait("where there are more", [] { return GameUI::IsDialogOpened("InventoryInfo"); }));
    GameUI::CloseDialog("InventoryInfo");
    me.UpdateItem("Challenge_Ticket", 5);

    ASSERT_TRUE(Campaign().RaidCampaignWithName("C1_E1_Elite", 1, false));
    ASSERT_TRUE(Wait("the rewards", [] { return GameUI::IsAnyDialogOpened(); }));
    EXPECT_EQ(me.ItemCount("Raid_Ticket"), 4);
    practice::ReplaceHandler(MSG_CAMPAIGN_RAID_REQ, usual);
}

TEST_F(MapTest, AnotherFightInEliteNamesItsTicketToo)
{
    ASSERT_TRUE(EnterCity());
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().level = 20;
        for (const std::string& node : Chapters(99)) // all
            me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = node, .score = 90});
        me.Give({{.thing = GameItem, .count = 1, .key = "Challenge_Ticket"}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::Campaign));
    ASSERT_TRUE(Reach("Campaign"));
    Campaign().OpenCampaign("C1_E1_Elite");
    ASSERT_TRUE(Reach("BattlePveSetup"));
    ASSERT_TRUE(TakeSteps({{"BattleSetupConfirm", "BattlePveEditTeam"}, {"EditTeamConfirm", "CombatDeploy"}}));
    EXPECT_EQ(Object::Find("ticketValue")->Get<UIAmount>()->GetText(), "1");
    CombatMgr::Instance().ShowReport({.result = CombatResult_Victory, .score = 30});
    ASSERT_TRUE(Reach("CombatReport"));
    Run(0.1);
    const auto& report = *Object::Find("screen_combatreport")->Get<GameScreenCombatReport>();
    EXPECT_EQ(report.labelRetryFoodCost->GetText(), std::to_string(Battle::Current().plan->cost().amount));
    EXPECT_EQ(report.labelRetryTicket->GetText(), "1");
    EXPECT_TRUE(report.labelRetryTicket->GetObject().IsActive());
}

TEST_F(MapTest, SweepsCountForTheDayAndForTheSeason)
{
    server.With("player", [](practice::Player& me) {
        me.Change<MSG_PLAYER_DATA_RSP>().level = 20;
        for (int chapter = 1; chapter <= 2; ++chapter)
            for (int node = 1; node <= 7; ++node)
                me.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back(
                    {.name = fmt::format("C{}_E{}_Normal", chapter, node), .score = 90});
        me.Give({{.thing = GameItem, .count = 3, .key = "Raid_Ticket"}, {.thing = GameFoodCurrency, .count = 60}});
    });
    ASSERT_TRUE(EnterCity());
    Run(1);
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(Campaign().RaidCampaignWithName("C1_E1_Normal", 1));
        Run(2);
        ASSERT_TRUE(Reach("Manor"));
    }
    ASSERT_TRUE(QuestMgr::Instance().Find("Daily_Road")->IsComplete());
    QuestMgr::Instance().FinishQuest("Daily_Road");
    Run(3);
    EXPECT_TRUE(QuestMgr::Instance().IsInHistoryQuest("Daily_Road"));
    server.With("player", [](practice::Player& me) { // two of them are enough
        const auto& taken = me.Get<MSG_PLAYER_DATA_RSP>().seasonEvent->historyEventNode;
        EXPECT_NE(std::ranges::find(taken, "Road_Sweep", &QuestHistoryNode::baseId), taken.end());
    });
    Me().UpdateItem("Raid_Ticket", 0);
    EXPECT_FALSE(Campaign().RaidCampaignWithName("C1_E1_Normal", 1));
    EXPECT_TRUE(Wait("where there are more", [] { // behind the rewards, and a question that would lead to the map
        const bool isShown = GameUI::IsDialogOpened("InventoryInfo");
        if (GameUI::GetCurDialogName() == "Prompt")
            GameUI::CloseDialog("Prompt");
        else if (!isShown && GameUI::IsAnyDialogOpened())
            TapOnlyButton();
        return isShown;
    }));
}

TEST_F(MapTest, WhoHasTooManyRunesIsLedToThem)
{
    ASSERT_TRUE(EnterCity());
    Campaign().RuneFullWarning(true, 100'000, {});
    ASSERT_TRUE(Press(Text("TIP/RUNE_FULL_USE").Shown()));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_EQ(Object::Find("screen_hero")->Get<TabManager>()->Current(), "runes");
}

TEST_F(MapTest, AGateOpensItsModeWithItsRow)
{
    static std::string s_opened;
    ASSERT_TRUE(EnterCity());
    std::vector<std::string> won = Chapters(2);
    won.insert(won.end(), {"C3_E1_Normal", "C3_E2_Normal", "C3_E3_Normal"});
    ASSERT_TRUE(EnterMap(won));
    ASSERT_EQ(Campaign().RegionNo(), 3);
    ASSERT_TRUE(Wait("the nodes", [] { return AllAre(3, CampaignNode::State::BobEnd); }));
    const auto usual = std::exchange(Entrances::Of("Crusader").open, [](const std::string& row) { s_opened = row; });
    TapOn(Campaign().GetNode("Crusader")->GetObject());
    Run(1);
    EXPECT_EQ(s_opened, UniqueNodeName("Crusader", CampaignDifficultyUnknown));
    Entrances::Of("Crusader").open = usual;
}

} // namespace
} // namespace kelmor
