#include "CityTest.h"
#include "SourceFolder.h"
#include "battle/report/CombatReport.h"
#include "modes/city/LifeIsHard.h"
#include "player/CampaignRecords.h"

namespace kelmor
{
namespace
{

// Shows a name prompt to the test.
class TestNameDialog : public Dialog<UISetPlayerNameInfo>
{
    PLAIN_COMPONENT(TestNameDialog)
public:
    void Confirm(std::string_view name) { Info().confirmed(name); }

private:
    void Fill(const UISetPlayerNameInfo&) override {}
};
class TestLevelUpDialog : public Dialog<UIPlayerLevelUpInfo>
{
    PLAIN_COMPONENT(TestLevelUpDialog)
public:
    using Dialog::Info;

private:
    void Fill(const UIPlayerLevelUpInfo&) override {}
};

TEST_F(CityTest, ATapEntersABuildingOnce)
{
    Enter();
    const Vec2 treasury = PixelOf(BUILDING_TREASURE);
    for (int i = 0; i < 3; ++i) Tap(treasury);
    ASSERT_TRUE(Wait("the treasury", [] { return GameUI::CurrentScreen() == "Chest" && GameUI::IsIdle(); }));
    EXPECT_EQ(ClientContext::Instance().GetStackTopType(), ContextNodeType::ChestRoom);
    SwitchOut();
    ASSERT_TRUE(Arrives());
    EXPECT_FALSE(ClientContext::Instance().CanSwitchOutOther()) << "it was entered once";
    Tap(treasury);
    EXPECT_TRUE(Wait("the treasury again", [] { return GameUI::CurrentScreen() == "Chest"; }));
    EXPECT_THAT(voice.toasts, IsEmpty());
}

TEST_F(CityTest, ItsNameStandsForABuilding)
{
    Enter();
    const auto plate = [](BuildingType type) { return Building(type).ShownHUD() ? Building(type).ShownHUD()->plate : nullptr; };
    ASSERT_TRUE(Wait("its name", [&] { return plate(BUILDING_GEMMINE) && plate(BUILDING_GEMMINE)->IsActive(); }));
    Run(0.2);
    const auto tapName = [&](BuildingType type) { Tap(root->ToScreen(UIView::VisibleBox(*plate(type)).Center())); };
    for (const BuildingType type : {BUILDING_FORTUNETELLER, BUILDING_DUNGEON}) {
        BuildingBehavior::Instance().GetInst(type)->isLock = Building(type).isLock = true;
        Building(type).DisableAllLevels();
    }
    tapName(BUILDING_FORTUNETELLER);
    EXPECT_THAT(voice.toasts, ElementsAre("BUILDING/OPENS_AFTER"));
    for (const BuildingType type : {BUILDING_GEMMINE, BUILDING_DUNGEON}) { // the locked dungeon's name lies over the brewery
        tapName(type);
        ASSERT_TRUE(Wait("the brewery", [] { return GameUI::CurrentScreen() == "Spells" && GameUI::IsIdle(); }));
        SwitchOut();
        ASSERT_TRUE(Arrives());
        Run(1.1);
    }
}

// Thumbs land low and miss small signs.
TEST_F(CityTest, ATouchOnItsSignOrBelowItsNameIsMeantForABuilding)
{
    Enter();
    Run(1.5);
    int names = 0;
    for (int type = BUILDING_CASTLE; type < BUILDING_END; ++type) {
        const BuildingCtrl& building = Building(BuildingType(type));
        UIBuildingHUD* hud = building.ShownHUD();
        if (!hud || !hud->plate->IsActive()) continue;
        hud->SetNotice(true);
        Frame();
        const auto at = [&](const UIWidget& part, Vec2 share) {
            const Box box = UIView::VisibleBox(part);
            return root->ToScreen(Vec2(box.left, box.bottom) + box.Size() * share);
        };
        for (const Vec2 place :
             {at(*hud->plate, {0.5f, -0.4f}), at(*hud->notice, {0.8f, 0.5f}), at(*hud->notice, {0.8f, -0.3f})})
            EXPECT_EQ(UIBuildingHUD::BelowPlateAt(place, &UIWidget::LocalBox), &building) << EnumName(BuildingType(type));
        hud->SetNotice(false);
        ++names;
    }
    EXPECT_GT(names, 9);
}

TEST_F(CityTest, WhatCantBeEnteredSaysSo)
{
    Enter();
    Tap(BUILDING_ALLIANCE); // opens at level 5
    Tap(BUILDING_ALLIANCE);
    Tap(BUILDING_CASTLE); // has nothing inside
    EXPECT_THAT(voice.toasts, ElementsAre("BUILDING/OPENS_AFTER", "BUILDING/OPENS_AFTER"));
    EXPECT_THAT(voice.lastToast.Arguments(), ElementsAre("5", testing::_));

    // Nothing has changed, and a second tap shows the message again.
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
    EXPECT_EQ(ClientContext::Instance().GetStackTopType(), ContextNodeType::Manor);
    Tap(BUILDING_ALLIANCE);
    EXPECT_EQ(voice.toasts.size(), 3u);

    // The message also contains the level when the building is opened in another way.
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_ALLIANCE, "", false);
    EXPECT_EQ(voice.toasts.back(), "BUILDING/OPENS_AFTER");
    EXPECT_THAT(voice.lastToast.Arguments(), ElementsAre("5", testing::_));
}

TEST_F(CityTest, OneWayThroughTheHousesLeadsToAHiddenWord)
{
    Enter();
    LifeIsHard::Check(BUILDING_TOC);
    Tap(BUILDING_COURTYARD); // opens nothing, but counts
    for (const BuildingType visited : {BUILDING_TOC, BUILDING_DUNGEON, BUILDING_TOC}) {
        LifeIsHard::Check(visited);
        EXPECT_THAT(voice.Boxes(), IsEmpty());
    }
    Tap(BUILDING_COURTYARD);
    EXPECT_THAT(voice.Boxes(), ElementsAre("CITY/HIDDEN_TEXT"));
}

TEST_F(CityTest, TapsOnWidgetsDontReachTheCity)
{
    Enter();
    const Vec2 treasury = PixelOf(BUILDING_TREASURE);
    auto& cover = Object::Make("cover", &root->GetObject()).Add<UIButton>();
    cover.SetSize({80, 80});
    cover.GetObject().SetLocalPosition(Vec3(root->FromScreen(treasury), 0));
    Gestures::GetSettings().alsoOnUI = true; // another feature listens to them
    Frame();
    const Vec2 offset = CityCamera::Instance()->Offset();
    Tap(treasury);
    Swipe(treasury, treasury + Vec2(0, 200));
    Run(0.5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
    EXPECT_EQ(CityCamera::Instance()->Offset(), offset);
    cover.GetObject().DestroyNow();
    Frame();
    Tap(treasury);
    EXPECT_TRUE(Wait("the treasury", [] { return GameUI::CurrentScreen() == "Chest"; }));
}

TEST_F(CityTest, OnlyTheBuildingOfALessonReacts)
{
    Enter();
    BuildingCtrl::globalSelectRspFilter = BUILDING_HEROTEMPLE;
    Tap(BUILDING_TREASURE);
    EXPECT_TRUE(GameUI::IsIdle());
    BuildingCtrl::globalSelectRspFilter = BUILDING_NONE;
}

// Opponents see the name, but the player can fight without entering one.
TEST_F(CityTest, TheFortressAsksForANameOnce)
{
    Dialogs().Add<TestNameDialog>("SetPlayerName");
    server.With("ansa", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().hasSetName = false;
        player.Change<MSG_PLAYER_DATA_RSP>().level = 30;
        player.Change<MSG_PLAYER_DATA_RSP>().pvpLevel = 1;
    });
    Enter();
    for (const bool tells : {false, true}) {
        Tap(BUILDING_FORTRESS);
        ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("SetPlayerName") && GameUI::IsIdle(); }));
        if (tells)
            Object::FindAll<TestNameDialog>().front()->Confirm("Berit");
        else
            GameUI::CloseDialog("SetPlayerName");
        ASSERT_TRUE(Wait("the fortress", [] { return GameUI::CurrentScreen() == "BattlePvpSetup" && GameUI::IsIdle(); }));
        EXPECT_FALSE(GameUI::IsDialogOpened("SetPlayerName"));
        SwitchOut();
        ASSERT_TRUE(Arrives());
        Run(0.5); // the question has faded out: until then it takes all taps
    }
    EXPECT_EQ(Me().Name(), "Berit");
    Tap(BUILDING_FORTRESS);
    EXPECT_TRUE(Wait("the fortress", [] { return GameUI::CurrentScreen() == "BattlePvpSetup"; }));
}

