#pragma once

#include <random>

namespace kelmor::practice
{

// A random number in [from, to); `from` if that range is empty. The server has its own generator, because the game's may only
// be used by the game's thread.
inline int ServerRandom(int from, int to)
{
    thread_local std::mt19937 source{std::random_device{}()};
    return to <= from ? from : std::uniform_int_distribution(from, to - 1)(source);
}

} // namespace kelmor::practice
