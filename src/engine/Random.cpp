#include "engine/Random.h"

#include <cmath>
#include <fmt/format.h>
#include <numbers>
#include <random>

namespace kelmor::Random
{
namespace
{
std::mt19937_64 s_source{std::random_device{}()};

// Returns a number in [0, 1) with the full precision of a double. The distributions of the standard library differ between
// implementations.
double Share() { return static_cast<double>(s_source() >> 11) * 0x1p-53; }
} // namespace

void Seed(std::uint64_t seed) { s_source.seed(seed); }

int Whole(int from, int to)
{
    if (to <= from) return from;
    const double count = static_cast<double>(to) - from;
    return static_cast<int>(from + std::floor(Share() * count));
}

float Real(float from, float to) { return static_cast<float>(from + (static_cast<double>(to) - from) * Share()); }

Vec3 Direction()
{
    const double height = 2 * Share() - 1;
    const double turn = 2 * std::numbers::pi * Share();
    const double radius = std::sqrt(1 - height * height);
    return {radius * std::cos(turn), height, radius * std::sin(turn)};
}

std::string Guid()
{
    std::random_device source;
    const std::uint32_t a = source(), b = source(), c = source(), d = source();
    return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", a, b >> 16, b & 0xFFF, 0x8000 | (c >> 16 & 0x3FFF),
                       c & 0xFFFF, d);
}

} // namespace kelmor::Random
