#pragma once

#include <random>

namespace kelmor::practice
{

// In [from, to); from, if there is nothing between. The game's source of chance belongs to the game's thread.
inline int ServerRandom(int from, int to)
{
    thread_local std::mt19937 source{std::random_device{}()};
    return to <= from ? from : std::uniform_int_distribution(from, to - 1)(source);
}

} // namespace kelmor::practice
