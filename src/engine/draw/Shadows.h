#pragma once

#include "engine/draw/Parallel.h"
#include "engine/draw/Reused.h"

#include <array>
#include <span>
#include <utility>
#include <vector>

namespace kelmor
{

// The shadows cast by the sun, as a depth map seen from the sun. It doesn't depend on the camera.
class Shadows
{
public:
    // Size of the map: a power of two, or three times one.
    explicit Shadows(const Vec3& toSun, int size = 1536);

    // Collects the objects that cast shadows, in parallel like Raster::Collect. Solids are closed, so faces turned away from
    // the sun can be left out.
    template <class Work>
    void Collect(int pieces, const Work& work)
    {
        m_casters->resize(static_cast<std::size_t>(pieces));
        InParallel(pieces, [&](int piece) {
            std::vector<Caster>& casters = (*m_casters)[static_cast<std::size_t>(piece)];
            casters.clear();
            work(piece, [&](std::span<const Vec3> corners) { Add(casters, corners); });
        });
    }
    void Draw(); // call this when all objects are collected

    // Points and directions as seen from the sun. All maps with the same sun share them.
    FourVecs FromSun(const FourVecs& points) const { return {Dot(points, m_right), Dot(points, m_up), Dot(points, m_toSun)}; }
    Vec3 FromSun(const Vec3& one) const { return {glm::dot(one, m_right), glm::dot(one, m_up), glm::dot(one, m_toSun)}; }
    // Returns how much light points of a surface get: 0 to 1. The points and the normal are as seen from the sun.
    Four Sunlight(const FourVecs& points, const Vec3& normal) const;

private:
    struct Caster
    {
        std::array<Vec3, 4> corners; // x, y, and towards the sun
        int count;
        float top, bottom;
    };
    void Add(std::vector<Caster>& casters, std::span<const Vec3> corners) const;
    void Measure();
    void SumUp(int tileY);
    const Vec2& RangeAt(int x, int y) const;
    float SunlightAt(float x, float y, float height) const;

    const int m_size;
    const Vec3 m_toSun;
    Vec3 m_right, m_up;
    Reused<std::vector<std::vector<Caster>>, Shadows> m_casters;
    Vec3 m_corner{0};
    float m_scale = 0;
    bool m_isEmpty = true;
    Reused<std::vector<float>, Shadows> m_nearness; // for each cell, nearness of the first object to the sun
    Reused<std::vector<Vec2>, Shadows> m_ranges;    // minimum and maximum in and around each tile of cells
};

// Returns the pixels of a row whose centres are inside a convex outline: the first one, and the one after the last.
std::pair<int, int> PixelsWithin(std::span<const Vec2> outline, float y, int width);

} // namespace kelmor
