#pragma once

#include <array>

namespace kelmor
{

// The player's five options for automatic messages in the chat. Stored on this device.
struct ChatSetting
{
    static constexpr const char *DAILY_CHALLENGE_CHAT_NOTIFY = "DailyChallengeChatNotify",
                                *ALLIANCE_RECRUIT_CHAT_NOTIFY = "AllianceRecrtuiChatNofity",
                                *ENABLE_CHAT_BAR_IN_BATTLE = "ChatBarInBattleEnabled",
                                *VICTORY_MESSAGE_CHAT_NOTIFY = "VictoryMessageChatNotify",
                                *UNLOCK_MESSAGE_CHAT_NOTIFY = "UnlockHeroMessageChatNotify";
    static constexpr std::array kAll{DAILY_CHALLENGE_CHAT_NOTIFY, ALLIANCE_RECRUIT_CHAT_NOTIFY, VICTORY_MESSAGE_CHAT_NOTIFY,
                                     UNLOCK_MESSAGE_CHAT_NOTIFY, ENABLE_CHAT_BAR_IN_BATTLE};

    static bool IsOn(const char* key);
    static void Set(const char* key, bool on);
    static void Begin(); // called at first use; by default the bar is hidden in battles

    static bool IsDailyChallengeEnabled() { return IsOn(DAILY_CHALLENGE_CHAT_NOTIFY); }
    static bool IsAllianceRecruitEnabled() { return IsOn(ALLIANCE_RECRUIT_CHAT_NOTIFY); }
    static bool IsChatBarEnabledInBattle() { return IsOn(ENABLE_CHAT_BAR_IN_BATTLE); }
    static bool IsVictoryMessageEnabled() { return IsOn(VICTORY_MESSAGE_CHAT_NOTIFY); }
    static bool IsUnlockHeroMessageEnabled() { return IsOn(UNLOCK_MESSAGE_CHAT_NOTIFY); }
};

} // namespace kelmor
