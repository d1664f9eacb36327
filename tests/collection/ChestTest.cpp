#include "app/OnlyTap.h"
#include "collection/chests/GameScreenChest.h"
#include "collection/chests/GameScreenChestOpen.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/items/Received.h"
#include "collection/runes/RuneDialogs.h"
#include "collection/towers/TowerMgr.h"

#include "collection/troops/TroopOverrideMgr.h"
#include "collection/units/Reveals.h"
#include "core/Nodes.h"
#include "engine/Geometry.h"
#include "player/PlayerMgr.h"
#include "proto/shop.pb.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"

namespace kelmor
{

namespace
{

using namespace proto;

// ---- the whole road

struct ChestRoomTest : GameTest
{
    void Enter(const std::vector<GameThingInfo>& things, const std::function<void(practice::Player&)>& change = {})
    {
        server.With("player", [&](practice::Player& player) {
            player.Give(things);
            player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().chestsOpened = 2; // the first ones bring more
            if (change) change(player);
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::ChestRoom));
        ASSERT_TRUE(Reach("Chest"));
        room = Object::Find("screen_chest")->Get<GameScreenChest>();
        Run(0.5);
    }
    static int Held(const char* item) { return PlayerMgr::GetLocalPlayer()->ItemCount(item); }
    Ref<GameScreenChest> room;
};

TEST_F(ChestRoomTest, AKeyBecomesThingsInTheBagThatCanBeSold)
{
    Enter({Items("ChestSilverKey", 1)});
    EXPECT_EQ(room->chestPanel->Info().chestUid, "Silver") << "what a key is there for stands in front";
    ASSERT_TRUE(Press("buttonOpen"));
    ASSERT_TRUE(Reach("ChestOpen"));
    const auto* rewards = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
    ASSERT_TRUE(Wait("the reward", [&] { return rewards->Appeared() == 1 && !rewards->IsRevealing(); }));
    EXPECT_EQ(server.Count(MSG_OPEN_CHEST_REQ), 1);
    EXPECT_EQ(Held("ChestSilverKey"), 0);
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Chest"));
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    Run(0.5);
    EXPECT_FALSE(GameTreasurePlatform::Current()) << "nobody looks at the room";

    PlayerMgr::GetLocalPlayer()->ModItem("Elixir_Medium", 0);
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    EXPECT_GT(ItemsSnapshot::Instance().Listed().size(), 0u);
}

TEST_F(ChestRoomTest, MissingKeysAreBoughtAndTenChestsOpened)
{
    Enter({Items("ChestSilverKey", 3), {.thing = GameGemCurrency, .count = 500}});
    const int gems = PlayerMgr::GetLocalPlayer()->GemCurrency();
    ASSERT_TRUE(Press("buttonBatchOpen"));
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("ChestOutOfKeys"); }));
    Run(0.5);
    ASSERT_TRUE(PlayTest::Press("ChestBuyConfirm"));
    EXPECT_EQ(gems - PlayerMgr::GetLocalPlayer()->GemCurrency(), 210);
    ASSERT_TRUE(Reach("ChestOpen")) << "with the new keys";
    const auto* rewards = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
    ASSERT_TRUE(Wait(
        "all rewards",
        [&] {
            TapOnlyButton();
            return rewards->Appeared() == 10 && !rewards->IsRevealing();
        },
        60));
    EXPECT_EQ(server.Count(MSG_OPEN_CHEST_REQ), 1);
    EXPECT_EQ(server.Count(MSG_CHEST_KEY_PURCHASE), 1);
    EXPECT_EQ(Held("ChestSilverKey"), 0);
}

TEST_F(ChestRoomTest, KeysForOneChestOpenNoOtherThatIsTurnedToTheFrontMeanwhile)
{
    Enter({Items("ChestSilverKey", 3), Items("ChestBronzeKey", 10), {.thing = GameGemCurrency, .count = 500}});
    ASSERT_EQ(room->chestPanel->Info().chestUid, "Silver");
    const Vec2 thumb = UIRoot::Above(room->GetObject())->ToScreen({-100, 300});
    Input::Press(1, thumb);
    Input::Move(1, thumb - Vec2(60, 0));
    ASSERT_TRUE(Press("buttonBatchOpen"));
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("ChestOutOfKeys"); }));
    Input::Move(1, thumb - Vec2(300, 0));
    Run(1);
    ASSERT_EQ(room->chestPanel->Info().chestUid, "Bronze");
    ASSERT_TRUE(PlayTest::Press("ChestBuyConfirm"));
    Run(1);
    EXPECT_EQ(Held("ChestSilverKey"), 10);
    EXPECT_EQ(Held("ChestBronzeKey"), 10);
}

