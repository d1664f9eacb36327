#include "net/Pushes.h"

#include "PlayerTest.h"
#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "proto/pvp.pb.h"

namespace kelmor
{
namespace
{

TEST_F(PlayerTest, ALeagueBelongsToItsKindOfBattle)
{
    Me().pvpInfo.pvpLevel = 3;
    Hear<MSG_PVP_LEVEL_CHANGED_NTY>({.pvpLevel = 2, .rating = 900, .pvpType = proto::Pvp});
    Hear<MSG_PVP_LEVEL_CHANGED_NTY>({.pvpLevel = 4, .rating = 50, .pvpType = proto::AutoChess});
    Hear<MSG_PVP_LEVEL_CHANGED_NTY>({.pvpLevel = 5, .rating = 1});
    EXPECT_EQ(Me().pvpInfo.pvpLevel, 2);
    EXPECT_EQ(Me().pvpInfo.rating, 900);
    EXPECT_EQ(Me().autoChessInfo.pvpLevel, 4);
    EXPECT_EQ(Me().autoChessInfo.rating, 50);
}

TEST_F(PlayerTest, AnAllianceTakesThePlayerInOrSendsThemAway)
{
    TestVoice voice;
    const auto change = [](PushEvent push) {
        push.type = PET_ALLIANCE_CHANGED;
        MsgPlayerPushEventNty pushes;
        pushes.pushEvents.push_back(std::move(push));
        Hear<MSG_PLAYER_PUSH_EVENT_NTY>(std::move(pushes));
    };
    change({.allianceId = 7, .allianceEvent = AE_CREATE});
    EXPECT_EQ(Me().allianceId, 7);
    change({.allianceEvent = AE_KICK}); // of which alliance?
    EXPECT_EQ(Me().allianceId, 7);
    change({.allianceId = 8, .allianceEvent = AE_JOIN});
    change({.allianceId = 0, .allianceEvent = AE_KICK});
    change({.allianceId = 0});
    EXPECT_EQ(Me().allianceId, 0);
    EXPECT_THAT(voice.toasts,
                ElementsAre("ALLIANCE/ALLIANCE_JOINED", "ALLIANCE/ALLIANCE_KICKED_OUT", "ALLIANCE/ALLIANCE_DISBANDED"));
}

TEST_F(PlayerTest, BoughtPlacesAndPresetsReplaceTheOldOnes)
{
    TestVoice voice;
    Me().SetRuneSlotAdded(10);
    Hear<MSG_SLOT_EXPAND_RSP>({.slotExpandCount = 15, .gmValue = 40});
    EXPECT_EQ(Me().RuneSlotAdded(), 15);
    EXPECT_EQ(Me().GemCurrency(), 40);
    EXPECT_THAT(voice.toasts, ElementsAre("STORE/RUNE_SLOT_EXPAND_SUCCESS_MSG"));
    Hear<MSG_DAILY_REWARD_RSP>({.table = "may"});
    Hear<MSG_DAILY_REWARD_RSP>({});
    EXPECT_EQ(Me().dailyRewardTableId, "may");
}

} // namespace
} // namespace kelmor
