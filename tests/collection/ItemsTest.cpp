#include "collection/Deeds.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/GameScreenInventory.h"
#include "collection/items/ItemDialogs.h"
#include "collection/items/LootMgr.h"
#include "collection/towers/TowerMgr.h"
#include "config/AbTest.h"
#include "engine/Random.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"

namespace kelmor
{

namespace
{

const char* AnyItem()
{
    constexpr const char* kItems[] = {"Elixir_Small", "Blade_2", "Blade_3", "Stone_HC001", "Raid_Ticket"};
    return kItems[Random::Whole(0, std::size(kItems))];
}
const Deed sale{"a sale", [] { ItemsSnapshot::SellInventoryItem(AnyItem(), Random::Whole(0, 4)); }};

// ---- recipes and loot

struct ItemTablesTest : PlayerTest
{
    static void Hold(const std::string& item, int count) { Me().ModItem(item, count - Me().ItemCount(item)); }
    static constexpr const char* kItems =
        "t,Identifier,ComponentRequirement,ComponentAmount,Sell Value,Category,Tag,ab group id\n"
        "a,Crown,Bar,5,0,Relics,,\na,Bar,Ore,10,0,Relics,,\na,Ore,,0,20,Relics,,\n"
        "a,Hen,Egg,1,0,Relics,,\na,Egg,Hen,1,0,Relics,,\n"
        "a,Soul,,0,300,Relics,Stone,\na,Book,,0,200,Supplies,Spell,\n";
    void Use(std::map<std::string, std::string> sheets)
    {
        MoreSheets::Use(sheets);
        PlayerMgr::Instance().UpdatePlayer("me");
    }
};

TEST_F(ItemTablesTest, RecipesCountWhatHasToBeMadeBefore)
{
    Use({{"ItemDef", kItems}});
    Hold("Ore", 20);
    Hold("Bar", 1);
    EXPECT_EQ(ItemsSnapshot::CanCraft("Bar", true), 3);
    EXPECT_EQ(ItemsSnapshot::CanCraft("Crown"), 0);
    Hold("Ore", 40);
    EXPECT_EQ(ItemsSnapshot::CanCraft("Crown"), 1);
    EXPECT_EQ(ItemsSnapshot::CanDirectCraft("Crown"), 0);
    EXPECT_FALSE(ItemsSnapshot::CraftInventoryItem("Crown"));
    EXPECT_TRUE(ItemsSnapshot::CraftInventoryItem("Bar"));
    EXPECT_EQ(Me().ItemCount("Ore"), 30);
    EXPECT_EQ(Me().ItemCount("Bar"), 2);
    Hold("Egg", 2);
    EXPECT_EQ(ItemsSnapshot::CanCraft("Hen"), 2) << "a hen from an egg from a hen ends";
}

TEST_F(ItemTablesTest, WhatIsShownIsPaid)
{
    Use({{"ItemDef", kItems}});
    Hold("Soul", 4);
    Hold("Ore", 5);
    EXPECT_FALSE(ItemsSnapshot::SellInventoryItem("Soul", 5));
    EXPECT_TRUE(ItemsSnapshot::SellInventoryItem("Soul", 4));
    EXPECT_EQ(Me().GetResource(ResRelicCoinCurrency), 1200);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), 0);
    EXPECT_TRUE(ItemsSnapshot::SellInventoryItem("Ore", 3));
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), 60);
    EXPECT_EQ(Me().ItemCount("Ore"), 2);
    Hold("Book", 2);
    EXPECT_FALSE(ItemsSnapshot::SellInventoryItem("Book", 2)) << "the last one is needed for brewing";
    EXPECT_TRUE(ItemsSnapshot::SellInventoryItem("Book", 1));
}

TEST_F(ItemTablesTest, AHeldItemTellsWhatItIsWorth)
{
    Use({{"ItemDef", kItems}});
    Hold("Soul", 4);
    const Tip tip = ExplainItem({.thing = GameItem, .id = "Soul", .dropRate = 500});
    ASSERT_TRUE(tip.record && *tip.type == typeid(UIInventoryItemDetail));
    const auto& detail = *static_cast<const UIInventoryItemDetail*>(tip.record.get());
    EXPECT_EQ(detail.price.thing, GameRelicCoinCurrency);
    EXPECT_EQ(detail.price.amount, 300);
    EXPECT_EQ(detail.Quantity(), 4);
    EXPECT_EQ(detail.thing.dropRate, 500);
    EXPECT_FALSE(ExplainItem({.thing = GameItem, .id = "Nothing"}).record);
}