TEST_F(ChestRoomTest, OnceMoreShowsWhatTheNextChestHoldsAndNothingElse)
{
    Enter({Items("ChestSilverKey", 2)});
    ASSERT_TRUE(Press("buttonOpen"));
    ASSERT_TRUE(Reach("ChestOpen"));
    const auto* rewards = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
    const auto isShown = [&] {
        TapOnlyButton();
        return rewards->Appeared() == 1 && !rewards->IsRevealing();
    };
    ASSERT_TRUE(Wait("the first", isShown, 60));
    ASSERT_TRUE(Press("OpenChestAgain"));
    ASSERT_TRUE(Wait("an empty screen", [&] { return rewards->Appeared() == 0; }));
    ASSERT_TRUE(Wait("the second", isShown, 60));
    EXPECT_EQ(server.Count(MSG_OPEN_CHEST_REQ), 2);
    EXPECT_EQ(Object::FindAll<UIChestOpenItem>().size(), 1u);

    ASSERT_TRUE(Press("spotLeft")); // another chest
    ASSERT_TRUE(Reach("Chest"));
    Run(1);
    EXPECT_NE(room->chestPanel->Info().chestUid, "Silver");
}

TEST_F(ChestRoomTest, EachVisitBeginsWithTheBestChest)
{
    Enter({Items("ChestSilverKey", 1)});
    room->leftPanel->spot->GetObject().Tell(OnClick_);
    Run(1);
    ASSERT_NE(room->chestPanel->Info().chestUid, "Silver");
    ASSERT_TRUE(Press("buttonReturn"));
    ASSERT_TRUE(Reach("Manor"));
    ASSERT_TRUE(SwitchIn(ContextNodeType::ChestRoom));
    ASSERT_TRUE(Reach("Chest"));
    Run(0.5);
    EXPECT_EQ(room->chestPanel->Info().chestUid, "Silver");
}

// A lesson may ask for the chest that already stood in front before the player went to the bag.
TEST_F(ChestRoomTest, TheWantedChestStandsInFrontInANewRoom)
{
    Enter({Items("ChestBronzeKey", 1)});
    ASSERT_TRUE(Press("buttonInventory"));
    ASSERT_TRUE(Reach("Inventory"));
    GameScreenChest::FocusInBegin("Bronze");
    ASSERT_TRUE(Press("buttonClose"));
    ASSERT_TRUE(Reach("Chest"));
    Run(1);
    const GameTreasurePlatform& platform = *GameTreasurePlatform::Current();
    const auto* bronze = FindIn(platform.chests, "Bronze", &GameTreasurePlatform::Chest::id);
    EXPECT_NEAR(AnglesOf(platform.rotateAxis->LocalRotation()).y, bronze->degree, 1);
}

TEST_F(ChestRoomTest, ANoticeOrATapBesideKeepsNoContentsBack)
{
    Enter({Items("ChestSilverKey", 2)});
    ASSERT_TRUE(PlayTest::Press("buttonOpen"));
    const auto tremblesFor = [this](double seconds) {
        Run(seconds);
        return room->IsBusy() && GameUI::CurrentScreen() == "Chest";
    };
    ASSERT_TRUE(tremblesFor(0.4));
    room->chestPanel->buttonAddKey->GetObject().Tell(OnClick_);
    ASSERT_TRUE(tremblesFor(0.45));
    Notice("A title", "A notice");
    ASSERT_TRUE(Reach("ChestOpen"));
    const auto* rewards = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
    ASSERT_TRUE(Wait(
        "the reward",
        [&] {
            TapOnlyButton();
            return rewards->Appeared() == 1 && !rewards->IsRevealing();
        },
        60));
}

// The room is free again, and so are the keys.
TEST_F(ChestRoomTest, AChestThatTheServerRefusesStaysClosed)
{
    Enter({Items("ChestSilverKey", 2)});
    server.Next({.on = "MSG_OPEN_CHEST_REQ", .refuse = SYSTEM});
    ASSERT_TRUE(Press("buttonOpen"));
    ASSERT_TRUE(Wait("the keys", [] { return Held("ChestSilverKey") == 2; }));
    Run(1.5);
    EXPECT_EQ(GameUI::CurrentScreen(), "Chest");
    EXPECT_FALSE(room->IsBusy());
    ASSERT_TRUE(Press("buttonOpen"));
    ASSERT_TRUE(Reach("ChestOpen"));
    EXPECT_EQ(Held("ChestSilverKey"), 1);
}

