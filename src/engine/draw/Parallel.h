#pragma once

#include "engine/Space.h"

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

// Distributes pieces of work among the processors and returns when all are done. The threads are kept for the next call.
void RunPieces(int pieces, void (*work)(const void*, int), const void* what);
template <class Work>
void InParallel(int pieces, const Work& work)
{
    RunPieces(pieces, [](const void* what, int piece) { (*static_cast<const Work*>(what))(piece); }, &work);
}

} // namespace kelmor
