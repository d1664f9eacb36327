#include "collection/items/ItemDef.h"
#include "collection/items/Shortage.h"
#include "collection/items/Sources.h"
#include "collection/towers/TowerMgr.h"
#include "shop/GameScreenEmporium.h"
#include "shop/GameScreenStore.h"
#include "shop/SpecialItemBuy.h"

#include "city/CityTest.h"
#include "engine/Find.h"
#include "platform/Services.h"
#include "server/Sheet.h"
#include "server/Time.h"
#include "server/Visitors.h"
#include "support/HeardTraces.h"
#include "support/MoreSheets.h"

// Stores by taps, and merchants by the clock.
namespace kelmor
{
namespace
{
constexpr std::time_t kThursday = 1'798'070'400; // 24 December 2026
constexpr std::time_t kMorning = 1'798'099'200;  // 24 December 2026, 8:00

class StoreTest : public CityTest
{
protected:
    StoreTest() : CityTest(Buildings::AsInGame) { Say(kMorning); }
    ~StoreTest() override
    {
        practice::s_saidTime = 0;
        WallClock::FollowDevice();
    }
    // Sets the time of client and server.
    static void Say(std::time_t time)
    {
        practice::s_saidTime = time;
        WallClock::Follow(DateTime::FromUnix(time));
    }

