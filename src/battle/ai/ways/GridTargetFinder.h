#pragma once

namespace kelmor
{

// Finds the first target of each army before the fight: the enemy opposite in the same row, otherwise one of the next row, to
// attack from the side, otherwise one that can be reached without crossing another army's way. Ranged armies can shoot over
// friends.
struct GridTargetFinder
{
    static void Run(); // for all armies without a target
};

} // namespace kelmor
