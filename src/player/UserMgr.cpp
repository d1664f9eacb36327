#include "player/UserMgr.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "engine/Calendar.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "net/Send.h"
#include "platform/KAccount.h"
#include "proto/account.pb.h"

#include <algorithm>

namespace kelmor
{

using namespace proto;

static const Setting<bool> kMusicEnabled{"MusicEnabled", true};
constexpr const char* kTimeZone = "TimeZone";

namespace
{
struct State
{
    std::vector<std::pair<std::string, std::string>> settings; // in the order in which they were first stored
};
Session<State> s;

const std::string* Find(std::string_view key)
{
    const auto* found = FindIn(s->settings, key, &std::pair<std::string, std::string>::first);
    return found ? &found->second : nullptr;
}

std::string ToText(bool value) { return value ? "True" : "False"; }
std::string ToText(int value) { return std::to_string(value); }
std::string ToText(float value) { return fmt::format("{}", value); }

int DeviceOffset() { return static_cast<int>(WallClock::Offset().TotalSeconds()); }
} // namespace

template <class T>
T UserOption<T>::Get() const
{
    const std::string* text = Find(m_key);
    return text ? Parse<T>(*text).value_or(m_fallback) : m_fallback;
}
template <class T>
void UserOption<T>::operator=(T value)
{
    UserMgr::Set(m_key, ToText(value));
    OnChanged();
}
template class UserOption<bool>;
template class UserOption<int>;
template class UserOption<float>;

UserOption<bool> UserMgr::MusicEnabled{"MusicEnabled", true};
UserOption<bool> UserMgr::SoundsEffect{"SoundsEffect", true};
UserOption<float> UserMgr::MusicVolume{"MusicVolume", 1};
UserOption<float> UserMgr::SoundEffectVolume{"SoundEffectVolume", 1};
UserOption<bool> UserMgr::BuildingName{"BuildingName", true};
UserOption<int> UserMgr::GameMode{"GameMode", 0};
UserOption<bool> UserMgr::EnemyDeployTargetLines{"EnemyDeployTargetLines", true};
UserOption<bool> UserMgr::Notification{"Notification", true};
UserOption<int> UserMgr::GraphicQuality{"GraphicQuality", 1};
UserOption<int> UserMgr::TocNewTierNotice{"TocNewTierNotice", 1};
UserOption<bool> UserMgr::ConsoleLog{"ConsoleLogEnabled", true};
UserOption<bool> UserMgr::HideHeroStatsFromPublic{"HideHeroStatsFromPublic", false};
UserOption<bool> UserMgr::HideCombatBuffLabel{"HideCombatBuffLabel", true};

int UserMgr::TimeZone()
{
    const std::string* text = Find(kTimeZone);
    return text ? Parse<int>(*text).value_or(DeviceOffset()) : DeviceOffset();
}

void UserMgr::SetTimeZone(int seconds)
{
    Set(kTimeZone, ToText(seconds));
    KUtility::SetUserTimeZone(seconds);
    Log("TimeZoneOffset changed to {} LocalTimeZoneOffset={}", seconds, DeviceOffset());
}

std::string UserMgr::Get(std::string_view key, std::string_view fallback)
{
    const std::string* value = Find(key);
    return value ? *value : std::string(fallback);
}

void UserMgr::Set(std::string_view key, std::string value)
{
    auto* found = FindIn(s->settings, key, &std::pair<std::string, std::string>::first);
    if (!found)
        s->settings.emplace_back(key, std::move(value));
    else
        found->second = std::move(value);
}

void UserMgr::Init()
{
    MusicEnabled = kMusicEnabled;
    MusicVolume = 1;
    UpdateUserSettings();
}

void UserMgr::UpdateUserSettings()
{
    for (auto* option : {&MusicEnabled, &SoundsEffect, &BuildingName, &ConsoleLog, &HideCombatBuffLabel}) option->OnChanged();
    for (auto* option : {&MusicVolume, &SoundEffectVolume}) option->OnChanged();
}

Outcome<Answer> UserMgr::SaveUserSettings()
{
    if (!kMusicEnabled) MusicEnabled = false;
    MsgUserOptionSettings message;
    for (const auto& [key, value] : s->settings) message.settings.Make().settings.push_back({.key = key, .value = value});
    return Send<MSG_USER_OPTION_SETTINGS_CHANGE_REQ>(std::move(message));
}

void UserMgr::LoadUserSettings(const UserSettings& settings)
{
    s->settings.clear();
    for (const UserSetting& setting : settings.settings) Set(setting.key, setting.value);
    UpdateUserSettings();
}

void UserMgr::UpdateUserAccountInfo()
{
    const KAccount::Type type = KAccount::AccountType();
    const bool isSocial =
        type == KAccount::Type::Facebook || type == KAccount::Type::GooglePlay || type == KAccount::Type::GameCenter;
    if (KAccount::IsLogin() && isSocial) UpdateUserAccountInfo(KAccount::SnsPlatform(), KAccount::SnsId());
}

void UserMgr::UpdateUserAccountInfo(std::string_view platform, std::string_view snsid)
{
    Send<MSG_USER_UPDATE_ACCOUNT_INFO_REQ>({.platform = platform, .snsid = snsid});
}

void UserMgr::QueryUserInfoBySns(std::string_view platform, std::string_view snsid, std::string_view context)
{
    Send<MSG_QUERY_USER_INFO_BY_SNS_REQ>({.platform = platform, .snsid = snsid, .context = context});
}

} // namespace kelmor
