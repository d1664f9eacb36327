#pragma once

#include <string_view>

// Heard by name: never fails, never waits. Who plays registers behind it; until then, and in tests, one can read what
// was asked for.
namespace kelmor
{

void PlayUISound(std::string_view name);

class SoundPlayer
{
public:
    virtual ~SoundPlayer() = default;
    virtual void PlayUISound(std::string_view name) = 0;
    static SoundPlayer* s_current; // null: silence
};

} // namespace kelmor
