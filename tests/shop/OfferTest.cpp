#include "engine/Guard.h"
#include "modes/city/ManorMgr.h"
#include "modes/events/SalePromotion.h"
#include "player/PlayerMgr.h"
#include "proto/player.pb.h"
#include "server/Deeds.h"
#include "server/Time.h"
#include "shop/OfferRows.h"
#include "shop/PromotionShopMgr.h"
#include "support/GameTest.h"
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

using OfferTest = GameTest;

TEST_F(OfferTest, AfterAVictorySomebodySellsHisCart)
{
    server.With("player", [](practice::Player& me) {
        me.Change<proto::MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C1_E3_Elite", .score = 90});
        practice::Did(me, {.kind = proto::GAME_EVENT_TYPE_CAMPAIGN, .id = "C1_E3_Elite", .count = 90});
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
}

// Saturday: what is bought and spent finishes tasks. On Monday a letter holds what was left.
TEST_F(OfferTest, TheSaleAtTheWeekend)
{
    constexpr std::time_t kSaturday = 1'798'300'800; // 26 December 2026, 16:00
    practice::s_saidTime = kSaturday;
    const Guard now = [] { practice::s_saidTime = 0; };
    server.With("player", [](practice::Player& me) {
        auto& data = me.Change<proto::MSG_PLAYER_DATA_RSP>();
        data.campaignHistory.push_back({.name = "C3_E1_Normal", .score = 90});
        data.gemCurrency = 200;
    });
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(Wait("the sale", &SalePromotionMgr::IsActive));
    EXPECT_FALSE(SalePromotionMgr::HasUnClaimedTask());
    server.With("player", [](practice::Player& me) { me.Take({{.thing = proto::GameGemCurrency, .count = 60}}); });
    ASSERT_TRUE(Press("EventBox"));
    ASSERT_TRUE(Reach("SyntheticalEvent"));
    ASSERT_TRUE(Press("Event_Sale"));
    ASSERT_TRUE(Wait("a finished task", &SalePromotionMgr::HasUnClaimedTask));
    Run(1);
    ASSERT_TRUE(Press("SaleClaim_2"));
    ASSERT_TRUE(Wait("its reward", [] { return !SalePromotionMgr::HasUnClaimedTask(); }));
    EXPECT_EQ(server.Count(proto::MSG_SALE_PROMOTION_CLAIM_REQ), 1);
    ASSERT_TRUE(Wait("the gains", [] { return GameUI::IsDialogOpened("GameThingGains"); }));
    ASSERT_TRUE(Press("btnOkay"));
    ASSERT_TRUE(Press("SaleUnlock"));
    ASSERT_TRUE(Press("buttonConfirm"));
    ASSERT_TRUE(Wait("more tasks", [] { return SalePromotionMgr::Report().tasks.size() == 6; }));

    // The city is dressed for it.
    server.With("player", [](practice::Player& me) { me.Take({{.thing = proto::GameGemCurrency, .count = 60}}); });
    ASSERT_TRUE(EnterCity());
    EXPECT_EQ(ManorMgr::Instance().SceneName(), "City@Winter");
    Run(1);
    practice::s_saidTime += 2 * 86'400;
    ASSERT_TRUE(EnterCity());
    EXPECT_FALSE(SalePromotionMgr::IsActive());
    EXPECT_EQ(ManorMgr::Instance().SceneName(), "City@Home");
    int letters = 0;
    server.With("player", [&](practice::Player& me) {
        for (const proto::Mail& mail : me.Get<proto::MSG_MAIL_LIST_RSP>().mails) letters += mail.title == "MAIL/SALE";
    });
    EXPECT_EQ(letters, 1);
}

} // namespace
} // namespace kelmor