TEST_F(CityTest, NewLevelsAreCelebratedTogether)
{
    Dialogs().Add<TestLevelUpDialog>("PlayerLevelUp");
    Enter();
    const int before = Me().Level();
    Me().SetLevel(7);
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("PlayerLevelUp"); }));
    const UIPlayerLevelUpInfo info = Object::FindAll<TestLevelUpDialog>().front()->Info();
    EXPECT_EQ(info.levelFrom, before);
    EXPECT_EQ(info.levelTo, 7);
    EXPECT_EQ(info.name, "Ansa");
    int gold = 0;
    for (int level = before + 1; level <= 7; ++level) gold += PlayerTables::GetLevelStaticInfo(level).goldReward;
    ASSERT_FALSE(info.rewards.empty());
    EXPECT_EQ(info.rewards[0].count, gold);
}

// The sheet's rules, on buildings of a made-up city.
class RegistryTest : public CityTest
{
protected:
    RegistryTest()
    {
        std::filesystem::copy(SourceFolder("data/sheets"), folder.path + "/sheets");
        ReplaceFile(folder.path + "/sheets/BuildingInfo.csv", "Category,Building Type,Rating,PlayerLevel,PveRequire,Item\n"
                                                              "c,Shop,1,3,,\n"
                                                              "c,Castle,1,0,,\n"
                                                              "c,Castle,2,,,\n"
                                                              "c,GemMine,1,5,C1_E5_Normal,\n"
                                                              "c,Toc,1,3,,Key\n");
        SetSheetSource(std::make_shared<FolderSheets>(folder.path + "/sheets"));
        BuildingBehavior::Init();
    }
};

