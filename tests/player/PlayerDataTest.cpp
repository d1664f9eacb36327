#include "player/PlayerData.h"
#include "player/CurrencyStatistics.h"

#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{

class Player
{
public:
    void SetName(std::string_view value) { name = value; }
    std::string name = "before", frame = "before";
    int exp = 9, rating = 9;
    std::vector<std::string> friends{"before"};
};

namespace
{
using proto::GameDataSync;
using proto::MsgPlayerDataRsp;

struct PlayerDataTest : EngineTest
{
    PlayerDataSteps steps;
    Player player;
};

TEST_F(PlayerDataTest, StepsRunInTheirFixedOrderAndAFailureEndsOnlyItself)
{
    std::string order;
    steps.At(LoadStep::Idle, [&](Player&, MsgPlayerDataRsp&) { order += "idle "; });
    steps.At(LoadStep::Heroes, [&](Player&, MsgPlayerDataRsp&) { throw std::runtime_error("no such hero"); });
    steps.At(LoadStep::Heroes, [&](Player&, MsgPlayerDataRsp&) { order += "teams "; });
    steps.At(LoadStep::Name, [&](Player&, MsgPlayerDataRsp&) { order += "name "; });
    MsgPlayerDataRsp data;
    steps.Run(player, data);
    EXPECT_EQ(order, "name teams idle ");
    ASSERT_EQ(Count(LogKind::Exception), 1);
    EXPECT_THAT(log.front().text, testing::HasSubstr("Heroes"));
}

TEST_F(PlayerDataTest, FieldsFollowTheirRule)
{
    steps.IfPresent(LoadStep::Name, &MsgPlayerDataRsp::name, &Player::SetName);
    steps.IfAny(LoadStep::PortraitFrame, &MsgPlayerDataRsp::portraitFrame, &Player::frame);
    steps.Always(LoadStep::Exp, &MsgPlayerDataRsp::exp, &Player::exp);
    steps.Always(LoadStep::Rating, &MsgPlayerDataRsp::rating, &Player::rating);
    steps.IfAny(LoadStep::Friends, &MsgPlayerDataRsp::friendList, &Player::friends);

    MsgPlayerDataRsp nothing{.portraitFrame = ""};
    steps.Run(player, nothing);
    EXPECT_EQ(player.name, "before");
    EXPECT_EQ(player.frame, "before");
    EXPECT_EQ(player.exp, 0);
    EXPECT_EQ(player.rating, 0);
    EXPECT_EQ(player.friends.size(), 1u);

    MsgPlayerDataRsp data{.name = "", .exp = 5, .rating = 7, .portraitFrame = "gold", .friendList = {"a", "b"}};
    steps.Run(player, data);
    EXPECT_EQ(player.name, "");
    EXPECT_EQ(player.frame, "gold");
    EXPECT_EQ(player.exp, 5);
    EXPECT_EQ(player.rating, 7);
    EXPECT_EQ(player.friends.size(), 2u);
}

TEST_F(PlayerDataTest, NewsChangeOnlyWhatTheyBring)
{
    steps.Always(LoadStep::Exp, &MsgPlayerDataRsp::exp, &Player::exp);
    steps.Always(LoadStep::Gems, &MsgPlayerDataRsp::gemCurrency, &Player::rating);
    std::string order;
    steps.At(LoadStep::Level, [&](Player&, MsgPlayerDataRsp& data) { order += "level "; });
    steps.At(LoadStep::Changed, [&](Player&, MsgPlayerDataRsp&) { order += "changed "; });
    steps.At(LoadStep::ResourceBar, [&](Player&, MsgPlayerDataRsp&) { order += "bar"; });
    steps.Run(player, GameDataSync{.gemCurrency = 0});
    EXPECT_EQ(player.exp, 9);
    EXPECT_EQ(player.rating, 0);
    EXPECT_EQ(order, "changed bar");
}

TEST_F(PlayerDataTest, StatisticsThatDontComeStay)
{
    CurrencyStatistics statistics;
    statistics.Take({.gem_currency_spent = 7, .gold_currency_earned = 50});
    statistics.Take({.gem_currency_spent = 8});
    statistics.Take({});
    EXPECT_EQ(statistics.gem_currency_spent, 8);
    EXPECT_EQ(statistics.gold_currency_earned, 50);
}

} // namespace
} // namespace kelmor