TEST_F(ItemTablesTest, ATableInATableKeepsItsOdds)
{
    Use({{"LootInfo", "t,Table,Drop,Min,Max,Weight\n"
                      "l,P,A,1,1,30\nl,P,N,1,1,7\nl,N,B,1,1,50\nl,N,C,1,1,20\n"
                      "l,Ring,Ring,1,1,1\nl,Ring,Way,1,1,1\nl,Way,Ring,1,1,1\nl,Way,Gold,1,2,1\n"}});
    EXPECT_EQ(LootMgr::GetLootTotalWeight("P"), 100);
    EXPECT_EQ(LootMgr::GetLootDropRatio("P", "A"), 3000);
    EXPECT_EQ(LootMgr::GetLootDropRatio("P", "B"), 5000);
    EXPECT_EQ(LootMgr::GetLootDropRatio("P", "C"), 2000);
    EXPECT_EQ(LootMgr::GetLootDropRatio("N", "B"), 7142);
    EXPECT_EQ(LootMgr::GetLootDropRatio("Nothing", "B"), 0);
    EXPECT_EQ(LootMgr::GetPossibleLootItems("P").size(), 3u);
    EXPECT_EQ(LootMgr::GetPossibleLootItems("Ring").size(), 1u) << "a table that contains itself ends";
    EXPECT_GT(LootMgr::GetLootDropRatio("Ring", "Gold"), 0);
}

// A test group has its own chest; all players see each kind only once.
TEST_F(ItemTablesTest, ChestsOfTestGroupsAreSeenOnce)
{
    Use({{"ChestInfo", "t,ID,Key Item Price,ab group id\nc,Silver,30,\nc,Silver,20,B\nc,Gold,90,B\n"}});
    const auto prices = [] {
        std::map<std::string, int> all;
        const auto chests = ItemMgr::GetAllChestInfo();
        for (const ResChestInfo* chest : chests) all[chest->id] = chest->keyValue;
        EXPECT_EQ(all.size(), chests.size());
        return all;
    };
    EXPECT_EQ(prices(), (std::map<std::string, int>{{"Silver", 30}})) << "the other chest is for a test group";
    AbTestMgr::SetLocalPlayer("B", {});
    EXPECT_EQ(prices(), (std::map<std::string, int>{{"Silver", 20}, {"Gold", 90}}));
}

// ---- the bag

struct InventoryTest : ItemTablesTest
{
    void Open(int kinds)
    {
        std::string items = "t,Identifier,ColorRank,Sell Value,Category,Tag\n";
        for (int i = 0; i < kinds; ++i)
            items += fmt::format("a,Thing{:03},{},20,{},\n", i, i % 7, i < 3 ? "Elixirs" : "Relics");
        Use({{"ItemDef", items}});
        for (int i = 0; i < kinds; ++i) Me().ModItem(fmt::format("Thing{:03}", i), 5);
        GameUI::SwitchScreen("Inventory", false, ItemsSnapshot::Instance());
        ASSERT_TRUE(Wait("the bag", [] { return GameUI::CurrentScreen() == "Inventory" && GameUI::IsIdle(); }));
        bag = Object::Find("screen_inventory")->Get<GameScreenInventory>();
        Run(0.3);
    }
    Ref<GameScreenInventory> bag;
};

TEST_F(InventoryTest, LongListsGrowAsTheyAreRead)
{
    Open(45);
    EXPECT_EQ(bag->gridItems->Count(), 40u);
    bag->gridItems->ScrollTo(39);
    Run(0.3);
    EXPECT_EQ(bag->gridItems->Count(), 45u);
    ASSERT_TRUE(Press("tabElixirs"));
    Run(0.2);
    EXPECT_EQ(bag->gridItems->Count(), 3u);
}

TEST_F(InventoryTest, WhateverIsSoldTheChosenOneIsTheOneThatIsShown)
{
    Open(3);
    ASSERT_EQ(bag->Selected(), "Thing000");
    ASSERT_TRUE(Press("ItemSell"));
    Run(0.5);
    ASSERT_TRUE(Press("btnReduce"));
    ASSERT_TRUE(Press("btnReduce"));
    ASSERT_TRUE(Press("ItemSellConfirm"));
    Run(0.5);
    EXPECT_EQ(Me().ItemCount("Thing000"), 2);
    EXPECT_EQ(Me().GetResource(ResGoldCurrency), 60);
    EXPECT_EQ(bag->Selected(), "Thing000");
    EXPECT_EQ(bag->gridItems->Chosen(), "Thing000");
    Me().ModItem("Thing000", -2);
    Frame();
    Frame();
    EXPECT_EQ(bag->Selected(), "Thing001") << "what stands in its place now";
    EXPECT_EQ(bag->gridItems->Chosen(), "Thing001");
}

