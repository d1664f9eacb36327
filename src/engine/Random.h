#pragma once

#include "engine/Vector.h"

#include <cstdint>
#include <string>

// Random numbers. All code of the game uses this source, so a test that sets the seed gets the same numbers on every machine.
namespace kelmor::Random
{

void Seed(std::uint64_t seed);

int Whole(int from, int to);      // in [from, to); returns `from` if the range is empty
float Real(float from, float to); // in [from, to]
Vec3 Direction();                 // length 1, uniformly distributed
std::string Guid();               // 36 lower-case characters; not affected by the seed

} // namespace kelmor::Random

namespace kelmor
{

// Returns a number from 0 to 1 that depends only on the arguments, on every machine.
inline float Chance(int x, int y = 0, int seed = 0)
{
    std::uint32_t number = static_cast<std::uint32_t>(x) * 374761393u + static_cast<std::uint32_t>(y) * 668265263u +
                           static_cast<std::uint32_t>(seed) * 69069u + 974711u;
    number = (number ^ number >> 13) * 1274126177u;
    return static_cast<float>((number ^ number >> 16) & 0xFFFF) / 65535;
}

} // namespace kelmor
