#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>

namespace kelmor
{

namespace proto
{
struct UserSettings;
} // namespace proto

// One option of the player. Who it concerns listens.
//     if (UserMgr::BuildingName) …                                      as it reads
//     UserMgr::MusicVolume = 0.5f;                                       takes effect at once, and is kept by SaveUserSettings
//     On(UserMgr::MusicVolume.OnChanged, &Self::SetVolume);              told again for all options after each load
template <class T>
class UserOption
{
public:
    UserOption(const char* key, T fallback) : m_key(key), m_fallback(fallback) {}
    UserOption(const UserOption&) = delete;

    T Get() const; // what can't be read counts as not there
    operator T() const { return Get(); }
    void operator=(T value);

    Event<> OnChanged;

private:
    const char* m_key;
    T m_fallback;
};

// The player's options. The server keeps them, so they are there after a restart and on another device.
struct UserMgr
{
    static UserOption<bool> MusicEnabled, SoundsEffect;
    static UserOption<float> MusicVolume, SoundEffectVolume;
    static UserOption<bool> BuildingName; // in the city
    static UserOption<int> GameMode;
    static UserOption<bool> EnemyDeployTargetLines;
    static UserOption<bool> Notification;
    static UserOption<int> GraphicQuality;
    static UserOption<int> TocNewTierNotice; // the highest tier that has been announced
    static UserOption<bool> ConsoleLog;
    static UserOption<bool> HideHeroStatsFromPublic;
    static UserOption<bool> HideCombatBuffLabel;

    static int TimeZone(); // seconds from UTC, by default the device's
    static void SetTimeZone(int seconds);
    static float ListenerVolume() { return SoundsEffect ? SoundEffectVolume.Get() : 0.0f; } // of all that is heard

    // Any other value, as text.
    static std::string Get(std::string_view key, std::string_view fallback = {});
    static void Set(std::string_view key, std::string value);

    static void Init();
    static void SaveUserSettings();
    static void LoadUserSettings(const proto::UserSettings& settings); // takes the place of all
    static void UpdateUserSettings();                                  // tells everybody

    // Accounts of social networks that belong to the player.
    static void UpdateUserAccountInfo(); // the one that is signed in
    static void UpdateUserAccountInfo(std::string_view platform, std::string_view snsid);
    static void QueryUserInfoBySns(std::string_view platform, std::string_view snsid, std::string_view context);
};

} // namespace kelmor
