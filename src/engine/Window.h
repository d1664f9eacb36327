#pragma once

#include <string>

namespace kelmor
{

// The game's window on a PC. The mouse acts as a finger, Escape as the back key. A frame is only drawn if it differs from the
// last one.
class Window
{
public:
    // The window is smaller on a screen without room for this size. Returns false and logs the reason if there is no display.
    static bool Open(const std::string& title, int width, int height);
    static void Close();
    static bool IsOpen();      // false after the player has closed it or the game has quit
    static bool IsMinimized(); // then nothing is drawn

    static int DrawnFrames(); // number of frames that were drawn because they differed
};

} // namespace kelmor
