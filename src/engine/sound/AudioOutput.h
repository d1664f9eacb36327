#pragma once

#include <span>

// The destination of all sounds. Without a sound card, sounds are still mixed, following the engine's clock. If nothing listens
// to them, as in runs without a window, there is no output, because mixing would take a tenth of a short run.
namespace kelmor
{

class AudioOutput
{
public:
    static void UseSpeakers(); // call this or Listen before the first sound
    static void Listen();      // allows reading Heard()
    // While paused, sounds wait, and new ones that play once are dropped. May be called before the output is open.
    static void SetPaused(bool paused);
    static bool IsPaused();

    static void Open();   // called for the first sound
    static bool IsOpen(); // if false, sounds are not mixed, but last as long as usual
    static bool HasSpeakers();
    static void Mix(double seconds);       // does nothing for speakers, which request the sound themselves
    static std::span<const float> Heard(); // the sound of the last frame; empty if it went to the speakers
    static constexpr int kRate = 8000;     // sample rate without speakers
};

} // namespace kelmor
