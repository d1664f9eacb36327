/*
 * Shows heroes on a stage and on their screen, goes away and comes back, and checks what may and
 * what may not be left of the earlier visit. StageVisitTest needs no server: View builds a bare
 * stage, Arrives waits for its model and Leave hides it. HeroVisitTest plays the whole game: Open
 * has to come first, since it prepares the player, enters the city and sets the screen that the
 * cases then press and read.
 */
#include "app/Features.h"
#include "assets/AnimatorProxy.h"
#include "assets/LooseBundles.h"
#include "collection/abilities/AbilityRecords.h"
#include "collection/awakening/HeroCouncilScreen.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "collection/heroscreen/HeroDialogs.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/units/Reveals.h"
#include "config/SheetSource.h"
#include "core/ButtonMgr.h"
#include "core/Nodes.h"
#include "engine/ui/UIRoot.h"
#include "player/PlayerMgr.h"
#include "support/GameTest.h"
#include "tests/collection/Practised.h"
#include "ui/GameUI.h"
#include "ui/stage/UIStage.h"

// Each visit to a hero's screen starts in the same state, whatever was open before.
namespace kelmor
{
namespace
{
using namespace proto;

struct StageVisitTest : EngineTest
{
    StageVisitTest()
    {
        TheGame();
        SetSheetSource(std::make_shared<FolderSheets>(SourceFolder("data/sheets")));
        UseLooseBundles(SourceFolder("data/bundles"));
    }
    // The sheet source isn't part of the fixture and would outlive it, so it is taken back before
    // the next test.
    ~StageVisitTest() override { SetSheetSource(nullptr); }
    UIStage& View(const char* viewer)
    {
        auto& view = Object::Make("view", &root.GetObject()).Add<UIStage>();
        view.viewer = viewer;
        return view;
    }
    // A model alone isn't enough: it can be there while the stage still loads or bursts, and then
    // its pose would say nothing.
    testing::AssertionResult Arrives(UIStage& view)
    {
        return Wait("him", [&] { return view.Model() && !view.IsLoading() && !view.IsBursting(); });
    }
    // The stage is hidden and not destroyed, so a test can activate it again for a second visit.
    static void Leave(UIStage& view)
    {
        view.GetObject().SetActive(false);
        Run(0.5);
    }
    UIRoot& root = Object::Make("UI Root").Add<UIRoot>();
};

TEST_F(StageVisitTest, HeGreetsAtEachVisit)
{
    UIStage& view = View("HeroViewer");
    for (const char* visit : {"first", "second"}) {
        view.GetObject().SetActive(true);
        view.Show({.name = "RIG_HC101_Harl", .greets = true});
        ASSERT_TRUE(Arrives(view));
        bool greets = false;
        // The greeting passes, so its state is looked for after each frame, and one sighting is
        // enough.
        for (int i = 0; i < 240; ++i) {
            Frame();
            greets |= AnimatorProxy(*view.Model()).IsState("EmoteSummoned");
        }
        EXPECT_TRUE(greets) << visit;
        // Lets the first greeting end, so that the second visit can't be credited with what is
        // left of it.
        Run(5);
        Leave(view);
    }
}

TEST_F(StageVisitTest, EachVisitBeginsFacingThePlayer)
{
    UIStage& view = View("HeroViewer");
    view.Show({.name = "RIG_HC101_Harl"});
    ASSERT_TRUE(Arrives(view));
    const Quat before = view.Model()->Rotation();
    view.Tell(OnDrag_, Vec2(view.Width() / 2, 0));
    Frame();
    Leave(view);
    UIStage& other = View("HeroViewer");
    other.Show({.name = "RIG_HC101_Harl"});
    ASSERT_TRUE(Arrives(other));
    // A quaternion and its negative are the same rotation, hence the absolute value; 1 means that
    // both face the same way.
    EXPECT_NEAR(std::abs(glm::dot(before, other.Model()->Rotation())), 1, 0.01);
}

TEST_F(StageVisitTest, AStatueTurnsAgainForWhoeverLooksNext)
{
    UIStage& view = View("HeroSummonedViewer");
    view.Show({.name = "RIG_HC101_Harl", .as = LoadType::Statue});
    ASSERT_TRUE(Arrives(view));
    view.Tell(OnDrag_, Vec2(10, 0));
    Leave(view);
    view.GetObject().SetActive(true);
    view.Show({.name = "RIG_HC101_Harl", .as = LoadType::Statue});
    Run(0.2);
    const Quat before = view.Model()->Rotation();
    Run(1);
    // The product is the cosine of half the angle between the two poses, so less than 0.999 means
    // a turn of more than about 5 degrees within the second.
    EXPECT_LT(std::abs(glm::dot(before, view.Model()->Rotation())), 0.999);
}

TEST_F(StageVisitTest, AStatueOfAnotherVisitDoesntBurst)
{
    UIStage& view = View("HeroSummonedViewer");
    view.Show({.name = "RIG_HC101_Harl", .as = LoadType::Statue});
    ASSERT_TRUE(Arrives(view));
    Leave(view);
    // The same hero for the same viewer, first as a statue and then summoned, but with the end of
    // a visit in between. The new stage must not take the old statue for its own.
    UIStage& other = View("HeroSummonedViewer");
    other.Show({.name = "RIG_HC101_Harl", .as = LoadType::Summoned});
    EXPECT_FALSE(other.IsBursting());
}

struct HeroVisitTest : GameTest
{
    // Gifts, level and history go to the server before EnterCity, so the client has them once it
    // is in the game. Each case then starts with HC001, whichever hero the screen has chosen by
    // itself.
    void Open(const std::vector<GameThingInfo>& things = {})
    {
        server.With("player", [&](practice::Player& player) {
            player.Give(things);
            player.Change<MSG_PLAYER_DATA_RSP>().level = 20;
            player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E1_Normal", .score = 90}};
        });
        ASSERT_TRUE(EnterCity());
        UseLooseBundles(SourceFolder("data/bundles"));
        ASSERT_TRUE(SwitchIn(ContextNodeType::HeroTempleSelect));
        ASSERT_TRUE(Reach("Hero"));
        screen = Object::Find("screen_hero")->Get<GameScreenHero>();
        ASSERT_TRUE(HeroSnapshot::Instance().SwitchToHero("HC001"));
        Run(1);
    }
    // Two steps up from the hero's model is the stage, whose children left and right hold the
    // soldiers. A missing slot or one without a model counts as none, so the result is 0 to 2. The
    // hero's model must have arrived, as its parents are followed unchecked.
    int Soldiers() const
    {
        const Object* stage = screen->heroModel->Model()->Parent()->Parent();
        return static_cast<int>(std::ranges::count_if(std::array{"left", "right"}, [&](const char* side) {
            const Object* slot = stage->Child(side);
            return slot && slot->Get<ModelSlot>() && slot->Get<ModelSlot>()->Model();
        }));
    }
    Ref<GameScreenHero> screen;
};

TEST_F(HeroVisitTest, SoldiersStayWhileLooksAreTried)
{
    MsgPlayerDataRsp practised;
    server.With("practice", [&](practice::Player& player) { practised = player.Get<MSG_PLAYER_DATA_RSP>(); });
    server.With("player", [&](practice::Player& player) {
        auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
        // The player borrows the practice player's troops, and HC001 has to point to one of them,
        // or nobody would stand beside him.
        data.troops = practised.troops;
        for (MsgHeroInfo& hero : data.heroInfo)
            if (hero.heroInfo->id == "HC001") hero.heroInfo.Make().troopId = 1;
    });
    Open();
    Run(1);
    ASSERT_EQ(Soldiers(), 2);
    // The same button opens the strip and closes it, so each round presses it once.
    for (const char* strip : {"open", "closed"}) {
        ASSERT_TRUE(Press("buttonHeroSkin"));
        Run(2);
        EXPECT_EQ(Soldiers(), 2) << strip;
    }
}

TEST_F(HeroVisitTest, ALookThatIsTriedStaysWhileSomethingChanges)
{
    Open({Items("Elixir_Small", 5), Items("Skin_HarlGold", 1)});
    ASSERT_TRUE(Press("buttonHeroSkin"));
    screen->Tell(HeroSkinSlotSelected_, 1);
    Run(1);
    const std::string tried = screen->heroModel->Model()->Name();
    // Uses an elixir, a change to the hero that has nothing to do with his look, so the tried one
    // must stay. Going to another tab does end the trial.
    screen->statLess->expItemListView->items->Cell(0)->Tell(OnClick_);
    Run(1);
    EXPECT_EQ(screen->heroModel->Model()->Name(), tried);
    ASSERT_TRUE(Press("tabStats"));
    Run(1);
    EXPECT_NE(screen->heroModel->Model()->Name(), tried);
    EXPECT_TRUE(screen->selectItemListView->IsActive());
}

TEST_F(HeroVisitTest, ATapOnWhatIsWornTellsSomething)
{
    Open({Items("Shield_1", 1)});
    for (int i = 0; i < 2; ++i) { // put on, then asked about
        screen->statLess->equipments->Cell(0)->Tell(OnClick_);
        Run(1);
    }
    EXPECT_TRUE(GameUI::IsDialogOpened("InventoryCraft"));
}

TEST_F(HeroVisitTest, GoldIsSeenWhereRunesCostGold)
{
    Open();
    ASSERT_TRUE(screen->GetObject().Get<TabManager>()->SwitchToTab("runes"));
    Run(0.5);
    EXPECT_TRUE(screen->resPanel->IsActive());
}

TEST_F(HeroVisitTest, AfterALookElsewhereThePageIsAsItWas)
{
    Open();
    const auto look = [this](const char* back) {
        ASSERT_TRUE(SwitchIn(ContextNodeType::Emporium));
        ASSERT_TRUE(Reach("Emporium"));
        SwitchOut();
        ASSERT_TRUE(Reach(back));
        Run(0.5);
    };
    ASSERT_TRUE(Press("tabStats"));
    look("Hero");
    EXPECT_TRUE(screen->statMore->IsActive());
    HeroSnapshot& heroes = HeroSnapshot::Instance();
    // Going back to the Manor ends the visit, unlike the look at the Emporium, so the next one
    // starts with statLess and not with the page that was open.
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(heroes.OpenHero("HC001", {"HC001"}));
    ASSERT_TRUE(Reach("Hero"));
    EXPECT_TRUE(screen->statLess->IsActive()) << "a new visit";
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));

