#pragma once

#include <string_view>

// Heard by name: never fails, never waits. Who plays registers behind it; until then, and in tests, one can read what
// was asked for.
namespace kelmor
{

void PlayUISound(std::string_view name);
void PlayMusic(std::string_view name);                       // fades over from what plays; empty: silence
void SetAmbience(bool isHeard, std::string_view place = {}); // of the city; empty: outdoors

class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void PlayUISound(std::string_view name) = 0;
    virtual void PlayMusic(std::string_view name) = 0;
    virtual void SetAmbience(bool isHeard, std::string_view place) = 0;
    static SoundPlayer* s_current; // null: silence
};

} // namespace kelmor
