#pragma once

namespace kelmor
{

// Whether fog is drawn at all. Slow devices switch it off, whatever the scene says.
struct Fog
{
    inline static bool isAllowed = true;
};

} // namespace kelmor
