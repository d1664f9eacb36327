#pragma once

#include "engine/draw/Picture.h"

namespace kelmor
{

// Everything that there is to see: what the cameras see, the interface over it. With or without a window.
class Screen
{
public:
    static void Draw(Picture& target);
    // Another number if the next drawing would give another picture.
    static std::uint64_t Changes();
    // As large as the device's screen.
    static bool Save(const std::string& file);
};

} // namespace kelmor
