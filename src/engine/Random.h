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
