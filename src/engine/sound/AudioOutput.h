#pragma once

#include <span>

// Where sounds end up. Without speakers they are mixed all the same, by the engine's clock: sources end in time in a test,
// without a window and on a machine that has no sound card.
namespace kelmor
{

class AudioOutput
{
public:
    static void UseSpeakers(); // before the first sound
    static void SetPaused(bool paused);

    static void Open(); // by the first sound
    static bool IsOpen();
    static bool HasSpeakers();
    // Where nobody listens a sound is only as long as it should be. Who reads Heard() says so before the first one.
    static void Listen();
    static bool IsListenedTo();
    static void Mix(double seconds);       // nothing to do for speakers: they ask for it themselves
    static std::span<const float> Heard(); // of the last frame; empty if it went to the speakers
    static constexpr int kRate = 8000;     // of what only the machine hears
};

} // namespace kelmor
