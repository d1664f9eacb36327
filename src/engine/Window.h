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
    static bool IsOpen();

    // Steps the engine sixty times a second until the window is closed or the game quits.
    static void Run();

    static int DrawnFrames(); // how many looked different
};

} // namespace kelmor
