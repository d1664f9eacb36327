#pragma once

#include "engine/draw/Solids.h"

#include <initializer_list>
#include <vector>

namespace kelmor
{

inline constexpr float kTurn = 6.2831853f;

// Builds solids with flat faces. `foot` is the centre of the underside. Angles are in radians.
class SolidBuilder
{
public:
    using Kind = Surface::Kind;
    std::vector<SolidFace> faces;

    void Quad(const Vec3& a, const Vec3& b, const Vec3& c, const Vec3& d, const Color& color, Kind kind = Kind::Plain)
    {
        faces.push_back({{a, b, c, d}, 4, color, kind});
    }
    void Triangle(const Vec3& a, const Vec3& b, const Vec3& c, const Color& color, Kind kind = Kind::Plain)
    {
        faces.push_back({{a, b, c, c}, 3, color, kind});
    }

    // A solid between a lower and an upper outline with the same number of corners. An upper size of 0 makes a point.
    void Taper(Vec3 foot, Vec2 low, Vec2 high, float height, int sides, const Color& color, float turn = 0, bool hasTop = true,
               bool hasBottom = false);
    void Block(Vec3 foot, Vec3 size, const Color& color, bool hasBottom = false);
    // A round solid that consists of rings. Each point has a fraction of the radius and a height.
    void Bowl(Vec3 foot, Vec2 radius, std::initializer_list<Vec2> bow, int sides, const Color& color, float turn = 0);
    void Ball(Vec3 center, Vec3 radius, int sides, const Color& color, float turn = 0);
};

} // namespace kelmor
