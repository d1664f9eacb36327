#pragma once

#include <string_view>

// Plays sounds by name. Playing never fails and never waits. platform/sound registers the implementation. Without one, as in
// tests, the requested sounds can be read here.
namespace kelmor
{

enum class SnapShotMode // snapshots of the mixer
{
    Unknown,
    City,
    Combat_Normal,
    Combat_Realm // in dungeons
};

class Object;

void PlayUISound(std::string_view name);
// Plays a sound at an object's position. The preset sets its volume and range.
void PlayBattleSound(std::string_view name, Object& where, std::string_view preset = "Magic");
void PlayMusic(std::string_view name);                       // fades from the current music; empty: silence
void SetAmbience(bool isHeard, std::string_view place = {}); // sounds of the city; empty: outdoors
void SetSnapShotMode(SnapShotMode mode);                     // sets the relative volumes of music, voices and other sounds

class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void PlayUISound(std::string_view /*name*/) {}
    virtual void PlayBattleSound(std::string_view /*name*/, Object& /*where*/, std::string_view /*preset*/) {}
    virtual void PlayMusic(std::string_view /*name*/) {}
    virtual void SetAmbience(bool /*isHeard*/, std::string_view /*place*/) {}
    virtual void SetSnapShotMode(SnapShotMode) {}
    static SoundPlayer* s_current; // null: no sound
};

} // namespace kelmor
