#pragma once

#include <string>

struct _PangoContext;

namespace kelmor
{

// The system's fonts. On a machine that has never looked them up this takes seconds, so a worker does it, and who draws
// for a player goes on without: texts have estimated sizes and stay unseen until the fonts are there.
struct Fonts
{
    static void Load(); // starts the worker; calling again is harmless
    // With a window nobody waits. Without one, whoever asks waits here, so that what is measured is always true.
    static bool AreReady();
    static void DontWait(bool dontWait);
    // Counts up when the fonts arrive or the language changes: what was measured before is out of date.
    static int Edition();
    // As in "zh-cn": picks the right shapes where languages share characters.
    static void SetLanguage(const std::string& code);

    static _PangoContext* Context(); // the game thread's; only once they are ready
};

} // namespace kelmor