// ---- without a screen

TEST_F(OnlinePlayerTest, WhoeverComesOutOfAChestIsKnownOnBothSides)
{
    server.With("practice", [](practice::Player& player) { player.Give({Items("ChestGoldKey", 200)}); });
    LogIn("practice");
    Configuration().LoadGameConfig();
    for (int i = 0; i < 20; ++i) ASSERT_TRUE(ChestSnapshot::Instance().OpenChests("Gold", 10));
    Run(3);
    MsgPlayerDataRsp data;
    server.With("practice", [&](practice::Player& player) { data = player.Get<MSG_PLAYER_DATA_RSP>(); });
    EXPECT_EQ(Me().Get<HeroMgr>().All().size(), data.heroInfo.size());
    for (const PropertyItem& item : data.items) EXPECT_EQ(Me().ItemCount(item.name.Get()), item.number) << item.name.Get();
    EXPECT_FALSE(data.troops.empty());
    for (const TroopInfo& troop : data.troops) EXPECT_TRUE(Me().Get<TroopOverrideMgr>().GetTroopInfo(troop.index.Get()));
    const auto ballista = Me().Get<TowerMgr>().Find("Ballista");
    ASSERT_TRUE(ballista);
    EXPECT_GT(ballista->info.colorRank.Get(), 1) << "others like it made it better";
}

TEST_F(OnlinePlayerTest, ATowerOfTheHighestRankBringsStones)
{
    server.With("practice", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().towerBlueprints = {{.type = "Ballista", .star = 1, .level = 1, .colorRank = 5}};
        player.Change<MSG_PLAYER_DATA_RSP>().items.clear();
        player.Give({{.thing = GameTower, .count = 1, .key = "Ballista"}});
        const auto& items = player.Get<MSG_PLAYER_DATA_RSP>().items;
        ASSERT_EQ(items.size(), 1u);
        EXPECT_EQ(items.front().name, "Wildcard_Unit");
        EXPECT_EQ(items.front().number, 7);
    });
}

// ---- the screen alone

struct ChestOpenTest : PlayerTest
{
    void Open(const std::vector<GameThingInfo>& rewards)
    {
        const auto info = std::make_shared<UIChestOpenInfo>();
        info->infoProvider = ChestSnapshot::Instance();
        info->items = ChestSnapshot::GetChestItems(rewards);
        GameUI::SwitchWhenIdle("ChestOpen", info);
        ASSERT_TRUE(Wait("the screen", [] { return GameUI::CurrentScreen() == "ChestOpen"; }));
        screen = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
    }
    Ref<GameScreenChestOpen> screen;
};

TEST_F(ChestOpenTest, RewardsComeOneAfterTheOtherAndWaitForWhoeverIsNew)
{
    std::vector<GameThingInfo> rewards(10, Items("Elixir_Small", 1));
    rewards[3] = {.thing = GameHero, .count = 1, .key = "HC006"};
    Open(rewards);
    ASSERT_TRUE(Wait("the first", [&] { return screen->Appeared() == 1; }));
    Run(0.25);
    EXPECT_EQ(screen->Appeared(), 3);
    ASSERT_TRUE(Wait("her", [] { return GameUI::IsDialogOpened("HeroSummoned") || GameUI::IsDialogOpened("HeroSummonedEx"); }));
    Run(3);
    EXPECT_EQ(screen->Appeared(), 3) << "the others wait";
    GameUI::CloseDialog(GameUI::GetCurDialogName());
    ASSERT_TRUE(Wait("her cell", [&] { return screen->Appeared() == 4; }));
    Run(0.72);
    EXPECT_EQ(screen->Appeared(), 10);
    EXPECT_FALSE(screen->buttonReturn->IsActive());
    Run(0.6);
    EXPECT_TRUE(screen->buttonReturn->IsActive());
}

TEST_F(ChestOpenTest, WhoCantBeShownStopsNobody)
{
    Open({{.thing = GameHero, .count = 1, .key = "Nobody"}, Items("Spell_Nothing", 1), Items("Elixir_Small", 1)});
    ASSERT_TRUE(Wait("all of it", [&] { return screen->Appeared() == 3 && !screen->IsRevealing(); }));
}

