#pragma once

#include <span>

// Where sounds end up. Without a sound card they are mixed all the same, by the engine's clock. Where nobody listens at all, as
// without a window, there is no output: making one would be a tenth of a short run.
namespace kelmor
{

class AudioOutput
{
public:
    static void UseSpeakers(); // before the first sound, as the next one
    static void Listen();      // somebody reads Heard()
    static void SetPaused(bool paused);

    static void Open();   // by the first sound
    static bool IsOpen(); // false: a sound is only as long as it should be
    static bool HasSpeakers();
    static void Mix(double seconds);       // nothing to do for speakers: they ask for it themselves
    static std::span<const float> Heard(); // of the last frame; empty if it went to the speakers
    static constexpr int kRate = 8000;     // of what only the machine hears
};

} // namespace kelmor