TEST_F(RegistryTest, LevelsAndFinishedBattlesOpenBuildings)
{
    BuildingBehavior& buildings = BuildingBehavior::Instance();
    buildings.ResetBuildingInst(
        {{BUILDING_TOC, true}, {BUILDING_CASTLE, true}, {BUILDING_GEMMINE, true}, {BUILDING_SHOP, true}});
    const auto open = [&] {
        std::vector<int> types;
        for (const int type : {1, 3, 7, 11})
            if (!buildings.GetInst(BuildingType(type))->isLock) types.push_back(type);
        return types;
    };
    Me().SetLevel(9);
    buildings.CheckUnlockBuilding();
    EXPECT_THAT(open(), IsEmpty()) << "elsewhere than in the city";
    EXPECT_TRUE(buildings.GetInst(BUILDING_GEMMINE)->CheckUnLock(9) == false);
    EXPECT_TRUE(buildings.GetInst(BUILDING_SHOP)->CheckUnLock(3));
    EXPECT_FALSE(buildings.GetInst(BUILDING_SHOP)->CheckUnLock(3)) << "it is open";
    EXPECT_FALSE(buildings.GetInst(BUILDING_TOC)->CheckUnLock(2));
    EXPECT_FALSE(buildings.GetInst(BUILDING_CASTLE)->CheckUnLock(50)) << "no level opens it";

    EXPECT_EQ(BuildingBehavior::GetBuildingInfo(3)->type, BUILDING_TOC) << "the lower type";
    EXPECT_EQ(BuildingBehavior::GetTopBuildingRating(BUILDING_CASTLE), 1);
    EXPECT_EQ(BuildingBehavior::CheckBuildingCondition(BUILDING_CASTLE, 2), MANOR_BUILD_WRONG_REQUEST);
    EXPECT_EQ(buildings.CheckBuildingComplete(BUILDING_CASTLE, 1'000'000), PLAYER_GEM_CURRENCY_NOT_ENOUGH);
    EXPECT_EQ(GetLevelUpRewards(2, 3).back().id, "Key");
}

