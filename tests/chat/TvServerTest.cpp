#include "proto/battle.pb.h"
#include "tests/server/AnsaTest.h"

namespace kelmor::practice
{
namespace
{

struct TvServerTest : AnsaTest
{
    TvServerTest() : AnsaTest({}) {}
    static MsgTVMatchRsp Watch(Client& client, int seen = 0, int channel = 1)
    {
        return Ask<MSG_TV_CHANNEL_MATCH_REQ, MSG_TV_CHANNEL_MATCH_RSP>(
            client, {.channelId = channel, .isFirstReq = seen == 0, .currentSeqNum = seen});
    }
};

TEST_F(TvServerTest, AllSeeTheSameFightAtTheSameMoment)
{
    Client ansa = Enter("ansa"), tilo = Enter("tilo");
    const MsgTVMatchRsp first = Watch(ansa);
    ASSERT_EQ(first.channelStatus, TVS_MatchAvailable);
    EXPECT_EQ(first.currentMatchTime, 0);
    const std::int64_t battle = first.replayData->header->battleId, next = first.nextBattleInfo->battleId;
    EXPECT_NE(battle, next);
    EXPECT_FALSE(first.nextBattleInfo->playerHeroes.empty());

    s_saidTime += 20;
    const MsgTVMatchRsp late = Watch(tilo);
    EXPECT_EQ(late.replayData->header->battleId, battle);
    EXPECT_EQ(late.currentMatchTime, 20'000);
    const MsgTVMatchRsp again = Watch(ansa, first.matchSeqNum);
    EXPECT_EQ(again.channelStatus, TVS_WaitForNextMatch);
    EXPECT_EQ(again.timeToNextMatchMs, first.totalMatchTime - 20'000);

    s_saidTime += 2 * kDay; // without viewers there were no fights
    const MsgTVMatchRsp second = Watch(tilo, first.matchSeqNum);
    EXPECT_EQ(second.replayData->header->battleId, next);
    EXPECT_EQ(second.matchSeqNum, first.matchSeqNum + 1);
    EXPECT_EQ(second.currentMatchTime, 0);
}

TEST_F(TvServerTest, NoPlayersFightIsShownForYears)
{
    server.With("ansa", [](Player& player) {
        player.Change<MSG_PLAYER_DATA_RSP>().campaignHistory.push_back({.name = "C3_E5_Normal", .score = 90});
    });
    Client ansa = Enter("ansa"), tilo = Enter("tilo");
    const auto battle =
        Ask<MSG_COMBAT_INIT_REQ, MSG_COMBAT_INIT_RSP>(ansa, {.mode = BATTLE_MODE_CAMPAIGN, .campaignName = "C1_E1_Normal"});
    Ask<MSG_COMBAT_START_REQ, MSG_COMBAT_START_RSP>(ansa, {.battleId = battle.battleId});
    MsgCombatEndReq end{.battleId = battle.battleId, .result = CombatResult_Victory};
    for (const MemHero& hero : battle.playerHeroes)
        end.heroStatus.push_back({.heroId = hero.id, .hp = 10, .ownedBy = TEAM_FRIEND});
    end.replayData.Make().commands = {{.header = CombatCommandHeader{.timestamp = 1e8f}}};
    Ask<MSG_COMBAT_END_REQ, MSG_COMBAT_END_RSP>(ansa, std::move(end));
    s_saidTime += 120;
    const MsgTVMatchRsp shown = Watch(tilo, 0, 2);
    EXPECT_EQ(shown.channelStatus, TVS_MatchAvailable);
    EXPECT_LT(shown.totalMatchTime, 1'000'000);
}

} // namespace
} // namespace kelmor::practice
