#include "proto/collection.pb.h"
#include "proto/event.pb.h"
#include "support/PlayerTest.h"

namespace kelmor
{
namespace
{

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