TEST_F(CityTest, AVictoryTellsWhatItOpens)
{
    Enter();
    BuildingBehavior& buildings = BuildingBehavior::Instance();
    buildings.ResetBuildingInst({{BUILDING_SHOP, true}, {BUILDING_FORTRESS, true}});
    OnVictoryReported();
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
    Me().Get<CampaignRecords>().UpdateCampaignHistory({.name = "C1_E5_Normal", .score = 50});
    OnVictoryReported();
    EXPECT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
    EXPECT_TRUE(Wait("its end", [] { return !GameUI::IsDialogOpened("CityNotice"); }));
    OnVictoryReported();
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice")) << "told once";
    EXPECT_TRUE(buildings.GetInst(BUILDING_SHOP)->isLock) << "it opens before the player's eyes";
}

// Features can unlock buildings while the player is on any screen. The first spell book unlocks the mine.
TEST_F(CityTest, FeaturesOpenTheirBuildings)
{
    static bool s_isOpen;
    static int s_told;
    s_isOpen = false;
    s_told = 0;
    for (const BuildingType type : {BUILDING_TOC, BUILDING_DUNGEON, BUILDING_GEMMINE})
        CityFeatures::Of(type) = {.isOpen = [] { return s_isOpen; }, .unlocked = [] { ++s_told; }};
    server.With("ansa", [](practice::Player& player) {
        for (BuildingInfo& building : player.Change<MSG_MANOR_ENTER_RSP>().buildings) building.isLock = true;
    });
    Enter();
    BuildingBehavior& buildings = BuildingBehavior::Instance();
    EXPECT_TRUE(IsRuin(BUILDING_TOC));
    s_isOpen = true;
    buildings.CheckFeatureUnlock(BUILDING_TOC, false);
    EXPECT_EQ(s_told, 1);
    EXPECT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
    EXPECT_TRUE(IsRuin(BUILDING_TOC)) << "it is shown by the next visit";
    EXPECT_TRUE(Wait("its end", [] { return !GameUI::IsDialogOpened("CityNotice"); }));
    Me().UpdateItem("SpellBook", 1);
    EXPECT_FALSE(IsRuin(BUILDING_GEMMINE));
    EXPECT_TRUE(Wait("the mine's notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));

    GameModes::Instance().ChangeGameMode(GAMEMODE_MANOR);
    ManorMgr::Instance().HandleManorEnterRsp(
        {.buildings = {{BUILDING_TOC, false}, {BUILDING_DUNGEON, true}, {BUILDING_GEMMINE, true}}});
    Run(8);
    EXPECT_FALSE(IsRuin(BUILDING_GEMMINE)) << "the server doesn't count spell books";
    Me().UpdateItem("SpellBook", 2);
    Run(0.5);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice")) << "told once";
    EXPECT_FALSE(IsRuin(BUILDING_TOC));
    EXPECT_FALSE(IsRuin(BUILDING_DUNGEON)) << "opened by its rule on the way in";
}

// Both buildings open; the camera shows the last one.
TEST_F(RegistryTest, TheCameraSeesTheLastOfThem)
{
    server.With("ansa", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().level = 2; });
    Ask();
    server.With("ansa", [](practice::Player& player) { // the log-in would have added the others
        player.Change<MSG_MANOR_ENTER_RSP>().buildings = {{BUILDING_SHOP, true}, {BUILDING_TOC, true}};
    });
    ASSERT_TRUE(Arrives());
    EXPECT_TRUE(IsRuin(BUILDING_TOC));
    EXPECT_FALSE(Building(BUILDING_CASTLE).buildingLeveled[0]->IsActive()) << "the player has none";
    Me().SetLevel(3);
    EXPECT_FALSE(IsRuin(BUILDING_TOC));
    EXPECT_FALSE(IsRuin(BUILDING_SHOP));
    Run(3);
    EXPECT_LT(glm::distance(CityCamera::Instance()->Offset(), Building(BUILDING_TOC).cameraOffset), 0.02f);
}

struct Lights final : EffectPlayer
{
    Lights() { s_current = this; }
    ~Lights() override { s_current = nullptr; }
    std::uint64_t Play(std::string_view, Object&) override { return lit = ++plays; }
    void End(std::uint64_t play, bool) override { lit = play == lit ? 0 : lit; }
    bool IsPlaying(std::uint64_t play) const override { return play == lit; }
    std::uint64_t plays = 0, lit = 0;
};

TEST_F(CityTest, NoticesFollowTheirFeatures)
{
    Lights lights;
    static bool s_hasNews;
    static int s_asked;
    s_hasNews = true;
    CityFeatures::Of(BUILDING_TREASURE).hasNews = [] { return ++s_asked, s_hasNews; };
    Enter();
    Run(4);
    const auto isMarked = [](BuildingType type) { return Building(type).ShownHUD()->notice->IsActive(); };
    EXPECT_TRUE(isMarked(BUILDING_TREASURE));
    EXPECT_FALSE(isMarked(BUILDING_SHOP));
    EXPECT_EQ(lights.plays, 1u);
    lights.lit = 0; // removed together with its parent
    Run(4);
    EXPECT_EQ(lights.plays, 2u);
    s_hasNews = false;
    s_asked = 0;
    Run(5);
    EXPECT_FALSE(isMarked(BUILDING_TREASURE));
    EXPECT_EQ(lights.lit, 0u);
    EXPECT_LE(s_asked, 3) << "not in each frame";
}

TEST_F(CityTest, ThePlateTellsWhatGoesOn)
{
    Enter();
    Run(1.1);
    UIBuildingHUD& plate = *Building(BUILDING_GEMMINE).ShownHUD();
    using State = UIBuildingHUD::State;
    EXPECT_EQ(plate.CurrentState(), State::Idle);
    plate.SetShopReady(true);
    plate.SetFortuneTellerReady(true);
    EXPECT_EQ(plate.CurrentState(), State::FortuneTellerReady);
    plate.SetFortuneTellerReady(false);
    EXPECT_EQ(plate.CurrentState(), State::ShopReady);

    plate.SetProgressBar(30, 60);
    EXPECT_FLOAT_EQ(plate.progressBar->Value(), 0.5f);
    Run(15.5);
    EXPECT_NEAR(plate.progressBar->Value(), 0.75f, 0.02f);
    EXPECT_EQ(plate.progressLabel->GetText(), KUtility::GetFriendlyTimeString(15));
    Run(16);
    EXPECT_FALSE(plate.progressBar->IsActive());

    const Ref<UIBuildingHUD> old = plate;
    Building(BUILDING_GEMMINE).SetEnabled(false);
    Building(BUILDING_GEMMINE).SetEnabled(true);
    Frame();
    EXPECT_FALSE(old);
    const UIBuildingHUD* unnamed = Building(BUILDING_GEMMINE).GetBuildingHUD();
    ASSERT_TRUE(unnamed);
    EXPECT_FALSE(unnamed->IsActive()) << "the map would show an empty plate";
}

TEST_F(CityTest, ScaffoldsFitWhatIsBuilt)
{
    Enter();
    BuildingCtrl& shop = Building(BUILDING_SHOP);
    const auto standing = [](const char* name) { return Object::Find(name) != nullptr; };
    shop.CreateConstructionFrame(*shop.buildingLeveled[0]);
    EXPECT_TRUE(standing("Scaffold"));
    EXPECT_FALSE(standing("SmallScaffold"));
    shop.DestroyConstructionFrame();
    Frame();
    EXPECT_FALSE(standing("Scaffold"));
    const Construction& sites = *Construction::Current();
    EXPECT_EQ(sites.GetConstructionFrame({4, 50, 9}), sites.frames[0].prefab) << "the height doesn't matter";
    EXPECT_EQ(sites.GetConstructionFrame({4, 1, 500}), sites.frames[1].prefab) << "nothing larger is there";

    shop.EntryConstruction(3);
    EXPECT_EQ(Count(LogKind::Error), 1) << "there is no such rating";
    EXPECT_FALSE(standing("Dust"));
    shop.EntryConstruction(1);
    EXPECT_TRUE(standing("Dust"));
    CityCamera::Instance()->SetSelection(*shop.buildingTarget);
    shop.FinishConstruction(1);
    Frame();
    EXPECT_FALSE(standing("Dust"));
    EXPECT_TRUE(CityCamera::Instance()->IsSelection(*shop.buildingTarget));
}

TEST_F(CityTest, ATrainingCountsDown)
{
    auto& button = Object::Make("train", &root->GetObject()).Add<UICityContextMenuButtonTrain>();
    button.SetTimeVisible(true);
    button.SetTrainingTimeRemaining(65);
    EXPECT_EQ(button.labelTime->GetText(), KUtility::GetFriendlyTimeString(65));
    Run(5.6);
    EXPECT_EQ(button.labelTime->GetText(), KUtility::GetFriendlyTimeString(59.5));
    Run(60);
    EXPECT_FALSE(button.labelTime->IsActive());
}

TEST_F(CityTest, NamesCanBeHidden)
{
    Enter();
    Run(1.1);
    const auto shown = [] {
        return std::ranges::count_if(Object::FindAll<UIBuildingHUD>(),
                                     [](const auto* one) { return one->labelName->IsActive(); });
    };
    EXPECT_EQ(shown(), 11) << "castle and courtyard are empty here";
    Object::FindAll<UICityContextMenu>().front()->buttonGuideBuildings->GetObject().Tell(OnClick_);
    EXPECT_EQ(shown(), 0);
    UserMgr::BuildingName = true;
    ManorMgr::Instance().ForceUpdateHUD();
    EXPECT_EQ(shown(), 11);
}

TEST_F(CityTest, OldVersionsAreShownTheWayToTheSiege)
{
    const auto canSiege = std::exchange(CityFeatures::s_canSiege, [] { return true; });
    Device::Facts().appVersion = "1.2.0";
    Enter();
    UICityContextMenu& menu = *Object::FindAll<UICityContextMenu>().front();
    EXPECT_TRUE(menu.buttonSiege->IsActive());
    for (const auto& [needed, isOpen] : {std::pair{"99.1", false}, {"0.9", true}}) {
        Configuration().Load(std::string("SiegeUnlockVersion=") + needed + "\n", "test");
        menu.buttonSiege->GetObject().Tell(OnClick_);
        Run(0.1);
        EXPECT_EQ(ClientContext::Instance().GetStackTopType() == ContextNodeType::SiegeSetup, isOpen) << needed;
        EXPECT_FALSE(voice.Boxes().empty());
    }
    EXPECT_EQ(Count(LogKind::Exception), 0);
    CityFeatures::s_canSiege = canSiege;
}

} // namespace
} // namespace kelmor
