#pragma once

#include "engine/Space.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

// Runs calculations in parallel: on four numbers with one instruction, and on all processors.
namespace kelmor
{

using Four = float __attribute__((vector_size(16)));
using FourBits = std::int32_t __attribute__((vector_size(16)));

// Four points or colours.
using FourVecs = glm::vec<3, Four>;
inline FourVecs Spread(const Vec3& one) { return {Four{} + one.x, Four{} + one.y, Four{} + one.z}; }
inline Four Dot(const FourVecs& points, const Vec3& one) { return points.x * one.x + points.y * one.y + points.z * one.z; }

inline Four Floor(const Four& numbers)
{
    const Four cut = __builtin_convertvector(__builtin_convertvector(numbers, FourBits), Four);
    return cut > numbers ? cut - 1 : cut;
}
inline Four Clamp(const Four& numbers, float low, float high)
{
    return __builtin_elementwise_max(__builtin_elementwise_min(numbers, Four{} + high), Four{} + low);
}

template <class Vector, class Part>
Vector Load(const Part* from)
{
    Vector vector;
    std::memcpy(&vector, from, sizeof vector);
    return vector;
}
template <class Vector, class Part>
void Store(Part* to, const Vector& vector)
{
    std::memcpy(to, &vector, sizeof vector);
}

// Mixes up to four adjacent pixels with others: what remains of them, and what is added to blue, green, red and alpha (0 to
// 255).
inline void MixFour(std::uint32_t* pixels, int count, const Four& left, const std::array<Four, 4>& added)
{
    const std::size_t bytes = sizeof(std::uint32_t) * static_cast<std::size_t>(count < 4 ? count : 4);
    FourBits before{}, mixed{};
    std::memcpy(&before, pixels, bytes);
    for (int i = 0; i < 4; ++i) {
        const Four own = __builtin_convertvector(before >> (8 * i) & 0xFF, Four);
        const Four sum = Clamp(own * left + added[static_cast<std::size_t>(i)] + 0.5f, 0, 255);
        mixed |= __builtin_convertvector(sum, FourBits) << (8 * i);
    }
    std::memcpy(pixels, &mixed, bytes);
}

// Distributes pieces of work among the processors and returns when all are done. The threads are kept for the next call.
void RunPieces(int pieces, void (*work)(const void*, int), const void* what);
template <class Work>
void InParallel(int pieces, const Work& work)
{
    RunPieces(pieces, [](const void* what, int piece) { (*static_cast<const Work*>(what))(piece); }, &work);
}

} // namespace kelmor
