#pragma once

#include <string>

namespace kelmor
{

// The game on a PC: the mouse is a finger, Escape the back key. A frame that would look like the last one isn't drawn.
class Window
{
public:
    // False, with the reason in the log, where there is no display.
    static bool Open(const std::string& title, int width, int height);
    static void Close();
    static bool IsOpen(); // until the player closes it or the game quits

    static int DrawnFrames(); // how many looked different
};

} // namespace kelmor
