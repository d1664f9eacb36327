#include "app/OnlyTap.h"
#include "core/Nodes.h"
#include "engine/Calendar.h"
#include "modes/campaign/MapNews.h"
#include "player/PlayerMgr.h"
#include "player/Price.h"
#include "server/Time.h"
#include "support/GameTest.h"
#include "tests/alliance/Ally.h"
#include "ui/GameUI.h"

// Questions about something that ends while the player is being asked.
namespace kelmor
{
using namespace proto;

namespace
{
constexpr std::time_t kMonday = 1'798'416'000; // 28 December 2026, 0:00: sale, cards and goods end
constexpr int kHunt = 11;

class OverdueTest : public GameTest
{
protected:
    OverdueTest()
    {
        practice::s_saidTime = kMonday - 40;
        server.With("player", [](practice::Player& me) {
            GrowUp(me, 17, 5);
            SitDown(me);
            MsgPlayerDataRsp& data = me.Change<MSG_PLAYER_DATA_RSP>();
            data.hasSetName = true;
            data.gemCurrency = 500;
            for (const char* node : {"C1_E5_Normal", "C2_E4_Normal", "C3_E1_Normal"})
                data.campaignHistory.push_back({.name = node, .score = 90});
            me.Give({{.thing = GameAbilityCurrency, .count = 2000}});
        });
    }

    ~OverdueTest() override { WallClock::FollowDevice(); }

    testing::AssertionResult ComeLate()
    {
        practice::s_saidTime = kMonday - 40;
        server.With("player", [](practice::Player& me) { // today's free card has been drawn
            me.Change<MSG_PLAYER_DATA_RSP>().fortuneTellerRefreshedTime = practice::s_saidTime;
            me.Change<MSG_PLAYER_DATA_RSP>().fortuneTellerCount = 0;
        });
        WallClock::Follow(DateTime::FromUnix(practice::s_saidTime));
        return EnterCity();
    }
    static int Mana() { return Price{GameAbilityCurrency, 0}.Held(); }
    // Others of the alliance hunt until the end of the day.
    void Hunt(AllianceRaidsState state)
    {
        server.With("player", [state](practice::Player& me) {
            const std::int64_t hall = me.Get<MSG_PLAYER_DATA_RSP>().allianceId;
            auto& raid = me.World().Change<practice::StandingRaid>(fmt::format("{}-{}", hall, kHunt));
            raid = {.chapter = kHunt, .state = state, .end = kMonday};
            raid.bosses.push_back({.campaign = "Hunt_Rask"});
        });
    }
    static void Pass(int seconds)
    {
        for (; seconds > 0; --seconds) {
            ++practice::s_saidTime;
            Run(1);
        }
    }
};

TEST_F(OverdueTest, NobodyPaysForWhatHasEnded)
{
    Hunt(AllianceRaidsInProcess);
    const struct
    {
        const char* what;
        ContextNodeType place;
        std::vector<const char*> taps;
        MessageId deed;
    } cases[] = {
        {"a raid", ContextNodeType::AllianceMain, {"Hunts", "RaidChapter_11"}, MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ},
        {"a sale", ContextNodeType::SyntheticalEvent, {"Event_Sale", "SaleUnlock"}, MSG_SALE_PROMOTION_UNLOCK_REQ},
        {"old goods", ContextNodeType::Store, {"StoreRefresh"}, MSG_STORE_REFRESH_REQ},
        {"a card before the free one", ContextNodeType::FortuneTeller, {"FortuneTellerLoot"}, MSG_FORTUNE_TELLER_DOREWARD_REQ},
    };
    const auto isAsked = [] { return GameUI::IsDialogOpened("StoreRefreshConfirmation"); };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        ASSERT_TRUE(ComeLate());
        ASSERT_TRUE(SwitchIn(one.place));
        for (const char* tap : one.taps) {
            ASSERT_TRUE(Wait(tap, [&] { return CanPress(tap); }));
            ASSERT_TRUE(Press(tap));
        }
        ASSERT_TRUE(Wait("the question", isAsked));
        const int gems = Me().GemCurrency(), mana = Mana(), sent = server.Count(one.deed);
        Pass(42);
        EXPECT_FALSE(isAsked());
        EXPECT_EQ(Me().GemCurrency(), gems);
        EXPECT_EQ(Mana(), mana);
        EXPECT_EQ(server.Count(one.deed), sent);
    }
}

// The server would take the fee as a gift for the next time.
TEST_F(OverdueTest, NobodyJoinsAHuntThatOthersHaveJustWon)
{
    Hunt(AllianceRaidsInProcess);
    ASSERT_TRUE(EnterCity());
    ASSERT_TRUE(SwitchIn(ContextNodeType::AllianceMain));
    ASSERT_TRUE(Press("Hunts"));
    ASSERT_TRUE(Press("RaidChapter_11"));
    ASSERT_TRUE(Wait("the question", [] { return GameUI::IsDialogOpened("StoreRefreshConfirmation"); }));
    Hunt(AllianceRaidsFinished);
    const int mana = Mana();
    ASSERT_TRUE(Press("buttonConfirm"));
    Run(2);
    EXPECT_EQ(Mana(), mana);
    EXPECT_EQ(server.Count(MSG_ALLIANCE_RAIDS_CHAPTER_RESET_REQ), 0);
}

TEST_F(OverdueTest, NewsThatAreOldLeadNowhere)
{
    ASSERT_TRUE(EnterCity());
    bool isThere = true;
    TellFromTheRoad({.title = "COMBAT/DUNGEON", .content = "COMBAT/DUNGEON", .isCurrent = [&] { return isThere; }}, 1,
                    {.title = "COMBAT/DUNGEON", .content = "SETUP/REWARDS"});
    ASSERT_TRUE(Wait("the notice", [] { return GameUI::IsDialogOpened("CityNotice"); }));
    const auto asks = [] { return TapOnlyButton(), GameUI::IsDialogOpened("Prompt"); };
    ASSERT_TRUE(Wait("the question", asks));
    isThere = false;
    Run(2);
    EXPECT_FALSE(GameUI::IsDialogOpened("Prompt"));
    EXPECT_EQ(GameUI::CurrentScreen(), "Manor");
}

} // namespace
} // namespace kelmor