TEST_F(ChestOpenTest, ARuneIsSoldWhereItLies)
{
    const Rune rune{.id = 7, .setSerial = 1, .slot = RUNE_SLOT_LEFT, .colorRank = 1, .star = 3, .attach = 0};
    Me().AddRune(rune, true);
    Open({{.thing = GameRune, .count = 1, .rune = rune}, Items("Elixir_Small", 1)});
    ASSERT_TRUE(Wait("all of it", [&] { return screen->Appeared() == 2 && !screen->IsRevealing(); }));
    const auto cells = screen->itemGrid->GetObject().GetAllBelow<UIChestOpenItem>(false);
    ASSERT_EQ(cells.size(), 2u);
    EXPECT_FALSE(cells[1]->btnSell->IsActive());
    cells[0]->btnSell->GetObject().Tell(OnClick_);
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("RuneSell"); }));
    Object::Find("dialog_runesell")->Get<UIRuneSellConfirmPanel>()->btnConfirm->GetObject().Tell(OnClick_);
    Frame();
    EXPECT_THAT(Me().RuneBag(), IsEmpty());
    EXPECT_FALSE(cells[0]->btnSell->IsActive()) << "once is enough";
}

// The second copy of a tower improves the first.
TEST_F(ChestOpenTest, TowersOfOneChestImproveEachOther)
{
    const GameThingInfo tower{.thing = GameTower, .count = 1, .key = "Ballista", .note = "1"};
    ReceivedThings::LogSummonItemReceived({tower, tower, {.thing = GameTower, .count = 1, .key = "Ballista", .note = "?"}});
    using enum ReceivedThings::TowerOutcome;
    EXPECT_EQ(ReceivedThings::UpdateOf("Ballista", 0)->outcome, TOWER_NEW);
    const auto second = *ReceivedThings::UpdateOf("Ballista", 1);
    EXPECT_EQ(second, (ReceivedThings::TowerUpdate{TOWER_RANK_EXP, 0, 2, 1, 1}));
    EXPECT_FALSE(ReceivedThings::UpdateOf("Ballista", 2));
}

TEST_F(ChestOpenTest, ATowerThatRisesInRankSaysSo)
{
    Me().Get<TowerMgr>().Load({{.type = "Ballista", .star = 1, .level = 1, .colorRank = 1, .colorRankExp = 1}});
    const GameThingInfo tower{.thing = GameTower, .count = 1, .key = "Ballista", .note = "1"};
    ReceivedThings::LogSummonItemReceived({tower});
    Hear<MSG_TOWER_UPDATE_RSP>({.updates = {{.type = "Ballista", .star = 1, .level = 1, .colorRank = 2}}});
    ReceivedThings::ChestGetNewTower(ThingOf(tower), 0);
    ASSERT_TRUE(Wait("the dialog", [] { return GameUI::IsDialogOpened("TowerSummoned"); }));
    Run(5);
    auto& rank = *Object::Find("dialog_tower_summoned")->Get<GameDialogTowerSummoned>()->panelEvolveup;
    ASSERT_TRUE(rank.IsActive());
    EXPECT_GT(rank.statGrid->Records().size(), 1u) << "and what that brings";
}

TEST_F(ChestOpenTest, TheDiscTakesTheShortWay)
{
    EXPECT_EQ(GameTreasurePlatform::getMinRotAngle(10, 350), 10);
    EXPECT_EQ(GameTreasurePlatform::getMinRotAngle(350, 10), -10);
    EXPECT_EQ(GameTreasurePlatform::getMinRotAngle(180, 0), -180);
}

TEST_F(ChestOpenTest, WhoeverNeedsNoKeyTakesNone)
{
    Configure({{"GoldChestUnlock", ""}});
    EXPECT_TRUE(ChestSnapshot::IsFreeLocked());
    EXPECT_TRUE(ChestSnapshot::ShoudlLockChest("Gold"));
    EXPECT_FALSE(ChestSnapshot::ShoudlLockChest("Silver"));
    Me().freeChest = FreeChestSnapshot{.nextFreeSilver = 1, .nextFreeGolden = 99'999'999'999'999};
    EXPECT_EQ(ChestSnapshot::GetNextFreeMs("ChestSilverKey"), 1);
    EXPECT_TRUE(ChestSnapshot::CanDoFreeOpen("Silver"));
    EXPECT_FALSE(ChestSnapshot::CanDoFreeOpen("ChestGoldKey"));
    EXPECT_FALSE(ChestSnapshot::Instance().OpenChests("Silver", 1)) << "there is no key";
    EXPECT_FALSE(ChestSnapshot::Instance().OpenChests("Nothing", 1));
}

} // namespace
} // namespace kelmor
