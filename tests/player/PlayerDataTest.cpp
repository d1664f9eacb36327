#include "player/PlayerData.h"
#include "player/Player.h"

#include "support/EngineTest.h"

#include <gmock/gmock.h>

namespace kelmor
{

namespace
{
using proto::GameDataSync;
using proto::MsgPlayerDataRsp;

struct PlayerDataTest : EngineTest
{
    PlayerDataSteps steps;
    Player player{"me"};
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
    steps.IfAny(LoadStep::PortraitFrame, &MsgPlayerDataRsp::portraitFrame, &Player::SetPortraitFrame);
    steps.Always(LoadStep::Exp, &MsgPlayerDataRsp::exp, &Player::SetExp);
    steps.Always(LoadStep::Rating, &MsgPlayerDataRsp::rating, &Player::rank);
    steps.IfAny(LoadStep::Friends, &MsgPlayerDataRsp::friendList, &Player::friendList);
    player.SetName("before");
    player.SetPortraitFrame("before");
    player.SetExp(9);
    player.rank = 9;
    player.friendList = {"before"};

    MsgPlayerDataRsp nothing{.portraitFrame = ""};
    steps.Run(player, nothing);
    EXPECT_EQ(player.Name(), "before");
    EXPECT_EQ(player.PortraitFrame(), "before");
    EXPECT_EQ(player.Exp(), 0);
    EXPECT_EQ(player.rank, 0);
    EXPECT_EQ(player.friendList.size(), 1u);

    MsgPlayerDataRsp data{.name = "", .exp = 5, .rating = 7, .portraitFrame = "gold", .friendList = {"a", "b"}};
    steps.Run(player, data);
    EXPECT_EQ(player.Name(), "");
    EXPECT_EQ(player.PortraitFrame(), "gold");
    EXPECT_EQ(player.Exp(), 5);
    EXPECT_EQ(player.rank, 7);
    EXPECT_EQ(player.friendList.size(), 2u);
}

TEST_F(PlayerDataTest, NewsChangeOnlyWhatTheyBring)
{
    steps.Always(LoadStep::Exp, &MsgPlayerDataRsp::exp, &Player::SetExp);
    steps.Always(LoadStep::Gems, &MsgPlayerDataRsp::gemCurrency, &Player::SetGemCurrency);
    std::string order;
    steps.At(LoadStep::Level, [&](Player&, MsgPlayerDataRsp& data) { order += "level "; });
    steps.At(LoadStep::Changed, [&](Player&, MsgPlayerDataRsp&) { order += "changed "; });
    steps.At(LoadStep::ResourceBar, [&](Player&, MsgPlayerDataRsp&) { order += "bar"; });
    player.SetExp(9);
    player.SetGemCurrency(9);
    steps.Run(player, GameDataSync{.gemCurrency = 0});
    EXPECT_EQ(player.Exp(), 9);
    EXPECT_EQ(player.GemCurrency(), 0);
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