TEST_F(InventoryTest, StonesThatAreNeededArentSoldWithoutAQuestion)
{
    Use({{"ItemDef", "t,Identifier,Sell Value,Category,Tag,LocTagShortDesc\n"
                     "a,Stone_HC004,50,Relics,Stone,STONE\na,Stone_HC002,50,Relics,Stone,STONE\n"
                     "a,Stone_HC003,50,Relics,Stone,STONE\na,Stone_Pikemen,50,Relics,Stone,STONE\n"
                     "a,AnyHero,50,Relics,Wildcard,STONE\na,AnyTroop,50,Relics,Wildcard,STONE\n"
                     "a,Cornerstone,50,Relics,Tower_Wildcard,STONE\n"}});
    Configuration().Load("WildCardHeroStone=AnyHero\nWildCardTroopStone=AnyTroop", "test");
    for (const auto& [id, star] : {std::pair{"HC002", 2}, {"HC003", HERO_MAX_STAR}})
        Me().Get<HeroMgr>().AddHero(MakeHero({.id = id, .level = 1, .star = star, .state = HERO_STATE_READY}));
    Me().Get<TowerMgr>().Load({{.type = "Kettle", .star = 2, .level = 1, .colorRank = 1}});
    for (const ItemDef& stone : ItemMgr::All()) Me().ModItem(stone.id, 10);
    GameUI::SwitchScreen("Inventory", false, ItemsSnapshot::Instance());
    ASSERT_TRUE(Wait("the bag", [] { return GameUI::CurrentScreen() == "Inventory" && GameUI::IsIdle(); }));
    Run(0.3);
    for (const auto& [stone, question] : {std::pair{"Stone_HC004", "HERO/CAN_BE_CALLED_DESC"}, // nothing else is missing
                                          {"Stone_HC002", "STONE"},
                                          {"Stone_Pikemen", "STONE"},
                                          {"Stone_HC003", ""},
                                          {"AnyHero", "STONE"},
                                          {"Cornerstone", "STONE"},
                                          {"AnyTroop", ""}}) { // the player has none
        SCOPED_TRACE(stone);
        Object::Find("screen_inventory")->Tell(OnItemClicked_, Thing{.thing = GameItem, .id = stone});
        ASSERT_TRUE(Press("ItemSell"));
        if (*question) {
            EXPECT_FALSE(GameUI::IsDialogOpened("InventoryItemSell"));
            ASSERT_TRUE(voice.Press(question));
        }
        ASSERT_TRUE(Wait("the sale", [] { return GameUI::IsDialogOpened("InventoryItemSell"); }));
        ASSERT_TRUE(Press("btnClose"));
    }
}

TEST_F(ItemTablesTest, OneLookAloneIsNoChoice)
{
    Use({{"ItemDef", "t,Identifier,Category,Tag\na,Home,Supplies,Theme\na,Winter,Supplies,Theme\n"}});
    const auto listed = [] { return ItemsSnapshot::Instance().Listed(UIInventoryItemCategory::Supplies).size(); };
    Hold("Home", 1);
    EXPECT_EQ(listed(), 0u);
    Hold("Winter", 1);
    EXPECT_EQ(listed(), 2u);
    Hold("Winter", 0);
    EXPECT_EQ(listed(), 0u);
}

using SaleTest = OnlinePlayerTest;

TEST_F(SaleTest, ThreeOfFiveBringWhatTheyAreWorthAndAreToldOnce)
{
    server.With("ansa", [](practice::Player& player) { player.Give({{.thing = GameItem, .count = 5, .key = "Shield_1"}}); });
    LogIn();
    Configuration().LoadGameConfig();
    const int gold = Me().GetResource(ResGoldCurrency);
    ASSERT_EQ(ItemMgr::GetInfo("Shield_1")->value, 20);
    EXPECT_TRUE(ItemsSnapshot::SellInventoryItem("Shield_1", 3));
    Run(1);
    EXPECT_EQ(server.Count(MSG_ITEM_SELL_REQ), 1);
    EXPECT_EQ(Me().ItemCount("Shield_1"), 2);
    server.With("ansa", [&](practice::Player& player) {
        EXPECT_EQ(player.Get<MSG_PLAYER_DATA_RSP>().resources[ResGoldCurrency], gold + 60);
    });
}

TEST_F(SaleTest, TheServerDoesntBuyTheLastSpellBook)
{
    server.With("ansa", [](practice::Player& player) { player.Give({{.thing = GameItem, .count = 2, .key = "Spell_Rain"}}); });
    LogIn();
    for (int i = 0; i < 2; ++i) Send<MSG_ITEM_SELL_REQ>({.id = "Spell_Rain", .count = 1, .fromTocChest = false}, Ahead);
    Run(1);
    server.With("ansa", [](practice::Player& player) {
        EXPECT_TRUE(player.Has({{.thing = GameItem, .count = 1, .key = "Spell_Rain"}}));
    });
}

TEST_F(SaleTest, AnItemKnowsWhoNeedsIt)
{
    LogIn();
    Configuration().LoadGameConfig();
    HeroMgr& heroes = Me().Get<HeroMgr>();
    const std::string need = HeroTables::GetHeroColorRank(*heroes.Find("HC001")).items.front();
    const auto needsIt = [&] {
        return std::ranges::count(ItemsSnapshot::GetitemUseBy(need), std::string("HC001"), &Thing::id) == 1;
    };
    EXPECT_TRUE(needsIt());
    Me().ModItem(need, 1);
    ASSERT_TRUE(heroes.Equip("HC001", 1));
    EXPECT_FALSE(needsIt()) << "he wears it";
}

} // namespace
} // namespace kelmor
