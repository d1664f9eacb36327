#include "collection/heroes/HeroMgr.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Reveals.h"
#include "config/Configurations.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "modes/city/ManorMgr.h"
#include "modes/events/SalePromotion.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Time.h"
#include "shop/OfferRows.h"
#include "shop/PowerUpPackages.h"
#include "shop/PremiumShopMgr.h"
#include "shop/PromotionShopMgr.h"
#include "support/GameTest.h"
#include "support/MoreSheets.h"
#include "support/PlayerTest.h"
#include "ui/GameUI.h"

namespace kelmor
{
namespace
{

TEST(OfferRowsTest, OneUntilThe31stEndsWithEachMonth)
{
    const ResTimelyTrigger row{.type = "monthly", .months = {2, 12}, .monthStart = 24, .monthEnd = 31};
    const auto on = [&](int month, int day) {
        return row.DaysLeft({Days::Of({.year = 2026, .month = month, .day = day}) * 86'400LL + 3'600, 0});
    };
    EXPECT_EQ(on(2, 24), 4);
    EXPECT_EQ(on(2, 28), 0);
    EXPECT_EQ(on(12, 31), 0);
    EXPECT_FALSE(on(2, 23));
    EXPECT_FALSE(on(3, 24));
}

// A hero in a package is added only once.
TEST_F(PlayerTest, AHeroFromAPackageJoinsOnce)
{
    MoreSheets::Use({{"PremiumShop", "Tab,Category,Package Id,Currency,Price,Stock,Thing 1,Thing Id 1,Thing Count 1\n"
                                     "shop,packages,Sworn,GameGemCurrency,10,-1,GameHero,HC005,1\n"}});
    PlayerMgr::Instance().UpdatePlayer("me");
    HeroMgr& heroes = PlayerMgr::GetLocalPlayer()->Get<HeroMgr>();
    std::vector<bool> relics;
    for (int purchases = 1; purchases <= 2; ++purchases) {
        Hear<MSG_PREMIUM_SHOP_BUY_RSP>({.info = PremiumBuyInfo{.packageId = "Sworn"}});
        ASSERT_TRUE(Wait("him in person", [] { return GameUI::IsDialogOpened("HeroSummoned"); }));
        relics.push_back(Object::FindAll<GameDialogHeroSummoned>().front()->relic_desc->GetText() ==
                         Text("HERO/SUMMON_RELIC").Shown()); // otherwise the hero's story
        GameUI::CloseDialog("HeroSummoned");
        ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
        GameUI::CloseDialog("GameThingGains");
        Run(1);
        EXPECT_TRUE(heroes.Find("HC005"));
        EXPECT_EQ(heroes.All().size(), 1u);
    }
    EXPECT_EQ(relics, (std::vector{false, true}));
}

using OfferTest = GameTest;

TEST_F(OfferTest, AfterAVictorySomebodySellsHisCart)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E3_Elite", .score = 90});
        practice::Did(me, {.kind = proto::GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E3_Elite", .count = 90});
        me.Give({{.thing = proto::GameGoldCurrency, .count = 5'000}});
    });
    ASSERT_TRUE(EnterCity());
    const auto cart = [] {
        const auto offers = PromotionShopMgr::Instance().GetBuffs();
        return offers.empty() || offers.front().Id != "PVE_1" ? UICommonBuffInfo() : offers.front();
    };
    EXPECT_NEAR(cart().leftTime, 7'200, 60);
    EXPECT_TRUE(cart().redDot);
    const int keys = PlayerMgr::GetLocalPlayer()->ItemCount("ChestBronzeKey");
    ASSERT_TRUE(Press("PVE_1"));
    ASSERT_TRUE(Press("Buy_offer_cart"));
    ASSERT_TRUE(Wait("the keys", [&] { return PlayerMgr::GetLocalPlayer()->ItemCount("ChestBronzeKey") == keys + 2; }));
    EXPECT_FALSE(cart().redDot);
    EXPECT_GT(cart().leftTime, 0) << "the rest is still on it";

    practice::s_passed += 600;
    const Guard now = [] { practice::s_passed -= 600; };
    ASSERT_TRUE(EnterCity());
    EXPECT_NEAR(cart().leftTime, 6'600, 60);
    ASSERT_TRUE(Wait("what he has taken", [&] { return !cart().redDot; }));
    ASSERT_TRUE(Press("PVE_1"));
    ASSERT_TRUE(Press("Buy_offer_cart_rest"));
    ASSERT_TRUE(Wait("the end of it", [&] { return cart().Id.empty(); }));
}

const UICommonBuffInfo* FindOffer(const std::vector<UICommonBuffInfo>& offers, const std::string& id)
{
    return FindIn(offers, id, &UICommonBuffInfo::Id);
}

// The same packages are offered for two heroes, and another one for a troop. Each purchase improves the one that it was opened
// for.
TEST_F(OfferTest, WhoHasJustJoinedIsHelpedAlone)
{
    server.With("player", [](practice::Player& me) {
        auto& data = me.Change<proto::MSG_PLAYER_DATA_RSP>();
        data.campaignHistory.push_back({.name = "C1_E3_Elite", .score = 90});
        data.gemCurrency = 500;
        data.resources.resize(proto::ResEnd);
        data.resources[proto::ResGoldCurrency] = 50'000;
        me.Give({{.thing = proto::GameHero, .count = 1, .key = "HC005"},
                 {.thing = proto::GameHero, .count = 1, .key = "HC006"},
                 {.thing = proto::GameTroop, .count = 1, .key = "Pikemen"},
                 {.thing = proto::GameTroop, .count = 1, .key = "LynxGuard"}});
    });
    ASSERT_TRUE(EnterCity());
    Player& player = *PlayerMgr::GetLocalPlayer();
    const auto rank = [&](const char* hero) { return player.Get<HeroMgr>().Find(hero)->info.colorRank; };
    const auto lynx = [&] { return *player.Get<TroopOverrideMgr>().FindType("LynxGuard"); };
    const int runa = rank("HC005"), wenna = rank("HC006"), stars = lynx().star;
    const auto offers = PromotionShopMgr::Instance().GetBuffs();
    ASSERT_TRUE(FindOffer(offers, "HC005") && FindOffer(offers, "HC006") && FindOffer(offers, lynx().index));
    EXPECT_FALSE(FindOffer(offers, player.Get<TroopOverrideMgr>().FindType("Pikemen")->index)) << "not great enough";

    ASSERT_TRUE(Press("HC005"));
    ASSERT_TRUE(Wait("Runa's offer", [] { return GameUI::IsDialogOpened("PromotionRankItem"); }));
    ASSERT_TRUE(Press("Buy_offer_rank"));
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(rank("HC005"), runa + 1);
    EXPECT_EQ(rank("HC006"), wenna);
    ASSERT_TRUE(Press("btnOkay"));
    const auto celebration = [] {
        const auto panels = Object::FindAll<UIHeroEvolvePanel>();
        return std::ranges::any_of(panels, [](const UIHeroEvolvePanel* panel) { return panel->IsActive(); });
    };
    ASSERT_TRUE(Wait("what has risen", celebration));
    EXPECT_FALSE(PowerUpPackageMgr::Instance().IsThere("HC005", "offer_rank")) << "once";
    EXPECT_TRUE(PowerUpPackageMgr::Instance().IsThere("HC006", "offer_rank"));

    // Soldiers, while a hero's offer has been opened before.
    GameUI::CloseDialog("PromotionRankItem");
    ASSERT_TRUE(Press(lynx().index));
    const auto star = PremiumShopMgr::Instance().GetDetail("offer_veterans", lynx().index);
    ASSERT_TRUE(star);
    EXPECT_EQ(star->itemList.front().icon, GetTroopOverrideData("LynxGuard").Portrait) << "it is theirs";
    ASSERT_TRUE(Press("Buy_offer_veterans"));
    ASSERT_TRUE(Wait("their star", [&] { return lynx().star == stars + 1; }));
    EXPECT_FALSE(FindOffer(PromotionShopMgr::Instance().GetBuffs(), lynx().index)) << "nothing is left";

    // A new log-in knows what was bought; a day later all of it is over.
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(PowerUpPackageMgr::Instance().IsThere("HC005", "offer_rank"));
    EXPECT_TRUE(PowerUpPackageMgr::Instance().Find("HC005"));
    practice::s_passed += 86'400;
    const Guard now = [] { practice::s_passed -= 86'400; };
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(PowerUpPackageMgr::Instance().Find("HC005"));
}

// Settings can enable offers that the practice game doesn't use.
TEST_F(OfferTest, HintsAndNoticesBesideTheCity)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory = {{.name = "C1_E5_Normal", .score = 90}};
    });
    ASSERT_TRUE(EnterCity());
    EXPECT_TRUE(PromotionShopMgr::Instance().GetBuffs().empty());
    Configuration().Load("FirstValuePackEnable=true\n"
                         "NoticeUrl=https://example.org/feast\n"
                         "NoticeEventStartTime=2001/2/30 8:00\n" // there is no such day: since 1970
                         "NoticeEventEndTime=2060/1/1",
                         "test");
    const auto offers = PromotionShopMgr::Instance().GetBuffs();
    ASSERT_EQ(offers.size(), 2u);
    EXPECT_EQ(offers[0].Id, "NoticeEvent");
    EXPECT_GT(offers[0].leftTime, 0);
    EXPECT_EQ(offers[1].leftTime, -1) << "a hint has no end";
    EXPECT_TRUE(offers[1].showFx);

    // A victory may show on the map what others will bring.
    Configuration().Load("FirstValuePackageNode=C1_E5_Normal", "test");
    PlayerMgr::GetLocalPlayer()->Get<CampaignRecords>().UpdateCampaignHistory({.name = "C1_E5_Normal", .score = 100});
    SwitchIn(ContextNodeType::Campaign);
    ASSERT_TRUE(Wait("the hint", [] { return GameUI::IsDialogOpened("PromotionNew"); }, 60));
}

// Saturday: what is bought and spent finishes tasks. On Monday a letter holds what was left.
TEST_F(OfferTest, TheSaleAtTheWeekend)
{
    constexpr std::time_t kSaturday = 1'798'300'800; // 26 December 2026, 16:00
    practice::s_saidTime = kSaturday;
    server.With("player", [](practice::Player& me) {
        auto& data = me.Change<proto::MSG_PLAYER_DATA_RSP>();
        data.campaignHistory.push_back({.name = "C3_E1_Normal", .score = 90});
        data.gemCurrency = 200;
        me.Give({{.thing = proto::GameGoldCurrency, .count = 12'000}});
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Wait("the sale", &SalePromotionMgr::IsActive));
    EXPECT_FALSE(SalePromotionMgr::HasUnClaimedTask());
    PremiumShopMgr::Instance().BuyItem("gems_200"); // for gold, which counts as well
    server.With("player", [](practice::Player& me) { me.Take({{.thing = proto::GameGemCurrency, .count = 60}}); });
    ASSERT_TRUE(Press("EventBox"));
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    ASSERT_TRUE(Press("Event_Sale"));
    ASSERT_TRUE(Wait("a finished task", &SalePromotionMgr::HasUnClaimedTask));
    Run(1);
    const auto isDone = [](const proto::SalePromotionTaskData& task) { return task.state == proto::SPT_COMPLETE; };
    EXPECT_EQ(std::ranges::count_if(SalePromotionMgr::Report().tasks, isDone), 2) << "bought, and spent";
    ASSERT_TRUE(Press("SaleClaim_1"));
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    EXPECT_EQ(server.Count(proto::MSG_SALE_PROMOTION_CLAIM_REQ), 1);
    ASSERT_TRUE(Press("btnOkay"));
    ASSERT_TRUE(Press("SaleClaim_2"));
    ASSERT_TRUE(Wait("its reward", [] { return !SalePromotionMgr::HasUnClaimedTask(); }));
    EXPECT_EQ(server.Count(proto::MSG_SALE_PROMOTION_CLAIM_REQ), 2);
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    ASSERT_TRUE(Press("btnOkay"));
    ASSERT_TRUE(Press("SaleUnlock"));
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("StoreRefreshConfirmation"); }));
    const auto tellsTask = [](const UILabel* label) { return label->GetText().find("Spend 500 gems") != std::string::npos; };
    EXPECT_TRUE(std::ranges::any_of(Object::FindAll<UILabel>(), tellsTask)) << "the player knows the tasks before paying";
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(Wait("more tasks", [] { return SalePromotionMgr::Report().tasks.size() == 6; }));

    // The city is dressed for it.
    server.With("player", [](practice::Player& me) { me.Take({{.thing = proto::GameGemCurrency, .count = 60}}); });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(ManorMgr::Instance().SceneName(), "City@Winter");
    EXPECT_EQ(SalePromotionMgr::Theme(), "Winter");
    Run(1);
    practice::s_saidTime += 2 * 86'400;
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(SalePromotionMgr::IsActive());
    EXPECT_EQ(SalePromotionMgr::Theme(), "");
    EXPECT_EQ(ManorMgr::Instance().SceneName(), "City@Home");
    int letters = 0;
    server.With("player", [&](practice::Player& me) {
        for (const proto::Mail& mail : me.Get<proto::MSG_MAIL_LIST_RSP>().mails) letters += mail.title == "MAIL/SALE";
    });
    EXPECT_EQ(letters, 1);
}

} // namespace
} // namespace kelmor
