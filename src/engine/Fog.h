#pragma once

namespace kelmor
{

// Scenes say whether there is fog; a slow machine leaves it out all the same.
struct Fog
{
    inline static bool isAllowed = true;
};

} // namespace kelmor
