#pragma once

#include <string_view>

// Heard by name: never fails, never waits. Who plays registers behind it; until then, and in tests, one can read what
// was asked for.
namespace kelmor
{

enum class SnapShotMode // of the mixer
{
    Unknown,
    City,
    Combat_Normal,
    Combat_Realm // in dungeons
};

class Object;

void PlayUISound(std::string_view name);
// Heard from where it is; as loud and as far as the preset of this name says.
void PlayBattleSound(std::string_view name, Object& where, std::string_view preset = "Magic");
void PlayMusic(std::string_view name);                       // fades over from what plays; empty: silence
void SetAmbience(bool isHeard, std::string_view place = {}); // of the city; empty: outdoors
void SetSnapShotMode(SnapShotMode mode);                     // how loud music, voices and steps are beside each other

class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void PlayUISound(std::string_view /*name*/) {}
    virtual void PlayBattleSound(std::string_view /*name*/, Object& /*where*/, std::string_view /*preset*/) {}
    virtual void PlayMusic(std::string_view /*name*/) {}
    virtual void SetAmbience(bool /*isHeard*/, std::string_view /*place*/) {}
    virtual void SetSnapShotMode(SnapShotMode) {}
    static SoundPlayer* s_current; // null: silence
};

} // namespace kelmor
