#include "engine/draw/SolidBuilder.h"

#include <cmath>

namespace kelmor
{

void SolidBuilder::Taper(Vec3 foot, Vec2 low, Vec2 high, float height, int sides, const Color& color, float turn, bool hasTop,
                         bool hasBottom)
{
    const auto corner = [&](int i, const Vec2& size, float y) {
        const float angle = turn + kTurn * static_cast<float>(i) / static_cast<float>(sides);
        return foot + Vec3(std::sin(angle) * size.x, y, std::cos(angle) * size.y);
    };
    for (int i = 0; i < sides; ++i) {
        if (high == Vec2(0))
            Triangle(corner(i + 1, low, 0), corner(i, high, height), corner(i, low, 0), color);
        else
            Quad(corner(i + 1, low, 0), corner(i + 1, high, height), corner(i, high, height), corner(i, low, 0), color);
    }
    for (int i = 1; hasBottom && i + 1 < sides; ++i)
        Triangle(corner(0, low, 0), corner(i + 1, low, 0), corner(i, low, 0), color);
    if (high == Vec2(0) || !hasTop) return;
    for (int i = 1; i + 1 < sides; ++i)
        Triangle(corner(0, high, height), corner(i, high, height), corner(i + 1, high, height), color);
}

void SolidBuilder::Block(Vec3 foot, Vec3 size, const Color& color, bool hasBottom)
{
    const Vec2 half = Vec2(size.x, size.z) * 0.70710678f;
    Taper(foot, half, half, size.y, 4, color, kTurn / 8, true, hasBottom);
}

void SolidBuilder::Bowl(Vec3 foot, Vec2 radius, std::initializer_list<Vec2> bow, int sides, const Color& color, float turn)
{
    for (auto ring = bow.begin(); ring + 1 != bow.end(); ++ring)
        Taper(foot + Vec3(0, ring[0].y, 0), radius * ring[0].x, radius * ring[1].x, ring[1].y - ring[0].y, sides, color, turn,
              false);
}

void SolidBuilder::Ball(Vec3 center, Vec3 radius, int sides, const Color& color, float turn)
{
    const int rings = sides / 2 + 1;
    const auto at = [&](int ring, int i) {
        const float down = kTurn / 2 * static_cast<float>(ring) / static_cast<float>(rings),
                    round = turn + kTurn * static_cast<float>(i) / static_cast<float>(sides);
        return center + radius * Vec3(std::sin(down) * std::sin(round), -std::cos(down), std::sin(down) * std::cos(round));
    };
    for (int ring = 0; ring < rings; ++ring)
        for (int i = 0; i < sides; ++i) {
            if (ring == 0)
                Triangle(at(1, i + 1), at(1, i), at(0, 0), color);
            else if (ring + 1 == rings)
                Triangle(at(ring, i + 1), at(rings, 0), at(ring, i), color);
            else
                Quad(at(ring, i + 1), at(ring + 1, i + 1), at(ring + 1, i), at(ring, i), color);
        }
}

} // namespace kelmor
