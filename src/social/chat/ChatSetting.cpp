#include "social/chat/ChatSetting.h"

#include "engine/Preferences.h"
#include "social/chat/ChatMgr.h"

namespace kelmor
{

bool ChatSetting::IsOn(const char* key) { return Preferences::GetInt(key, 1) == 1; }

void ChatSetting::Set(const char* key, bool on)
{
    Preferences::SetInt(key, on);
    Preferences::Save();
    ChatMgr::NotifyChatSettingChanged();
}

void ChatSetting::Begin()
{
    if (Preferences::Has(DAILY_CHALLENGE_CHAT_NOTIFY)) return;
    for (const char* key : kAll) Preferences::SetInt(key, key != ENABLE_CHAT_BAR_IN_BATTLE);
    Preferences::Save();
}

} // namespace kelmor