    // One of everything makes the bag long enough to have a place 50.
    for (const ItemDef& item : ItemMgr::All()) PlayerMgr::GetLocalPlayer()->ModItem(item.id, 1);
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    Run(0.5);
    const auto bag = Object::Find("screen_inventory")->Get<GameScreenInventory>();
    constexpr int kFar = 50; // beyond those shown first
    for (const int place : {39, kFar}) {
        bag->gridItems->ScrollTo(place);
        Run(0.5);
    }
    ASSERT_TRUE(bag->gridItems->Cell(kFar));
    const std::string chosen = bag->gridItems->Records()[kFar].Key();
    bag->gridItems->Cell(kFar)->GetObject().Tell(OnClick_);
    look("Inventory");
    EXPECT_EQ(bag->Selected(), chosen);
    EXPECT_TRUE(bag->gridItems->Cell(kFar)) << "it is in sight";
}

TEST_F(HeroVisitTest, WhomALessonForbidsIsntReachedByArrows)
{
    Open();
    // The arrow is another button but has to heed the locks of the list's buttons: with these
    // three locked there is nobody to turn to.
    for (const char* id : {"HC001", "HC002", "HC003"}) ButtonMgr::SetButtonEnable(std::string("HeroListSelect_") + id, false);
    const std::string before = HeroSnapshot::Instance().Focused();
    ASSERT_TRUE(Press("btnRightRotate"));
    Run(0.3);
    EXPECT_EQ(HeroSnapshot::Instance().Focused(), before);
}

TEST_F(HeroVisitTest, WhoIsRevealedCanBeTurned)
{
    Open();
    Reveal({.id = "HC001", .star = 1});
    ASSERT_TRUE(Wait("him", [] { return GameUI::IsDialogOpened("HeroSummoned"); }));
    EXPECT_TRUE(Object::Find("dialog_hero_summoned")->Get<GameDialogHeroSummoned>()->model->IsTouchable());
}

TEST_F(HeroVisitTest, AnAwakeningThatGrowsWithAStatHasAText)
{
    Open();
    EXPECT_NE(CreateAwakeningAbilityInfo("DoorSlam", "HC001").stats1, "");
}

} // namespace
} // namespace kelmor
