#pragma once

#include "engine/draw/Picture.h"

namespace kelmor
{

// The complete picture: the world as seen by the cameras, with the interface over it. Works with and without a window.
class Screen
{
public:
    static void Draw(Picture& target);
    // Returns a number that changes if drawing again would give another picture.
    static std::uint64_t Changes();
    // Saves the picture with the size of the device's screen.
    static bool Save(const std::string& file);
};

} // namespace kelmor