    // A player that has won node 1-5.
    void Come(int gold = 20'000, int gems = 100)
    {
        server.With("ansa", [&](practice::Player& player) {
            auto& data = player.Change<MSG_PLAYER_DATA_RSP>();
            data.campaignHistory.push_back({.name = "C1_E5_Normal", .score = 3});
            data.gemCurrency = gems;
            data.resources[ResGoldCurrency] = gold;
        });
        Enter();
        ReadSettings();
    }
    void ComeAgain()
    {
        LogIn();
        ReadSettings();
    }
    static void ReadSettings()
    {
        Configuration().Load("StoreManualRefreshCost=10;20;50\nStoreUnlock=C1_E5_Normal\nEmporiumUnlock=C1_E3_Elite\n"
                             "FreeBuyPackageOn=true\nFreeBuyPackage=res_feast\n"
                             "EnableMysteryMerchant=true\nMysteryMerchantCount=1\n",
                             "test");
        Happened({.kind = GAME_EVENT_TYPE_CAMPAIGN});
    }
    testing::AssertionResult Open(const std::string& store = "ItemStore")
    {
        EXPECT_TRUE(SwitchIn(ContextNodeType::Store, {key::Store = store}));
        return Wait("the goods", [] { return GameUI::CurrentScreen() == "Store" && GameUI::IsIdle() && Goods(); });
    }
    static const Store* Goods() { return StoreMgr::Instance().Shown(); }
    static int Gold() { return Me().GetResource(ResGoldCurrency); }
    void Pass(int seconds)
    {
        practice::s_saidTime = practice::s_saidTime + seconds; // the game's clock follows the frames
        for (int i = 0; i < seconds; ++i) {
            KUtility::UpdateTime();
            Frame(1);
        }
    }
};

TEST_F(StoreTest, BootsAreBoughtByTaps)
{
    Come();
    EXPECT_FALSE(IsRuin(BUILDING_SHOP));
    BuildingBehavior::Instance().OpenBuildingScreen(BUILDING_SHOP, "tap_building", true);
    ASSERT_TRUE(Wait("the store", [] { return GameUI::CurrentScreen() == "Store" && GameUI::IsIdle() && Goods(); }));
    const auto goods = Goods()->goods;
    ASSERT_GT(goods.size(), 8u);
    const auto piece = std::ranges::find_if(goods, [](const StoreGoods& one) {
        return one.goods->key.Has() && ItemMgr::GetInfo(one.goods->key)->tag == "Equipment";
    });
    ASSERT_NE(piece, goods.end());
    const std::string boots = piece->goods->key;
    const int gold = Gold(), price = piece->price;
    EXPECT_GE(price, 2 * ItemMgr::GetInfo(boots)->value);

    ASSERT_TRUE(Press("ware " + std::to_string(piece - goods.begin())));
    ASSERT_TRUE(Press("buttonPurchase"));
    ASSERT_TRUE(Wait("the boots", [&] { return Me().ItemCount(boots) == 1; }));
    EXPECT_EQ(Gold(), gold - price);
    EXPECT_TRUE(Goods()->goods[static_cast<std::size_t>(piece - goods.begin())].sold);
    EXPECT_EQ(std::ranges::count(Goods()->goods, true, &StoreGoods::sold), 1);
}

TEST_F(StoreTest, OnASlowLineEachWareIsBoughtOnce)
{
    Come();
    ASSERT_TRUE(Open());
    std::vector<UIStoreItemInfo> wares;
    for (const UIStoreItemInfo& ware : StoreMgr::Instance().Items())
        if (ware.thing.thing == GameItem && ware.price.thing == GameGoldCurrency && wares.size() < 2) wares.push_back(ware);
    ASSERT_EQ(wares.size(), 2u);
    const int gold = Gold();
    server.Next({.on = "MSG_STORE_BUY_REQ", .times = -1, .delay = 0.8});
    for (const std::size_t tap : {0, 1, 0}) {
        StoreMgr::Instance().Buy(wares[tap]);
        Run(0.2);
    }
    Run(3);
    EXPECT_EQ(Gold(), gold - wares[0].price.amount - wares[1].price.amount);
    EXPECT_EQ(std::ranges::count(Goods()->goods, true, &StoreGoods::sold), 2);
    EXPECT_THAT(voice.toasts, testing::Not(testing::Contains("STORE/ITEM_CHANGED"))) << "the third tap bought nothing";
}

TEST_F(StoreTest, NewGoodsCostMoreEachTime)
{
    Come(0, 129);
    ASSERT_TRUE(Open());
    const std::size_t wares = Goods()->goods.size();
    auto& grid = *Object::FindAll<GameScreenStore>().front()->itemGrid;
    grid.SetRoom({880, 500}); // so that it has to be scrolled
    for (const int cost : {10, 20, 50}) {
        EXPECT_EQ(StoreMgr::Instance().RefreshCost()->amount, cost);
        grid.SetShare({0, 1});
        ASSERT_GT(grid.Share().y, 0.9f);
        ASSERT_TRUE(Press("StoreRefresh"));
        const int before = Goods()->manualRefreshTimes;
        ASSERT_TRUE(voice.Press("STORE/REFRESH_CONFIRMATION_MSG"));
        ASSERT_TRUE(Wait("other goods", [&] { return Goods()->manualRefreshTimes > before; }));
        EXPECT_EQ(Goods()->goods.size(), wares);
        Run(0.1);
        EXPECT_EQ(grid.Share().y, 0) << "new goods are seen from the first one on";
    }
    EXPECT_EQ(StoreMgr::Instance().RefreshCost()->amount, 50);
    ASSERT_TRUE(Wait("the bill", [] { return Me().GemCurrency() == 49; }));
    Frame();
    auto* button = Object::Find("buttonRefresh")->Get<UIButton>();
    EXPECT_FALSE(button->IsClickable());
    Me().SetGemCurrency(50);
    Run(0.1);
    EXPECT_TRUE(button->IsClickable());
}

TEST_F(StoreTest, NobodyGrowsRichByTrade)
{
    Come(0, 5'000);
    ASSERT_TRUE(Open());
    int wares = 0;
    for (int times = 0; times < 20; ++times) {
        for (const StoreGoods& ware : Goods()->goods) {
            const ItemDef* item = ware.goods->thing == GameItem ? ItemMgr::GetInfo(ware.goods->key) : nullptr;
            if (!item || ware.currency != GameGoldCurrency) continue;
            EXPECT_GE(ware.price, 2 * item->value * int(ware.goods->count)) << item->id;
            ++wares;
        }
        const int before = Goods()->manualRefreshTimes;
        Run(0.1);
        StoreMgr::Instance().Refresh();
        ASSERT_TRUE(voice.Press("STORE/REFRESH_CONFIRMATION_MSG"));
        ASSERT_TRUE(Wait("other goods", [&] { return Goods()->manualRefreshTimes > before; }));
    }
    EXPECT_GT(wares, 100);
}

TEST_F(StoreTest, AStoreWithoutOtherGoodsKeepsTheGems)
{
    server.With("ansa",
                [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().resources[ResPvpCurrency] = 1000; });
    Come(0, 100);
    ASSERT_TRUE(Open("BattleStore"));
    const auto refresh = [&] {
        Run(0.1);
        StoreMgr::Instance().Refresh();
        ASSERT_TRUE(voice.Press("STORE/REFRESH_CONFIRMATION_MSG"));
        Run(1);
    };
    refresh();
    EXPECT_EQ(Me().GemCurrency(), 100);
    EXPECT_THAT(voice.toasts, ElementsAre("ERROR/STORE_EVENT_CAN_NOT_REFRESH"));
    StoreMgr::Instance().Buy(StoreMgr::Instance().Items().front());
    ASSERT_TRUE(Wait("the ware", [] { return Goods()->goods.front().sold; }));
    refresh();
    EXPECT_FALSE(Goods()->goods.front().sold) << "a sold ware comes back";
    EXPECT_EQ(Me().GemCurrency(), 90);
}

TEST_F(StoreTest, WhatHasChangedMeanwhileIsntBought)
{
    Come();
    ASSERT_TRUE(Open());
    const UIStoreItemInfo seen = StoreMgr::Instance().Items().front();
    MsgStoreUpdateRsp other{.store = *Goods()};
    std::ranges::reverse(other.store.Make().goods);
    Hear<MSG_STORE_UPDATE_RSP>(other);
    StoreMgr::Instance().Buy(seen);
    Run(1);
    EXPECT_THAT(voice.toasts, testing::Contains("STORE/ITEM_CHANGED"));
    EXPECT_EQ(Gold(), 20'000);
}

// After each even hour the store opens with the old goods, and the new ones arrive late.
TEST_F(StoreTest, NothingIsBoughtThatWasntSeen)
{
    Come(100'000);
    ASSERT_TRUE(Open());
    int changes = 0;
    for (int hours = 2; hours <= 8; hours += 2) {
        SwitchOut();
        ASSERT_TRUE(Arrives());
        Say(kMorning + hours * 3600 + 60);
        KUtility::UpdateTime();
        server.Next({.on = "MSG_STORE_UPDATE_REQ", .delay = 3});
        ASSERT_TRUE(SwitchIn(ContextNodeType::Store, {key::Store = std::string("ItemStore")}));
        const UIStoreItemInfo wanted = StoreMgr::Instance().Items().at(7);
        const int held = wanted.price.Held();
        StoreMgr::Instance().Buy(wanted);
        Run(6);
        const UIStoreItemInfo now = StoreMgr::Instance().Items().at(7);
        const bool isSame = now.thing.Key() == wanted.thing.Key() && now.thing.count == wanted.thing.count &&
                            now.price.thing == wanted.price.thing && now.price.amount == wanted.price.amount;
        EXPECT_EQ(held - wanted.price.Held(), isSame ? wanted.price.amount : 0) << "after " << hours << " hours";
        changes += !isSame;
    }
    EXPECT_GT(changes, 0);
}

TEST_F(StoreTest, AStoreThatIsntOpenCantBeEnteredByALink)
{
    Come();
    const auto mayEnter = [] {
        const std::vector<ItemPlace> places = ItemSources::Of("ChestBronzeKey");
        const auto* store = FindIn(places, "STORE_LINK_ItemStore", &ItemPlace::link);
        return store && store->linkable;
    };
    EXPECT_TRUE(mayEnter());
    Configuration().Load("StoreUnlock=C9_E9_Normal", "test");
    EXPECT_FALSE(mayEnter());
    ItemSources::GoTo("STORE_LINK_ItemStore");
    Run(2);
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
}

struct GoodsRow
{
    std::string store, thing, currency;
    int amount = 1, price = 0;
    int weight = 1; // 0: only sold instead of something else
};
const practice::ServerSheet<GoodsRow> goodsRows{"StoreGoods",
                                                [](Columns<GoodsRow>& column) {
                                                    column("Store", &GoodsRow::store).Key();
                                                    column("Thing", &GoodsRow::thing);
                                                    column("Amount", &GoodsRow::amount);
                                                    column("Currency", &GoodsRow::currency);
                                                    column("Price", &GoodsRow::price);
                                                    column("Weight", &GoodsRow::weight);
                                                },
                                                {.repeated = Repeated::Collect}};

TEST_F(StoreTest, EachItemNamesTheStoresThatSellIt)
{
    Come();
    ASSERT_GT(goodsRows.Rows().size(), 50u);
    for (const GoodsRow& row : goodsRows.Rows())
        if (const ItemDef* item = row.weight > 0 ? ItemMgr::GetInfo(row.thing) : nullptr)
            EXPECT_THAT(item->storeList, testing::Contains(row.store)) << row.thing;
}

// Food and challenge tickets aren't sold for gold, so they count as nothing here: their offers may cost more.
TEST_F(StoreTest, NoOfferForGoldIsDearerThanTheStore)
{
    Come();
    const auto inStore = [](const GameThingInfo& thing) {
        double least = 0;
        for (const GoodsRow* row : goodsRows.FindAll("ItemStore"))
            if (row->thing == thing.key && row->currency == "Gold") least = double(row->price) / row->amount * thing.count;
        return least;
    };
    int offers = 0;
    for (const ResPremiumPackage& package : PremiumShopMgr::GetPremiumPackages()) {
        double sum = 0;
        for (const GameThingInfo& thing : package.things) sum += inStore(thing);
        if (package.currency != GameGoldCurrency || sum == 0) continue;
        EXPECT_LE(package.price, sum) << package.packageId;
        ++offers;
    }
    EXPECT_GE(offers, 3);
}

TEST_F(StoreTest, NothingIsSoldThatThePlayerCantUse)
{
    Say(kThursday + 12 * 3600 + 6 * 60 + 20); // the ship without a name is there
    server.With("ansa", [](practice::Player& player) {
        auto& heroes = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
        const MsgHeroInfo first = heroes.front();
        heroes.clear();
        for (const auto& [id, awakening] :
             {std::pair{"HC001", "FLAME"}, {"HC003", "FLAME"}, {"HC006", "ICE"}, {"HC009", "FLAME"}, {"HC012", "ICE"}}) {
            MemHero& hero = heroes.emplace_back(first).heroInfo.Make();
            hero.id = id;
            hero.awakening.Make().awakenings = {awakening};
        }
    });
    Come();
    const auto sells = [&](const char* store, std::string_view thing) {
        EXPECT_TRUE(Open(store));
        return std::ranges::any_of(Goods()->goods, [=](const StoreGoods& ware) { return ware.goods->key == thing; });
    };
    EXPECT_TRUE(sells("EventStore", "Shard_HC009_ICE")) << "the only one of five whose hero hasn't awakened that way";
    EXPECT_FALSE(sells("MysteryMerchant1", "RuneUnbindTicket"));
    server.With("ansa", [](practice::Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.front().heroInfo.Make().runes = {{.id = 1, .soulBind = "HC001"}};
    });
    Say(kThursday + 18 * 3600 + 6 * 60 + 20);
    ComeAgain();
    EXPECT_TRUE(sells("MysteryMerchant1", "RuneUnbindTicket"));
}

TEST_F(StoreTest, NoStonesAreSoldForHeroesWithAllStars)
{
    server.With("ansa", [](practice::Player& player) {
        auto& heroes = player.Change<MSG_PLAYER_DATA_RSP>().heroInfo;
        const MsgHeroInfo first = heroes.front();
        heroes.clear();
        for (int number = 1; number < 12; ++number) {
            MemHero& hero = heroes.emplace_back(first).heroInfo.Make();
            hero.id = fmt::format("HC{:03}", number);
            hero.star = HERO_MAX_STAR;
        }
    });
    Come();
    ASSERT_TRUE(Open("ItemStore"));
    for (const StoreGoods& ware : Goods()->goods)
        if (const std::string thing(ware.goods->key); thing != "Stone_HC012")
            EXPECT_FALSE(thing.starts_with("Stone_HC")) << thing;
}

TEST_F(StoreTest, EachWareIsDescribed)
{
    Come();
    for (const GoodsRow& row : goodsRows.Rows()) {
        if (row.thing == "Piece" || row.thing == "LaterPiece") continue;
        const auto currency = GlobalConfig::ParseContainEnum<GameThing>(row.thing);
        const GameThing kind = currency != GameNone            ? currency
                               : ItemMgr::GetInfo(row.thing)   ? GameItem
                               : HeroTables::GetDef(row.thing) ? GameHero
                                                               : GameTroop;
        const Text words = StoreMgr::DescriptionOf(ThingOf(kind, 1, currency == GameNone ? row.thing : ""));
        EXPECT_NE(words, Text("STORE/ITEM_NO_DESCRIPTION")) << row.thing;
        EXPECT_THAT(words.Shown(), testing::Not(testing::HasSubstr("<"))) << row.thing;
    }
}

TEST_F(StoreTest, WhatIsntSoldIsntOffered)
{
    Come(0);
    ASSERT_TRUE(Open());
    EXPECT_FALSE(Afford({GameGoldCurrency, 10}));
    EXPECT_THAT(voice.toasts, ElementsAre("RECHANGE_LACKING"));
    EXPECT_TRUE(voice.Boxes().empty());
    EXPECT_FALSE(CanGetMore({GameSiegeCurrency}));
    EXPECT_TRUE(CanGetMore({GameGemCurrency}));
    EXPECT_EQ((Price{GameItem, 1, "Elixir_Small"}.Name()), Text(ItemMgr::GetInfo("Elixir_Small")->name));
}

TEST_F(PlayerTest, ABoughtTowerImprovesTheOwnOne)
{
    const TowerBlueprint own{.type = "Ballista", .star = 2, .level = 1, .colorRank = 1, .colorRankExp = 1};
    const struct
    {
        TowerBuyResult bought;
        int star, rank, exp;
    } cases[] = {{{.type = "Ballista", .star = 3}, 3, 1, 1},
                 {{.type = "Ballista", .star = 1, .colorRank = 1, .colorRankExp = 2}, 2, 1, 2},
                 {{.type = "Ballista", .star = 1, .colorRank = 2, .colorRankExp = 0}, 2, 2, 0}};
    for (const auto& one : cases) {
        SCOPED_TRACE(&one - cases);
        Me().Get<TowerMgr>().Load({own});
        Hear<MSG_STORE_BUY_RSP>({.name = "ItemStore", .goodsIndex = 0, .towerBuy = one.bought});
        const TowerBlueprint& now = Me().Get<TowerMgr>().Find("Ballista")->info;
        EXPECT_EQ(now.star, one.star);
        EXPECT_EQ(now.colorRank, one.rank);
        EXPECT_EQ(now.colorRankExp, one.exp);
    }
}

TEST_F(StoreTest, NobodyLandsBeforeTheStoreIsOpen)
{
    Say(kMorning + 360 + 800);
    Come();
    StoreMgr& stores = StoreMgr::Instance();
    Configuration().Load("StoreUnlock=C9_E9_Normal", "test");
    Pass(120);
    EXPECT_FALSE(stores.IsMerchantWork("ScheduledMerchant1"));
    EXPECT_FALSE(Object::Find("Airship"));
    Configuration().Load("StoreUnlock=C1_E5_Normal", "test");
    ASSERT_TRUE(Wait("the merchant", [&] { return stores.IsMerchantWork("ScheduledMerchant1"); }));
}

TEST_F(StoreTest, AMerchantComesByTheClockAndIsAskedForOnce)
{
    Say(kMorning + 360); // the second one has just left
    Come();
    StoreMgr& stores = StoreMgr::Instance();
    EXPECT_FALSE(stores.IsMerchantWork("ScheduledMerchant1"));
    EXPECT_NEAR(stores.GetAirShipList().back().comes.Remaining(), 840, 30);
    Pass(800);
    EXPECT_FALSE(stores.IsMerchantWork("ScheduledMerchant1"));
    Pass(60);
    ASSERT_TRUE(Wait("the merchant", [&] { return stores.IsMerchantWork("ScheduledMerchant1"); }));
    EXPECT_TRUE(Object::Find("Airship"));
    ASSERT_TRUE(Open("ScheduledMerchant1"));
    ASSERT_TRUE(Press("ware 0"));
    ASSERT_TRUE(GameUI::IsDialogOpened("StoreConfirmation"));
    Pass(900);
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
    EXPECT_FALSE(GameUI::IsDialogOpened("StoreConfirmation"));
    EXPECT_THAT(voice.toasts, testing::Contains("STORE/MERCHANT_LEFT"));
    EXPECT_FALSE(stores.IsMerchantWork("ScheduledMerchant1"));
    EXPECT_FALSE(SwitchIn(ContextNodeType::Store, {key::Store = "ScheduledMerchant1"}));
}

TEST_F(StoreTest, AMerchantMayBeLate)
{
    Say(kMorning + 360);
    Come();
    Pass(830);
    practice::s_saidTime = practice::s_saidTime - 20;
    Pass(25);
    EXPECT_FALSE(StoreMgr::Instance().IsMerchantWork("ScheduledMerchant1"));
    Pass(60);
    EXPECT_TRUE(StoreMgr::Instance().IsMerchantWork("ScheduledMerchant1"));
}

TEST_F(StoreTest, ShipsHaveWaresAlsoForHeroesWithAllTheirEquipment)
{
    server.With("ansa", [](practice::Player& player) { player.Change<MSG_PLAYER_DATA_RSP>().heroInfo.clear(); });
    Say(kMorning + 1200);
    Come();
    ASSERT_TRUE(Wait("the merchant", [] { return StoreMgr::Instance().IsMerchantWork("ScheduledMerchant1"); }));
    ASSERT_TRUE(Open("ScheduledMerchant1"));
    EXPECT_EQ(Goods()->goods.size(), 3u);
}

TEST_F(StoreTest, AMerchantDoesntInterruptWorkOnOtherScreens)
{
    Say(kMorning + 360);
    Come();
    ASSERT_TRUE(Open());
    Pass(860);
    ASSERT_TRUE(Wait("the merchant", [] { return StoreMgr::Instance().IsMerchantWork("ScheduledMerchant1"); }));
    Run(1);
    EXPECT_FALSE(GameUI::IsDialogOpened("CityNotice"));
    ASSERT_TRUE(Press("buttonClose"));
    EXPECT_TRUE(Wait("the news", [] { return GameUI::IsDialogOpened("CityNotice"); }));
}

// Only the city's clock watches merchants leave.
TEST_F(StoreTest, AMerchantWhoLeftUnseenIsAnnouncedAgain)
{
    Come();
    for (const int hours : {0, 2}) {
        Say(kMorning + hours * 3600);
        KUtility::UpdateTime();
        Hear<MSG_STORE_UPDATE_RSP>(
            {.store = Store{.name = "PvPTriggerMerchant", .autoRefreshTime = KUtility::NowMilliSec(), .merchantSlot = 0}});
        ASSERT_TRUE(Wait("the news", [] { return GameUI::IsDialogOpened("CityNotice"); })) << hours;
        GameUI::CloseDialog("CityNotice");
    }
}

TEST(TimesOfDay, TheNextOneIsStrictlyLater)
{
    const std::vector<int> times{830, 2000};
    constexpr int kHalfPastEight = 8 * 3600 + 1800, kEvening = 20 * 3600;
    EXPECT_EQ(timesOfDay::Next(times, kHalfPastEight), kEvening);
    EXPECT_EQ(timesOfDay::Next(times, kEvening), 86'400 + kHalfPastEight);
    EXPECT_EQ(timesOfDay::Last(times, 86'400), kEvening);
    EXPECT_EQ(timesOfDay::Next({}, 5), timesOfDay::kNever);
    EXPECT_THAT(ReadTimes("0830;;2000;"), ElementsAre(830, 2000));
}

TEST_F(StoreTest, WhatIsMissingIsBoughtWhereItIsNoticed)
{
    Come();
    constexpr const char* kShard = "Shard_HC001_FLAME";
    OnItemShort({.item = kShard, .missing = 7, .price = {GameGemCurrency, 40}, .title = "STORE/BUY"});
    ASSERT_TRUE(Press("btnAdd"));
    ASSERT_TRUE(Press("SpecialItemBuyConfirm"));
    EXPECT_TRUE(Wait("two of them", [] { return Me().ItemCount(kShard) == 2; }));
    EXPECT_EQ(Me().GemCurrency(), 20);
}

// ---- a free ware after a video

struct Cinema final : Advertising
{
    Cinema() { Use(this); }
    ~Cinema() override { Use(nullptr); }
    bool IsReady(const std::string& placement) const override { return placement == "rewardedVideo"; }
    Outcome<bool> Show(const std::string&) override { return shown.emplace_back().GetOutcome(); }
    std::vector<Resolver<bool>> shown;
};

TEST_F(StoreTest, WithoutAdvertisingNoVideoIsOffered)
{
    Come();
    ASSERT_TRUE(Open());
    EXPECT_FALSE(CanPress("StoreWatchAd"));
}

TEST_F(StoreTest, AWatchedVideoPaysForOneWare)
{
    Cinema cinema;
    const HeardTraces traces;
    Come();
    ASSERT_TRUE(Open());
    const StoreMgr& stores = StoreMgr::Instance();
    const std::vector<UIStoreItemInfo> wares = stores.Items();
    ASSERT_GT(wares.front().price.amount, 0);

    ASSERT_TRUE(Press("StoreWatchAd"));
    cinema.shown.back().Resolve(false);
    Run(1);
    EXPECT_THAT(voice.toasts, ElementsAre("STORE/VIDEO_UNFINISHED"));
    EXPECT_FALSE(stores.CanBuyFree());

    ASSERT_TRUE(Press("StoreWatchAd"));
    Object::Find("adWatchBtn")->Tell(OnClick_); // a second tap
    EXPECT_EQ(cinema.shown.size(), 2u);
    cinema.shown.back().Resolve(true);
    ASSERT_TRUE(Wait("the gift", [&] { return stores.CanBuyFree(); }));
    EXPECT_EQ(traces.Of("ad_start").size(), 2u);
    ASSERT_EQ(traces.Of("ad_end reward=[Game").size(), 1u);
    Run(0.1);
    EXPECT_FALSE(CanPress("StoreWatchAd"));

    ASSERT_TRUE(Press("ware 0"));
    ASSERT_TRUE(Press("buttonPurchase"));
    ASSERT_TRUE(Wait("the ware", [&] { return Goods()->goods.front().sold; }));
    ASSERT_TRUE(Press("ware 1"));
    ASSERT_TRUE(Press("buttonPurchase"));
    ASSERT_TRUE(Wait("the next one", [&] { return Goods()->goods[1].sold; }));
    Run(0.5);
    const Price& paid = wares[1].price;
    EXPECT_EQ(paid.thing, GameGoldCurrency);
    EXPECT_EQ(Gold(), 20'000 - paid.amount) << "only the second one has cost something";
    StoreMgr::Instance().AskForGoods();
    Run(1);
    EXPECT_FALSE(CanPress("StoreWatchAd")) << "not before there are other goods";
    Say(kMorning + 2 * 3600 + 60);
    StoreMgr::Instance().AskForGoods();
    EXPECT_TRUE(Wait("the next video", [] { return CanPress("StoreWatchAd"); }));
}

TEST_F(StoreTest, TheShipWithoutANameComesBetweenTheOthers)
{
    Say(kThursday + 12 * 3600 + 5 * 60 + 50);
    Come();
    StoreMgr& stores = StoreMgr::Instance();
    EXPECT_FALSE(stores.IsMerchantWork("MysteryMerchant1"));
    Pass(30);
    EXPECT_TRUE(stores.IsMerchantWork("MysteryMerchant1"));
    EXPECT_FALSE(stores.IsMerchantWork("ScheduledMerchant2")) << "they share a landing place";
    ASSERT_TRUE(Open("MysteryMerchant1"));
    EXPECT_EQ(Goods()->goods.size(), 2u);
}

// ---- the emporium

TEST_F(StoreTest, WhoLacksGemsIsLedToThem)
{
    Come(5'000, 4);
    EXPECT_FALSE(Afford({GameGemCurrency, 10}));
    ASSERT_TRUE(voice.Press("RECHANGE_DESC"));
    ASSERT_TRUE(Wait("the emporium", [] { return GameUI::CurrentScreen() == "Emporium" && GameUI::IsIdle(); }));
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Press("item_gems_20"));
        ASSERT_TRUE(Press("StorePackageBuy"));
        ASSERT_TRUE(Wait("the gems", [&] { return Me().GemCurrency() == 24 + 20 * i; }));
        ASSERT_TRUE(Press("btnOkay"));
    }
    EXPECT_EQ(Gold(), 2'600);
    EXPECT_EQ(PremiumShopMgr::Instance().Left(*PremiumShopMgr::GetPremiumPackage("gems_20")), 1);
    Say(kThursday + 86'400 + 3600);
    ComeAgain();
    PremiumShopMgr::Instance().SendPremiumShopUpdateReq();
    Run(1);
    EXPECT_EQ(PremiumShopMgr::Instance().Left(*PremiumShopMgr::GetPremiumPackage("gems_20")), 3);
}

TEST_F(StoreTest, TheEmporiumItselfLeadsToGems)
{
    Come(5'000, 4);
    PremiumShopMgr::Instance().OpenShop("packages", "");
    ASSERT_TRUE(Wait("the emporium", [] { return GameUI::CurrentScreen() == "Emporium" && GameUI::IsIdle(); }));
    ASSERT_TRUE(Press("item_pack_first"));
    ASSERT_TRUE(Press("StorePackageBuy"));
    ASSERT_TRUE(voice.Press("RECHANGE_DESC"));
    EXPECT_TRUE(Wait("the gems", [] { return CanPress("item_gems_20"); }));
    ASSERT_TRUE(Press("EmporiumBack"));
    EXPECT_TRUE(Arrives()) << "by a single step";
}

TEST_F(StoreTest, TheEmporiumKeepsItsTabDuringAnotherVisit)
{
    Come();
    PremiumShopMgr::Instance().OpenShop("packages", "");
    const auto isThere = [](const char* package) {
        return Wait(package, [package] { return GameUI::CurrentScreen() == "Emporium" && CanPress(package); });
    };
    ASSERT_TRUE(isThere("item_pack_first"));
    ASSERT_TRUE(Open());
    PremiumShopMgr::Instance().OpenShop("gems", ""); // the store's "+" beside the gems
    ASSERT_TRUE(isThere("item_gems_20"));
    SwitchOut();
    ASSERT_TRUE(Wait("the store", [] { return GameUI::CurrentScreen() == "Store" && GameUI::IsIdle(); }));
    SwitchOut();
    EXPECT_TRUE(isThere("item_pack_first"));
}

TEST_F(StoreTest, EachPackageTellsAllThatItBrings)
{
    Come();
    Configuration().LoadGameConfig();
    for (const ResPremiumPackage& package : PremiumShopMgr::GetPremiumPackages()) {
        const auto detail = PremiumShopMgr::Instance().GetDetail(package.packageId);
        ASSERT_TRUE(!detail || !detail->itemList.empty()) << package.packageId;
    }
    EXPECT_EQ(PremiumShopMgr::Instance().GetDetail("sub_month")->itemList.front().count, 300);
}

TEST_F(StoreTest, AnEmptyShelfLeadsToANewerGameIfThereIsOne)
{
    Come();
    for (const bool isThere : {false, true}) {
        Configuration().Load(isThere ? "GooglePlayStoreLink=https://game.example/new\n" : "", "link");
        PremiumShopMgr::Instance().OpenShop("nothing", "");
        ASSERT_TRUE(Wait("the emporium", [] { return GameUI::CurrentScreen() == "Emporium" && GameUI::IsIdle(); }));
        Run(1);
        EXPECT_EQ(GameUI::IsDialogOpened("Message"), isThere);
    }
    GameUI::CloseDialog("Message");
    PremiumShopMgr::Instance().PremiumDataReady();
    Run(1);
    EXPECT_FALSE(GameUI::IsDialogOpened("Message")) << "once for each tab that is opened";
}

TEST_F(StoreTest, TheEmporiumChangesAtMidnight)
{
    Say(kThursday + 86'400 - 30);
    Come();
    PremiumShopMgr::Instance().OpenShop("packages", "");
    ASSERT_TRUE(Wait("the day's package", [] { return CanPress("item_pack_thursday"); }));
    Pass(120);
    EXPECT_TRUE(CanPress("item_pack_friday"));
    EXPECT_FALSE(CanPress("item_pack_thursday"));
}

TEST_F(StoreTest, APortraitThatIsBoughtCanBeChosen)
{
    Come();
    EXPECT_FALSE(Me().HasPortrait(2));
    PremiumShopMgr::Instance().BuyItem("head_wolf");
    ASSERT_TRUE(Wait("the portrait", [] { return Me().HasPortrait(2); }));
    EXPECT_EQ(PlayerMgr::GetSelectIconList().back(), "portrait_wolf");
    ComeAgain();
    EXPECT_TRUE(Me().HasPortrait(2));
}

TEST_F(StoreTest, AnOutfitThatIsGoneIsSoldAgain)
{
    Come(0, 1000);
    for (const int gems : {900, 800}) {
        PremiumShopMgr::Instance().BuyItem("skin_harl_gold");
        ASSERT_TRUE(Wait("the outfit", [&] { return Me().GemCurrency() == gems; }));
        server.With("ansa", [](practice::Player& player) {
            EXPECT_TRUE(player.Take({{.thing = GameItem, .count = 1, .key = "Skin_HarlGold"}}));
        });
        Me().ModItem("Skin_HarlGold", -1);
    }
}

TEST_F(StoreTest, TheFirstPurchaseBringsTwiceAsMuch)
{
    Come(24'000, 0);
    for (const int gems : {400, 600}) {
        EXPECT_EQ(PremiumShopMgr::Instance().GetDetail("gems_200")->itemList.front().count, gems == 400 ? 400 : 200);
        PremiumShopMgr::Instance().BuyItem("gems_200");
        ASSERT_TRUE(Wait("the gems", [&] { return Me().GemCurrency() == gems; }));
        Say(kThursday + 14 * 86'400); // it is there again
        ComeAgain();
        PremiumShopMgr::Instance().SendPremiumShopUpdateReq();
        Run(1);
    }
}

TEST_F(StoreTest, TheFreePackageIsFreeOnce)
{
    Come();
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    EXPECT_TRUE(shop.HasFreePackage());
    EXPECT_FALSE(FirstFoodHint().IsEmpty());
    shop.BuyItem("res_feast");
    shop.BuyItem("res_feast"); // a second tap
    ASSERT_TRUE(Wait("its record", [&] { return !shop.HasFreePackage(); }));
    Run(1);
    EXPECT_EQ(Me().GemCurrency(), 100);
    ComeAgain();
    EXPECT_TRUE(FirstFoodHint().IsEmpty()); // before the shop's records are known
    PremiumShopMgr::Instance().SendPremiumShopUpdateReq();
    Run(1);
    EXPECT_FALSE(PremiumShopMgr::Instance().HasFreePackage());
    EXPECT_GT(PremiumShopMgr::Instance().GetDetail("res_feast")->price.amount, 0);
}

TEST_F(StoreTest, TheEndlessPackagePaysForEachDay)
{
    Come(0, 1'000);
    const auto sent = [&] {
        int gems = 0;
        server.With("ansa", [&](practice::Player& player) {
            for (const Mail& letter : player.Get<MSG_MAIL_LIST_RSP>().mails)
                for (const GameThingInfo& thing : letter.attachments)
                    if (letter.title == "MAIL/SUBSCRIPTION" && thing.thing == GameGemCurrency) gems += thing.count;
        });
        return gems;
    };
    PremiumShopMgr::Instance().BuyItem("sub_ever");
    ASSERT_TRUE(Wait("the first gems", [&] { return sent() == 5; }));
    for (const int days : {15, 14, 15}) { // as after a move to a time zone further west
        Say(kMorning + days * 86'400);
        ComeAgain();
        EXPECT_EQ(sent(), 5 + 15 * 5);
    }
}

TEST_F(StoreTest, ADiscountTakesThePlaceOfWhatItReplaces)
{
    Say(kThursday + 6 * 86'400 + 60); // Wednesday
    Come();
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    EXPECT_TRUE(shop.HidePackage("res_food_sale"));
    shop.SendPremiumShopUpdateReq();
    ASSERT_TRUE(Wait("the discount", [&] { return shop.HidePackage("res_food"); }));
    EXPECT_FALSE(shop.HidePackage("res_food_sale"));
    shop.BuyItem("res_food_sale");
    ASSERT_TRUE(Wait("the other one", [&] { return !shop.HidePackage("res_food"); }));
}

TEST_F(PlayerTest, AnySheetOfPackagesCanBeSold)
{
    MoreSheets::Use(
        {{"PremiumShop", "Tab,Category,Package Id,DialogName,Currency,Price,Stock Type,Stock,Thing 1,Thing Count 1\n"
                         "x,resources,gold,NoSuchDialog,GameGemCurrency,10,ShopStockCategory,-1,GameGoldCurrency,100\n"}});
    PremiumShopMgr::Init();
    OnMoreWanted().Add([](const Price&, const std::string&) {});
    EXPECT_TRUE(CanGetMore({GameGoldCurrency}));
    EXPECT_FALSE(CanGetMore({GameAbilityCurrency}));
    OnMoreWanted().Clear();
    ASSERT_TRUE(PremiumShopMgr::Instance().ShowDetail("gold"));
    EXPECT_TRUE(GameUI::IsDialogOpened("StorePackage"));
    EXPECT_TRUE(CanPress("StorePackageBuy"));
}

TEST_F(StoreTest, OneWindowToBuyDoesntFollowAnother)
{
    Come();
    PremiumShopMgr& shop = PremiumShopMgr::Instance();
    shop.OpenShop("pack_keys", ""); // is shown with the server's answer
    ASSERT_TRUE(shop.ShowDetail("pack_first"));
    Run(2);
    GameUI::CloseDialog("StorePackage");
    Run(2);
    EXPECT_FALSE(GameUI::IsDialogOpened("StorePackage"));
}

TEST_F(StoreTest, RealMoneyBuysNothing)
{
    Come();
    PremiumShopMgr::Instance().BuyItem("no such package");
    EXPECT_THAT(voice.toasts, ElementsAre("PREMIUM/INVALID_ITEM"));
}

TEST(PremiumRows, ALimitBeginsAnewByTheCalendar)
{
    ResPremiumPackage package{.stock = 3, .refreshTime = 1, .timeUnit = proto::Week};
    const proto::PremiumRecord onWednesday{.packageId = "x", .count = 2, .time = (kThursday - 86'400 + 3600) * 1000};
    const auto left = [&](int daysLater) { return package.Left(&onWednesday, Days(kThursday + daysLater * 86'400, 0)); };
    EXPECT_EQ(left(0), 1);
    EXPECT_EQ(left(2), 1); // Saturday
    EXPECT_EQ(left(3), 3);
    package.timeUnit = proto::Month;
    EXPECT_EQ(left(7), 1);
    EXPECT_EQ(left(8), 3);
    package.timeUnit = proto::Friday;
    EXPECT_FALSE(package.IsOffered(Days(kThursday, 0)));
    EXPECT_TRUE(package.IsOffered(Days(kThursday + 86'400, 0)));
}
} // namespace

} // namespace kelmor
