#include "app/OnlyTap.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/chests/ChestSnapshot.h"
#include "collection/chests/GameScreenChestOpen.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/heroscreen/GameScreenHero.h"
#include "collection/items/ItemsSnapshot.h"
#include "collection/runes/RuneSnapshot.h"
#include "collection/units/Favourites.h"
#include "core/Nodes.h"
#include "proto/collection.pb.h"
#include "proto/shop.pb.h"
#include "support/GameTest.h"
#include "support/PlayerTest.h"
#include "tests/collection/Practised.h"

// After a refused request the client shows the server's data.
namespace kelmor
{
namespace
{
using namespace proto;

RuneSnapshot& Runes() { return RuneSnapshot::Mine(); }
Rune Make(int id, int set) { return {.id = id, .setSerial = set, .slot = RUNE_SLOT_LEFT, .colorRank = 1, .star = 3}; }

using KeptRunesTest = PractisedTest;

TEST_F(KeptRunesTest, AnOverfullBagLetsRunesBeExchanged)
{
    server.With("practice", [](practice::Player& player) {
        std::vector<GameThingInfo> things;
        const int room = 200 - static_cast<int>(player.Get<MSG_PLAYER_DATA_RSP>().runes.size());
        for (int i = 0; i < room + 3; ++i) things.push_back({.thing = GameRune, .count = 1, .rune = Make(1000 + i, 1)});
        player.Give(things);
    });
    Enter();
    ASSERT_TRUE(Runes().EquipRune(RUNE_SLOT_LEFT, 1001, "HC002"));
    Run(1);
    ASSERT_TRUE(Runes().EquipRune(RUNE_SLOT_LEFT, 1002, "HC002"));
    Run(3);
    EXPECT_EQ(Me().Get<HeroMgr>().Find("HC002")->info.runes.front().id, 1002);
}

TEST_F(KeptRunesTest, NewsOfAWornRuneMakeNoSecondOne)
{
    ASSERT_TRUE(Runes().EquipRune(Runes().GetRuneItem(1)->slotIndex, 1, "HC002"));
    Run(1);
    Rune rune = *Runes().FindRune(1, "HC002");
    rune.colorRank = rune.colorRank + 1;
    Hear<MSG_RUNE_UPDATE>({.id = 1, .rune = rune});
    EXPECT_FALSE(Me().GetRune(1));
    EXPECT_EQ(Me().Get<HeroMgr>().Find("HC002")->info.runes.front().colorRank, rune.colorRank);
}

// Favourites of runes, spell books and troops: a refused one is reset, and a late answer doesn't undo later taps.
TEST_F(KeptRunesTest, AHeartIsWhatWasTappedLastUnlessItIsRefused)
{
    struct Kind
    {
        Favourites& all;
        const char *request, *id;
    };
    for (const auto& [all, request, id] : {Kind{FavoriteRuneMgr::All, "MSG_FAVORITE_RUNE_REQ", "7"},
                                           {FavoriteSpellMgr::All, "MSG_FAVORITE_SPELL_REQ", "Spell_Calm"},
                                           {FavoriteTroopMgr::All, "MSG_FAVORITE_TROOP_REQ", "2"}}) {
        server.Next({.on = request, .refuse = SYSTEM});
        all.Mark(id, true);
        EXPECT_TRUE(all.Has(id));
        Run(2);
        EXPECT_FALSE(all.Has(id)) << request;

        all.Mark(id, true);
        Run(0.2); // its answer is on the way
        all.Mark(id, false);
        all.Mark(id, true);
        for (int i = 0; i < 30; ++i) {
            Run(0.1);
            EXPECT_TRUE(all.Has(id)) << "it flickers: " << request;
        }
        all.Mark(id, false);
        Run(2);
        EXPECT_FALSE(all.Has(id));
    }
}

TEST_F(KeptRunesTest, OfWhatNobodySellsNobodyAsks)
{
    OnMoreWanted().Clear();
    Me().UpdateResource(ResGoldCurrency, 0);
    EXPECT_FALSE(Runes().UpgradeRune(1));
    EXPECT_FALSE(voice.Find("RECHANGE_DESC"));
    EXPECT_FALSE(voice.toasts.empty());
}

TEST_F(KeptRunesTest, WhoIsAwakenedNeedsNoScrolls)
{
    const ItemDef* scroll = nullptr;
    for (const ItemDef& item : ItemMgr::All())
        if (item.IsScroll() && !scroll) scroll = &item;
    const ResAwakening* row = FindAwakening(&ResAwakening::awakeningScroll, scroll->id);
    const auto listed = [&] {
        return std::ranges::count(ItemsSnapshot::Instance().Listed(), scroll, &UIInventoryItemInfo::item);
    };
    Me().ModItem(scroll->id, 2 - Me().ItemCount(scroll->id));
    ASSERT_EQ(listed(), 1);
    HeroMgr& heroes = Me().Get<HeroMgr>();
    Hero hero = *heroes.Find(row->heroId);
    hero.info.awakening.Make().awakenings.push_back(row->awakeningType);
    heroes.UpdateHero(std::move(hero));
    Me().ModItem(scroll->id, -1);
    EXPECT_EQ(listed(), 0);
}

struct PurseTest : PractisedTest
{
    static void BuyKey() { ChestSnapshot::Instance().PurchaseKey(ChestSnapshot::Instance().GetChests().front().id, 1); }
    int GemsOnTheServer()
    {
        int gems = 0;
        server.With("practice", [&](practice::Player& player) { gems = player.Get<MSG_PLAYER_DATA_RSP>().gemCurrency; });
        return gems;
    }
};

TEST_F(PurseTest, ARefusedReloadIsAskedForAgain)
{
    server.Next({.on = "MSG_CHEST_KEY_PURCHASE", .refuse = SYSTEM});
    server.Next({.on = "MSG_PLAYER_DATA_REQ", .refuse = SYSTEM});
    BuyKey();
    Run(60);
    EXPECT_EQ(Me().GemCurrency(), GemsOnTheServer());
}

TEST_F(PurseTest, TwoDeedsOfOneMomentBothCount)
{
    PlayerMgr::Instance().UpdatePlayerName("Ansa");
    Run(1);
    PlayerMgr::Instance().UpdatePlayerName("Runa"); // only the first name is free
    BuyKey();
    Run(5);
    EXPECT_EQ(Me().GemCurrency(), GemsOnTheServer());
}

struct KeptKeysTest : GameTest
{
    // Opens a chest with these contents.
    void OpenOne(const std::vector<GameThingInfo>& things)
    {
        server.With("player", [&](practice::Player& player) {
            player.Give(things);
            player.Change<MSG_PLAYER_BEHAVIOUR_INFO_RSP>().chestsOpened = 2;
        });
        ASSERT_TRUE(EnterCity());
        ASSERT_TRUE(SwitchIn(ContextNodeType::ChestRoom));
        ASSERT_TRUE(Reach("Chest"));
        ASSERT_TRUE(Press("buttonOpen"));
        ASSERT_TRUE(Reach("ChestOpen"));
        const auto* rewards = Object::Find("screen_chestopen")->Get<GameScreenChestOpen>();
        const auto isRevealed = [&] {
            TapOnlyButton();
            return rewards->Appeared() == 1 && !rewards->IsRevealing();
        };
        ASSERT_TRUE(Wait("the reward", isRevealed, 60));
    }
};

TEST_F(KeptKeysTest, AKeyThatCameBackIsntBoughtAgain)
{
    OpenOne({{.thing = GameItem, .count = 2, .key = "ChestSilverKey"}});
    server.Next({.on = "MSG_OPEN_CHEST_REQ", .refuse = SYSTEM});
    ASSERT_TRUE(Press("OpenChestAgain"));
    Run(4);
    ASSERT_TRUE(Press("OpenChestAgain"));
    Run(1);
    EXPECT_FALSE(GameUI::IsDialogOpened("ChestOutOfKeys"));
}

TEST_F(KeptKeysTest, AfterARefusedPurchaseKeysAreOfferedAgain)
{
    OpenOne({{.thing = GameItem, .count = 1, .key = "ChestSilverKey"}, {.thing = GameGemCurrency, .count = 500}});
    server.Next({.on = "MSG_CHEST_KEY_PURCHASE", .refuse = SYSTEM});
    ASSERT_TRUE(Press("OpenChestAgain"));
    ASSERT_TRUE(Press("ChestBuyConfirm"));
    Run(3);
    ASSERT_TRUE(Press("OpenChestAgain"));
    Run(1);
    EXPECT_TRUE(GameUI::IsDialogOpened("ChestOutOfKeys"));
}

TEST_F(KeptKeysTest, LockedRunesArentPutOn)
{
    settings["TutorialEnabled"] = "true";
    server.With("player", [](practice::Player& player) {
        auto& lessons = player.Change<MSG_TUTORIAL_LESSON_UPDATE>().lessonList;
        for (auto& lesson : lessons) lesson.lessonComplete = true;
        for (const char* done :
             {"FirstFight", "Placing", "FirstChest", "OutOfTreasury", "Growing", "TutorialComplete", "WayBack"})
            lessons.push_back({.lessonName = done, .lessonComplete = true});
        std::erase_if(lessons, [](const MsgLessonInfo& lesson) { return lesson.lessonName == "tutorial_flag_get_rune"; });
        player.Give({{.thing = GameRune, .count = 1, .rune = Make(501, 2)}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::ItemManage));
    ASSERT_TRUE(Reach("Inventory"));
    ASSERT_TRUE(TakeSteps({{"tabRunes"}, {"btnUse"}}));
    Run(2);
    const Object* heroes = Object::Find("screen_hero");
    EXPECT_FALSE(heroes && heroes->Get<GameScreenHero>()->panelRunes->IsActive());
}

} // namespace
} // namespace kelmor
