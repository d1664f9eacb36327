#pragma once

#include "engine/Event.h"
#include "engine/Process.h"

#include <string>
#include <string_view>

namespace kelmor
{

struct Answer;

namespace proto
{
struct UserSettings;
} // namespace proto

// One of the player's options.
//     if (UserMgr::BuildingName) …                                      reads it
//     UserMgr::MusicVolume = 0.5f;                                       applies at once; SaveUserSettings stores it
//     On(UserMgr::MusicVolume.OnChanged, &Self::SetVolume);              also called after each load
template <class T>
class UserOption
{
public:
    UserOption(const char* key, T fallback) : m_key(key), m_fallback(fallback) {}
    UserOption(const UserOption&) = delete;

    T Get() const; // the default if the stored text is invalid
    operator T() const { return Get(); }
    void operator=(T value);

    Event<> OnChanged;

private:
    const char* m_key;
    T m_fallback;
};

// The player's options. The server stores them, so they are kept after a restart and on other devices.
struct UserMgr
{
    static UserOption<bool> MusicEnabled, SoundsEffect;
    static UserOption<float> MusicVolume, SoundEffectVolume;
    static UserOption<bool> BuildingName; // show names of buildings in the city
    static UserOption<int> GameMode;
    static UserOption<bool> EnemyDeployTargetLines;
    static UserOption<bool> Notification;
    static UserOption<int> GraphicQuality;
    static UserOption<int> TocNewTierNotice; // highest crusade tier announced so far
    static UserOption<bool> ConsoleLog;
    static UserOption<bool> HideHeroStatsFromPublic;
    static UserOption<bool> HideCombatBuffLabel;

    static int TimeZone(); // seconds from UTC; the device's time zone by default
    static void SetTimeZone(int seconds);
    static float ListenerVolume() { return SoundsEffect ? SoundEffectVolume.Get() : 0.0f; } // master volume

    // Any other option, as text.
    static std::string Get(std::string_view key, std::string_view fallback = {});
    static void Set(std::string_view key, std::string value);

    static void Init();
    static Outcome<Answer> SaveUserSettings();
    static void LoadUserSettings(const proto::UserSettings& settings); // replaces all options
    static void UpdateUserSettings();                                  // raises OnChanged for the options that apply at once

    // The player's accounts in social networks.
    static void UpdateUserAccountInfo(); // reports the account that is signed in
    static void UpdateUserAccountInfo(std::string_view platform, std::string_view snsid);
    static void QueryUserInfoBySns(std::string_view platform, std::string_view snsid, std::string_view context);
};

} // namespace kelmor
