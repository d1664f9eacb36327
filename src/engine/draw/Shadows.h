#pragma once

#include "engine/draw/Parallel.h"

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
    explicit Shadows(const Vec3& toSun);

    // Flat and convex, at most four corners.
    void Add(std::span<const Vec3> corners);
    void Draw(); // once all are there

    const Vec3& ToSun() const { return m_toSun; }
    Four Sunlight(const FourVecs& points, const Vec3& normal) const; // on a surface: 0 to 1

private:
    void SumUp();
    float SunlightAt(float x, float y, float height) const;

    // The sun's view: across, up, and along its rays.
    const Vec3 m_toSun;
    Vec3 m_right, m_up;
    struct Caster
    {
        std::array<Vec3, 4> corners; // in the sun's view
        int count;
    };
    std::vector<Caster> m_casters;
    Vec3 m_corner{0};
    float m_scale = 0;
    std::vector<float> m_nearness; // to the sun, of the first thing that each of its rays meets
    std::vector<Vec2> m_ranges;    // the least and the most round each tile of them
};

// The pixels of one row whose middles lie within a convex outline: the first, and the one after the last.
std::pair<int, int> PixelsWithin(std::span<const Vec2> outline, float y, int width);

} // namespace kelmor
