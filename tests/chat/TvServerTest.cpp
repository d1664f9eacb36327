#include "proto/battle.pb.h"
#include "tests/server/AnsaTest.h"

namespace kelmor::practice
{
namespace
{

struct TvServerTest : AnsaTest
{
    TvServerTest() : AnsaTest({}) {}
    static MsgTVMatchRsp Watch(Client& client, int seen = 0)
    {
        return Ask<MSG_TV_CHANNEL_MATCH_REQ, MSG_TV_CHANNEL_MATCH_RSP>(
            client, {.channelId = 1, .isFirstReq = seen == 0, .currentSeqNum = seen});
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

} // namespace
} // namespace kelmor::practice
