#pragma once

#include "engine/draw/Parallel.h"
#include "engine/draw/Reused.h"

#include <array>
#include <span>
#include <utility>
#include <vector>

namespace kelmor
{

// What the sun sees: behind it lies everything else in shadow. It doesn't depend on who looks at the world.
class Shadows
{
public:
    // The size of its picture: a power of two, or thrice one.
    explicit Shadows(const Vec3& toSun, int size = 1536);

    // As Raster::Collect: many pieces of work side by side, each adds what throws shadows. Solids are closed: what is turned
    // away from the sun lies behind what isn't.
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
    void Draw(); // once all are there

    Four Sunlight(const FourVecs& points, const Vec3& normal) const; // on a surface: 0 to 1

private:
    struct Caster
    {
        std::array<Vec3, 4> corners; // across, up, and towards the sun
        int count;
        float top, bottom;
    };
    void Add(std::vector<Caster>& casters, std::span<const Vec3> corners) const;
    void Measure();
    void SumUp(int tileY);
    float SunlightAt(float x, float y, float height) const;

    const int m_size;
    const Vec3 m_toSun;
    Vec3 m_right, m_up;
    Reused<std::vector<std::vector<Caster>>, Shadows> m_casters;
    Vec3 m_corner{0};
    float m_scale = 0;
    bool m_isEmpty = true;
    Reused<std::vector<float>, Shadows> m_nearness; // to the sun, of the first thing that each of its rays meets
    Reused<std::vector<Vec2>, Shadows> m_ranges;    // the least and the most round each tile of them
};

// The pixels of one row whose middles lie within a convex outline: the first, and the one after the last.
std::pair<int, int> PixelsWithin(std::span<const Vec2> outline, float y, int width);

} // namespace kelmor
