#include "core/Happenings.h"
#include "net/CityMessage.h"
#include "net/CombatMessage.h"
#include "net/PlayerMessage.h"

#include "NetTest.h"
#include "proto/account.pb.h"
#include "proto/battle.pb.h"
#include "proto/city.pb.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"
#include "proto/pvp.pb.h"

namespace kelmor
{
namespace
{

struct MessageTest : WireTest
{
    MessageTest() { LogIn(); }
    // The record in the latest request.
    template <MessageId id>
    RecordOf<id> Sent()
    {
        Run(0.2);
        const auto sets = WireTest::Sent();
        if (sets.empty() || sets.back().messages.back().header->id != id) {
            ADD_FAILURE() << "nothing was sent";
            return {};
        }
        MsgProto last = sets.back().messages.back();
        return last.body.Make().Take(BodyOf<id>::kField);
    }
    bool IsSilent()
    {
        const std::size_t before = WireTest::Sent().size();
        Run(0.2);
        return WireTest::Sent().size() == before;
    }
};

TEST_F(MessageTest, EachWayToABattleSaysWhatItNeeds)
{
    const auto battle = [this] { return Sent<MSG_COMBAT_INIT_REQ>(); };
    CombatMessage::SendCampaignCombatInitReq("forest_3", CampaignDifficultyElite, "HC001");
    MsgCombatInitReq request = battle();
    EXPECT_EQ(request.mode, BATTLE_MODE_CAMPAIGN);
    EXPECT_EQ(request.campaignName, "forest_3_Elite");
    EXPECT_EQ(request.encounterName, "forest_3");
    EXPECT_EQ(request.encounterDifficulty, CampaignDifficultyElite);
    EXPECT_EQ(request.commanderHeroId, "HC001");
    EXPECT_FALSE(request.isRevenge.Has());

    CombatMessage::SendRevengeCombatInitReq(77, "r1", {});
    request = battle();
    EXPECT_TRUE(request.isRevenge && CombatMessage::IsRevenge());
    EXPECT_EQ(request.revengeBattleId, 77);
    EXPECT_FALSE(request.commanderHeroId.Has());

    CombatMessage::SendTutorialCombatInitReq("lesson");
    request = battle();
    EXPECT_FALSE(CombatMessage::IsRevenge());
    EXPECT_TRUE(request.encounterName.Has() && request.encounterName.empty());

    CombatMessage::SendSpecialChallengeInitReq("c", false, {});
    EXPECT_EQ(battle().challengeDifficult, CHALLENGE_NORMAL);
    CombatMessage::SendDailyChallengeInitReq("c", "", {});
    EXPECT_FALSE(battle().dailyChallengePlayerId.Has());
    CombatMessage::SendTVChannelHeartStreamerReq("", 1);
    EXPECT_TRUE(IsSilent());
}

TEST_F(MessageTest, RequestsAboutPlayersKnowTheirLimits)
{
    PlayerMessage::SendDailyChallengeReq();
    MsgDailyChallengeReq challenge = Sent<MSG_DAILY_CHALLENGE_REQ>();
    EXPECT_EQ(challenge.userId, "u1");
    EXPECT_FALSE(challenge.challengeId.Has() || challenge.startTime.Has());
    PlayerMessage::SendDailyChallengeReq("u2", "c", 5);
    EXPECT_TRUE(Sent<MSG_DAILY_CHALLENGE_REQ>().challengeId.Has());
    PlayerMessage::SendDailyChallengeReq("u2", "c", 0);
    PlayerMessage::SendPvpLeaderBoardReq(0, proto::Pvp);
    PlayerMessage::sendSaveFriendReq("u3", 51);
    EXPECT_TRUE(IsSilent());
    PlayerMessage::sendSaveFriendReq("u3", 50);
    EXPECT_EQ(Sent<MSG_ADD_FRIEND_REQ>().playerUserId, "u3");
    std::string built;
    OnHappened(GAME_EVENT_TYPE_UPGRADEBUILDING).Add([&](const Happening& happening) { built = happening.id; });
    ManorMessage::SendManorBuildCompleteReq(BUILDING_SHOP, 0);
    EXPECT_EQ(built, "BUILDING_SHOP");
    EXPECT_FALSE(Sent<MSG_MANOR_BUILD_COMPLETE_REQ>().gemCurrency.Has());
}

TEST_F(MessageTest, ARequestWithoutValuesStillCarriesItsRecord)
{
    Send<MSG_QUEST_UPDATE_REQ>();
    Run(0.2);
    const auto sets = WireTest::Sent();
    const MsgProto& request = sets.back().messages.back();
    ASSERT_EQ(request.header->id, MSG_QUEST_UPDATE_REQ);
    EXPECT_TRUE(request.body.Has() && request.body->Find(BodyOf<MSG_QUEST_UPDATE_REQ>::kField));
}

TEST_F(MessageTest, AnAccountWithoutAPasswordIsRefusedHere)
{
    EXPECT_FALSE(PlayerMessage::SendBindAccountReq("puid", "", "provider", "data", "", false).Get());
    EXPECT_TRUE(IsSilent());
}

TEST_F(MessageTest, TheQuestionForThePlayerDescribesTheDevice)
{
    DeviceFacts& facts = Device::Facts();
    facts.model = "Acme X1 Pro";
    facts.system = "Android OS 6 / API-23";
    PlayerMessage::OnPlayerDataAsked().Add([](MsgPlayerDataReq& request) { request.incompleteBattle.Make(); });
    PlayerMessage::SendPlayerDataReq(-1);
    PlayerMessage::OnPlayerDataAsked().Clear();
    const MsgPlayerDataReq request = Sent<MSG_PLAYER_DATA_REQ>();
    EXPECT_EQ(request.dataMask, -1);
    EXPECT_EQ(request.deviceArchitecture, "Acme ");
    EXPECT_EQ(request.deviceModel, "X1 Pro");
    EXPECT_EQ(request.devicePlatformVersion, "6.0");
    EXPECT_TRUE(request.incompleteBattle.Has());
    EXPECT_FALSE(request.skipSliderShow.Has());
}

} // namespace
} // namespace kelmor
