#pragma once

namespace kelmor
{

// Before the fight: whom will everybody meet? First whoever faces him in his row, then an enemy of the next row from the side,
// then whom he can walk to without crossing another one's way. Shooters aim over their friends.
struct GridTargetFinder
{
    static void Run(); // for all who have no target
};

} // namespace kelmor
