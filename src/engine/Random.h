#pragma once

#include "engine/Vector.h"

#include <cstdint>
#include <string>

// The game's one source of chance. A test seeds it and sees the same numbers on every machine.
namespace kelmor::Random
{

void Seed(std::uint64_t seed);

int Whole(int from, int to);      // in [from, to); from, if there is nothing between
float Real(float from, float to); // in [from, to]
Vec3 Direction();                 // length 1, every direction alike
std::string Guid();               // 36 lower-case characters; never seeded

} // namespace kelmor::Random

namespace kelmor
{

// Between 0 and 1; the same for the same numbers on every machine.
inline float Chance(int x, int y = 0, int seed = 0)
{
    std::uint32_t number = static_cast<std::uint32_t>(x) * 374761393u + static_cast<std::uint32_t>(y) * 668265263u +
                           static_cast<std::uint32_t>(seed) * 69069u + 974711u;
    number = (number ^ number >> 13) * 1274126177u;
    return static_cast<float>((number ^ number >> 16) & 0xFFFF) / 65535;
}

} // namespace kelmor
