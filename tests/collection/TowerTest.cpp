#include "collection/towers/GameScreenUnitCN.h"
#include "collection/units/UseItem.h"
#include "core/Nodes.h"
#include "proto/Record.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"

namespace kelmor
{

namespace
{

struct TowerTest : PlayerTest
{
    TowerTest()
    {
        Configuration().LoadGameConfig();
        Me().SetLevel(20);
    }
    TowerMgr& towers = Me().Get<TowerMgr>();
    static std::vector<std::string> Ids(const std::vector<UIAuxiliaryItemBaseInfo>& list)
    {
        std::vector<std::string> ids;
        for (const auto& tower : list) ids.push_back(tower.id);
        return ids;
    }
};

TEST_F(TowerTest, PowerFollowsFromLevelStarAndRank)
{
    EXPECT_EQ(TowerMgr::TowerPowerCalc({.star = 1, .level = 1, .colorRank = 1}), 260);
    EXPECT_EQ(TowerMgr::TowerPowerCalc({.star = 2, .level = 1, .colorRank = 1}), 325);
    EXPECT_EQ(TowerMgr::TowerPowerCalc({.star = 3, .level = 10, .colorRank = 2}), 1020);
    EXPECT_EQ(TowerMgr::TowerPowerCalc({.star = 5, .level = 50, .colorRank = 5}), 5400);
}

TEST_F(TowerTest, ListsShowTheNewOnesFirstAndWhatIsStillStonesLast)
{
    towers.Load({{.type = "Watchtower", .star = 1, .level = 9, .colorRank = 1},
                 {.type = "Kettle", .star = 2, .level = 3, .colorRank = 1},
                 {.type = "Kettle", .star = 5, .level = 20, .donateOwner = "ally", .colorRank = 1}});
    Me().ModItem("Stone_Stormpole", 1);
    EXPECT_THAT(Ids(towers.GetItemList()), ElementsAre("Watchtower", "Kettle", "Stormpole"));
    EXPECT_TRUE(towers.GetItemList().back().invalid);
    EXPECT_THAT(Ids(towers.GetAuxiliaryList()), ElementsAre("ally_Kettle", "Watchtower", "Kettle"));
    EXPECT_FALSE(towers.HasNews());

    towers.UpdateBlueprints({{.type = "Ballista", .star = 1, .level = 1, .colorRank = 1}});
    EXPECT_THAT(Ids(towers.GetItemList()), ElementsAre("Ballista", "Watchtower", "Kettle", "Stormpole"));
    EXPECT_TRUE(towers.HasNews());
    towers.See("Ballista");
    EXPECT_FALSE(towers.HasNews());
}

TEST_F(TowerTest, ADetailTellsWhatTheNextLevelAndStarBring)
{
    towers.Load({{.type = "Stormpole", .star = 4, .level = 10, .colorRank = 1, .starExp = 3},
                 {.type = "Kettle", .star = 5, .level = 10, .colorRank = 1}});
    Me().ModItem("Stone_Stormpole", 4);
    Me().defInfo.tower = ShootingTower{.type = "Kettle", .donatedOwner = std::string("ally")};
    const auto pole = towers.GetAuxiliaryDetail("Stormpole"), kettle = towers.GetAuxiliaryDetail("Kettle");
    EXPECT_EQ(pole->starExp, 7);
    EXPECT_EQ(pole->specialSkill.name, "StormCall");
    const std::set<std::string> told{pole->mainStats,           pole->mainStatsNextLevel,
                                     pole->abilityDesc,         pole->abilityDescNextLevel,
                                     pole->abilityDescNextStar, ""};
    EXPECT_EQ(told.size(), 6u) << "each is another text, none is empty";
    EXPECT_EQ(kettle->abilityDescNextStar + kettle->mainStatsNextStar, "");
    EXPECT_FALSE(kettle->deployed) << "an ally's stands there";
    EXPECT_TRUE(towers.GetAuxiliaryDetail("Ballista")->invalid);
    EXPECT_FALSE(towers.GetAuxiliaryDetail("Nonsense"));
    EXPECT_FALSE(towers.GetAuxiliaryItemStats("Kettle").empty());
    EXPECT_TRUE(towers.GetAuxiliaryItemStats("Ballista").empty());
}

// The server increases the rank; the chest screen shows it.
TEST_F(TowerTest, ARankThatRoseIsToldOnceFromWhereItBegan)
{
    const auto rise = [&](const char* type, int star, int rank) {
        Hear<MSG_TOWER_UPDATE_RSP>({.updates = {{.type = type, .star = star, .level = 1, .colorRank = rank}}});
    };
    rise("Kettle", 3, 1);
    EXPECT_FALSE(towers.TakeRankUpTip("Kettle", 1)) << "a new one of the first rank";
    rise("Kettle", 2, 2);
    EXPECT_EQ(towers.Find("Kettle")->info.star, 3) << "it loses no star by that";
    rise("Kettle", 3, 3);
    const auto tip = towers.TakeRankUpTip("Kettle", 3);
    ASSERT_TRUE(tip);
    EXPECT_EQ(tip->colorRankOld, 1);
    EXPECT_EQ(tip->name, "HERO/KETTLE");
    EXPECT_FALSE(towers.TakeRankUpTip("Kettle", 3));

    towers.IgnoreRankUp("Kettle");
    rise("Kettle", 3, 4);
    rise("Kettle", 3, 5);
    EXPECT_FALSE(towers.TakeRankUpTip("Kettle", 4));
    EXPECT_TRUE(towers.TakeRankUpTip("Kettle", 5));
}

// ---- with the practice server

struct TowerDeedTest : OnlinePlayerTest
{
    ~TowerDeedTest() override
    {
        if (usual) practice::ReplaceHandler(MSG_TOWER_ADD_STAR_REQ, usual);
    }
    void Begin(const TowerBlueprint& tower, const std::vector<GameThingInfo>& items)
    {
        server.With("ansa", [&](practice::Player& player) {
            player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints = {tower};
            player.Change<MSG_PLAYER_DATA_RSP>().level = 10;
            player.Give(items);
        });
        LogIn();
        Configuration().LoadGameConfig();
        usual = *practice::FindHandler(MSG_TOWER_ADD_STAR_REQ);
        practice::ReplaceHandler(MSG_TOWER_ADD_STAR_REQ, [this](practice::Player& player, MessageBody& body) {
            asked = body.Make(BodyOf<MSG_TOWER_ADD_STAR_REQ>::kField);
            usual(player, body);
        });
    }
    static TowerMgr& Towers() { return Me().Get<TowerMgr>(); }
    static const TowerBlueprint& Tower(const char* type) { return Towers().Find(type)->info; }
    // The server agrees: nothing was refused, and what it has is what is shown.
    void ExpectAgreement(const char* type)
    {
        Run(1);
        const TowerBlueprint here = Tower(type);
        EXPECT_EQ(server.Count(MSG_PLAYER_DATA_REQ), 1);
        server.With("ansa", [&](practice::Player& player) {
            const auto& there = player.Get<MSG_PLAYER_DATA_RSP>().towerBlueprints;
            EXPECT_EQ(Write(*std::ranges::find(there, type, &TowerBlueprint::type)), Write(here));
        });
    }
    practice::AnyHandler usual;
    MsgTowerStarEXReq asked;
};

TEST_F(TowerDeedTest, AStarTakesOnlyTheStonesThatAreMissing)
{
    Begin({.type = "Watchtower", .star = 1, .level = 1, .exp = 0, .colorRank = 1, .starExp = 3},
          {Items("Stone_Watchtower", 7)});
    EXPECT_EQ(Towers().GetAuxiliaryDetail("Watchtower")->power, 260);
    ASSERT_TRUE(Towers().EvolveUnit("Watchtower"));
    EXPECT_EQ(Towers().GetAuxiliaryDetail("Watchtower")->power, 325);
    EXPECT_EQ(Me().ItemCount("Stone_Watchtower"), 0);
    EXPECT_FALSE(Towers().EvolveUnit("Watchtower"));
    ExpectAgreement("Watchtower");
    EXPECT_EQ(asked.itemCount, 7);
}

TEST_F(TowerDeedTest, AStarThatIsPaidAlreadyTakesNoStones)
{
    Begin({.type = "Watchtower", .star = 1, .level = 1, .exp = 0, .colorRank = 1, .starExp = 14},
          {Items("Stone_Watchtower", 7)});
    ASSERT_TRUE(Towers().EvolveUnit("Watchtower"));
    EXPECT_EQ(Tower("Watchtower").star, 2);
    EXPECT_EQ(Tower("Watchtower").starExp, 4) << "the surplus counts for the next one";
    EXPECT_EQ(Me().ItemCount("Stone_Watchtower"), 7);
    ExpectAgreement("Watchtower");
    EXPECT_EQ(asked.itemCount, 0);
}

TEST_F(TowerDeedTest, PlansBuildUpToThePlayersLevelAndAreToldTogether)
{
    Begin({.type = "Kettle", .star = 1, .level = 9, .exp = 0, .colorRank = 1},
          {Items("Plan_Small", 60), Items("Plan_Large", 2)});
    ItemUse finger;
    for (int i = 0; i < 4; ++i) EXPECT_TRUE(finger.Step("Plan_Small", UnitKind::Tower, "Kettle"));
    EXPECT_EQ(Tower("Kettle").exp, 240);
    EXPECT_EQ(server.Count(MSG_TOWER_UPGRADE_REQ), 0);
    EXPECT_TRUE(finger.Step("Plan_Large", UnitKind::Tower, "Kettle"));
    finger.End();
    EXPECT_EQ(Tower("Kettle").level, 10);
    EXPECT_FALSE(finger.Step("Plan_Small", UnitKind::Tower, "Kettle"));
    EXPECT_THAT(voice.toasts, ElementsAre("TOWER_EXP_FULL"));
    EXPECT_EQ(Me().ItemCount("Plan_Small"), 56);
    ExpectAgreement("Kettle");
    EXPECT_EQ(server.Count(MSG_TOWER_UPGRADE_REQ), 2);
}

TEST_F(TowerDeedTest, StonesOfAnyTowerFillUpToTheNextStarAndCornerstonesGoOn)
{
    Begin({.type = "Kettle", .star = 4, .level = 1, .exp = 0, .colorRank = 1, .starExp = 80},
          {Items("Wildcard_Unit", 40), Items("Cornerstone", 30), Items("Stone_Kettle", 15), Items("Stone_Ballista", 1)});
    ItemUse finger;
    EXPECT_FALSE(finger.Step("Stone_Ballista", UnitKind::Tower, "Kettle")) << "somebody else's";
    EXPECT_TRUE(finger.Step("Wildcard_Unit", UnitKind::Tower, "Kettle", 9));
    EXPECT_EQ(Me().ItemCount("Wildcard_Unit"), 35);
    EXPECT_EQ(Me().ItemCount("Stone_Kettle"), 20);
    EXPECT_TRUE(finger.Step("Cornerstone", UnitKind::Tower, "Kettle", 30));
    EXPECT_EQ(Me().ItemCount("Cornerstone"), 26);
    EXPECT_EQ(Tower("Kettle").star, 5);
    EXPECT_FALSE(finger.Step("Cornerstone", UnitKind::Tower, "Kettle"));
    EXPECT_FALSE(finger.Step("Wildcard_Unit", UnitKind::Tower, "Kettle"));
    EXPECT_THAT(voice.toasts, ElementsAre("UNIT/UNIT_STAR_FULL", "UNIT/UNIT_STAR_FULL"));
    ExpectAgreement("Kettle");
}

// ---- on its screen

struct TowerScreenTest : GameTest
{
    void Open()
    {
        server.With("player", [](practice::Player& player) {
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.level = 20;
            data.towerBlueprints = {{.type = "Watchtower", .star = 1, .level = 5, .exp = 0, .colorRank = 1}};
            player.Give({Items("Stone_Watchtower", 10), Items("Stone_Kettle", 10), Items("Plan_Large", 5)});
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::UnitsCN));
        ASSERT_TRUE(Reach("UnitsCN"));
        screen = Object::Find("screen_units")->Get<GameScreenUnitCN>();
        Frame();
    }
    Ref<GameScreenUnitCN> screen;
};

TEST_F(TowerScreenTest, ATowerIsFedAndGetsAStar)
{
    Open();
    EXPECT_EQ(screen->labelHeroName->GetText(), "Watchtower");
    UIExpItem& plan = *screen->skillInfo->expItemListView->items->Cell(0);
    plan.Tell(OnPress_, true);
    Run(0.65);
    EXPECT_FALSE(screen->panelEvolveup->IsActive());
    plan.Tell(OnPress_, false);
    ASSERT_TRUE(screen->panelEvolveup->IsActive()) << "all at once, when the finger lifts";
    EXPECT_EQ(screen->panelEvolveup->statGrid->Records().front().oldValue, 5.0f);
    ASSERT_TRUE(Press("improveStarBtn"));
    EXPECT_EQ(screen->starRating->Stars(), 2);
    EXPECT_FALSE(screen->improveStarBtn->IsActive());
}

TEST_F(TowerScreenTest, EnoughStonesBuildATower)
{
    Open();
    ASSERT_TRUE(Press("btnRightRotate"));
    EXPECT_EQ(screen->labelHeroName->GetText(), "Pitch Kettle");
    EXPECT_FALSE(screen->tabStats->IsActive());
    ASSERT_TRUE(Press("btnSummon"));
    screen->btnSummon->Tell(OnClick_); // a second tap
    ASSERT_TRUE(Wait("the tower", [&] { return screen->tabStats->IsActive(); }));
    EXPECT_EQ(UnitsProvider::Instance().Focused(), "Kettle");
    EXPECT_EQ(PlayerMgr::GetLocalPlayer()->ItemCount("Stone_Kettle"), 0);
    EXPECT_EQ(server.Count(MSG_UNIT_UNLOCK_REQ), 1);
}

} // namespace
} // namespace kelmor
