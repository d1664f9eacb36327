#pragma once

#include <string>

struct _PangoContext;

namespace kelmor
{

// The system's fonts. Loading them for the first time on a machine takes seconds, so this happens in another thread. With a
// window, the game continues meanwhile: texts are invisible and their sizes are estimated.
struct Fonts
{
    static void Load(); // starts loading; further calls have no effect
    // Without a window, this waits until the fonts are loaded, so that all sizes are exact.
    static bool AreReady();
    static void DontWait(bool dontWait);
    // Changes when the fonts are loaded or the language changes. Sizes measured before are then outdated.
    static int Edition();
    // For example "zh-cn". Some characters look different in each language.
    static void SetLanguage(const std::string& code);

    static _PangoContext* Context(); // for the game thread, once the fonts are ready
};

} // namespace kelmor
