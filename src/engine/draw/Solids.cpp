#include "engine/draw/Solids.h"

#include "engine/Find.h"
#include "engine/Geometry.h"
#include "engine/Random.h"
#include "engine/draw/SolidBuilder.h"

#include <cmath>
#include <span>

namespace kelmor
{
namespace
{
using Form = Renderer::Form;
using Kind = Surface::Kind;

constexpr Color kStone = Color::Hex(0xC9BFA8), kPlaster = Color::Hex(0xEADDC0), kTiles = Color::Hex(0xB4553A),
                kWindow = Color::Hex(0xFFD27A), kDoor = Color::Hex(0x5B3B26), kWood = Color::Hex(0x6B4A2E),
                kGold = Color::Hex(0xE9B949), kGrass = Color::Hex(0x7FA552);

// Returns a smooth curve through the given points.
std::vector<Vec2> Smooth(const std::vector<Vec2>& points, bool isClosed)
{
    constexpr int kSteps = 6;
    const auto count = static_cast<int>(points.size());
    const auto at = [&](int i) {
        return points[static_cast<std::size_t>(isClosed ? (i + count) % count : std::clamp(i, 0, count - 1))];
    };
    std::vector<Vec2> line;
    for (int i = 0; i < (isClosed ? count : count - 1); ++i)
        for (int step = 0; step < kSteps; ++step)
            line.push_back(Curved(at(i - 1), at(i), at(i + 1), at(i + 2), static_cast<float>(step) / kSteps));
    if (!isClosed) line.push_back(points.back());
    return line;
}
// Moves an outline outwards.
std::vector<Vec2> Grown(const std::vector<Vec2>& outline, float by)
{
    float twice = 0;
    std::vector<Vec2> grown;
    const std::size_t count = outline.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 a = outline[i], b = outline[(i + 1) % count];
        twice += a.x * b.y - a.y * b.x;
    }
    for (std::size_t i = 0; i < count; ++i) {
        const Vec2 along = glm::normalize(outline[(i + 1) % count] - outline[(i + count - 1) % count]);
        grown.push_back(outline[i] + Vec2(along.y, -along.x) * (twice > 0 ? by : -by));
    }
    return grown;
}

class Builder : public SolidBuilder
{
public:
    // Adds openings to the four sides of a block. Each has a centre and a size, as fractions of the wall.
    void Openings(Vec3 foot, Vec3 size, std::initializer_list<Vec4> openings, const Color& color, Kind kind,
                  bool isFramed = true)
    {
        for (const Vec4& one : openings) {
            if (isFramed)
                Opening(foot, size, {one.x, one.y, one.z + 0.5f / size.x, one.w + 0.5f / size.y}, 0.06f, kWood, Kind::Plain);
            Opening(foot, size, one, 0.12f, color, kind);
        }
    }
    void Opening(Vec3 foot, Vec3 size, const Vec4& one, float out, const Color& color, Kind kind)
    {
        const float x = size.x / 2 + out, z = size.z / 2 + out;
        const float low = std::max(0.0f, size.y * (one.y - one.w / 2)), high = size.y * (one.y + one.w / 2);
        const auto along = [](float share, float length) { return (share - 0.5f) * length; };
        const float left = one.x - one.z / 2, right = one.x + one.z / 2;
        const auto add = [&](Vec3 a, Vec3 b) { // from left to right as seen from outside
            Quad(foot + a + Vec3(0, low, 0), foot + a + Vec3(0, high, 0), foot + b + Vec3(0, high, 0),
                 foot + b + Vec3(0, low, 0), color, kind);
        };
        add({along(left, size.x), 0, -z}, {along(right, size.x), 0, -z});
        add({-along(left, size.x), 0, z}, {-along(right, size.x), 0, z});
        add({-x, 0, -along(left, size.z)}, {-x, 0, -along(right, size.z)});
        add({x, 0, along(left, size.z)}, {x, 0, along(right, size.z)});
    }

    void Merlons(Vec3 foot, Vec2 size, float height, const Color& color)
    {
        const float step = std::max(height * 2.2f, std::max(size.x, size.y) / 9);
        const auto row = [&](float length, auto place) {
            const int count = std::max(1, static_cast<int>(std::lround(length / step)));
            for (int i = 0; i <= count; ++i) {
                const float at = (static_cast<float>(i) / static_cast<float>(count) - 0.5f) * length;
                Block(foot + place(at), {height * 1.1f, height, height * 1.1f}, color);
            }
        };
        const Vec2 half = size / 2.0f - height * 0.5f;
        row(half.x * 2, [&](float at) { return Vec3(at, 0, -half.y); });
        row(half.x * 2, [&](float at) { return Vec3(at, 0, half.y); });
        if (half.y <= height) return;
        row(half.y * 2 - step * 2, [&](float at) { return Vec3(-half.x, 0, at); });
        row(half.y * 2 - step * 2, [&](float at) { return Vec3(half.x, 0, at); });
    }

    // A roof with its ridge along x, over slightly recessed gables.
    void Gable(Vec3 foot, Vec3 size, const Color& roof, const Color& wall)
    {
        const float x = size.x / 2, z = size.z / 2, y = size.y, inner = x - 0.06f * size.x;
        const auto at = [&](float px, float py, float pz) { return foot + Vec3(px, py, pz); };
        Quad(at(-x, 0, -z), at(-x, y, 0), at(x, y, 0), at(x, 0, -z), roof);
        Quad(at(x, 0, z), at(x, y, 0), at(-x, y, 0), at(-x, 0, z), roof);
        Quad(at(-x, 0, -z), at(x, 0, -z), at(x, 0, z), at(-x, 0, z), roof.Mixed(kBlack, 0.5f)); // the underside
        Triangle(at(-inner, 0, z), at(-inner, y, 0), at(-inner, 0, -z), wall);
        Triangle(at(inner, 0, -z), at(inner, y, 0), at(inner, 0, z), wall);
        const float beam = y * 0.06f;
        for (const float side : {-z, z})
            for (const float end : {-x, x}) { // boards along the gable's edges
                const Vec3 low = at(end, 0, side), top = at(end, y, 0), down(0, -beam * 1.6f, 0);
                Quad(low + down, low, top, top + down, roof.Mixed(kBlack, 0.25f));
                Quad(top + down, top, low, low + down, roof.Mixed(kBlack, 0.25f));
            }
    }

    // A flat area, seen from above. The outline may be concave, but must not cross itself.
    void Area(std::vector<Vec2> outline, float height, const Color& color, Kind kind)
    {
        const auto cross = [](Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; };
        float twice = 0;
        for (std::size_t i = 0; i < outline.size(); ++i) twice += cross(outline[i], outline[(i + 1) % outline.size()]);
        if (twice > 0) std::ranges::reverse(outline); // x to the right and z up: clockwise from above
        const auto cuts = [&](std::size_t i) {        // whether the corner can be cut off as a triangle
            const std::size_t count = outline.size();
            const Vec2 a = outline[(i + count - 1) % count], b = outline[i], c = outline[(i + 1) % count];
            if (cross(b - a, c - b) >= 0) return false;
            return std::ranges::none_of(outline, [&](Vec2 p) {
                return p != a && p != b && p != c && cross(b - a, p - a) <= 0 && cross(c - b, p - b) <= 0 &&
                       cross(a - c, p - c) <= 0;
            });
        };
        while (outline.size() >= 3) {
            std::size_t i = 0;
            while (i < outline.size() && !cuts(i)) ++i;
            if (i == outline.size()) i = 0; // the outline crosses itself, so the result is undefined
            const std::size_t count = outline.size();
            const auto at = [&](std::size_t k) { return Vec3(outline[k % count].x, height, outline[k % count].y); };
            Triangle(at(i + count - 1), at(i), at(i + 1), color, kind);
            outline.erase(outline.begin() + static_cast<std::ptrdiff_t>(i));
        }
    }
    // The side of higher ground. It is wider at the bottom.
    void Cliff(const std::vector<Vec2>& outline, float depth, const Color& color)
    {
        const std::vector<Vec2> foot = Grown(outline, depth * 0.3f);
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const std::size_t next = (i + 1) % outline.size();
            const Vec3 a(outline[i].x, 0, outline[i].y), b(outline[next].x, 0, outline[next].y),
                c(foot[next].x, -depth, foot[next].y), d(foot[i].x, -depth, foot[i].y);
            // The outline may have either direction, but the faces must point outwards.
            for (const auto& [one, two, three] : {std::array{a, b, c}, {a, c, d}}) {
                const Vec3 normal = glm::cross(two - one, three - one);
                normal.y > 0 ? Triangle(one, two, three, color, Kind::Rough) : Triangle(three, two, one, color, Kind::Rough);
            }
        }
    }
    void Strip(const std::vector<Vec2>& line, float width, float height, const Color& color, Kind kind)
    {
        std::vector<Vec2> sides;
        for (std::size_t i = 0; i < line.size(); ++i) {
            const Vec2 along = glm::normalize(line[std::min(i + 1, line.size() - 1)] - line[i ? i - 1 : 0]);
            sides.push_back(Vec2(-along.y, along.x) * (width / 2));
        }
        const auto at = [&](std::size_t i, float side) {
            return Vec3(line[i].x + sides[i].x * side, height, line[i].y + sides[i].y * side);
        };
        for (std::size_t i = 0; i + 1 < line.size(); ++i) Quad(at(i, 1), at(i + 1, 1), at(i + 1, -1), at(i, -1), color, kind);
        for (const std::size_t end : {std::size_t{0}, line.size() - 1}) {
            std::vector<Vec2> round;
            for (int i = 0; i < 12; ++i)
                round.push_back(line[end] + Vec2(std::sin(kTurn * static_cast<float>(i) / 12),
                                                 std::cos(kTurn * static_cast<float>(i) / 12)) *
                                                (width / 2));
            Area(round, height, color, kind);
        }
    }
};

Color Own(const Color& color, const Color& usual) { return color == kWhite ? usual : color; }

std::vector<SolidFace> Build(const Renderer::Look& look, const Color& given)
{
    Builder build;
    const Vec3 size = look.size;
    const Vec2 half = Vec2(size.x, size.z) / 2.0f;
    const Color trim = Own(look.trim, kTiles);
    switch (look.form) {
    case Form::Box:
        build.Block({0, 0, 0}, size, Own(given, Color::Hex(0xA9A79C)));
        break;
    case Form::Ball:
        build.Ball({0, size.y / 2, 0}, size / 2.0f, 16, given);
        break;
    case Form::House: {
        const Color wall = Own(given, kPlaster);
        const Vec3 walls{size.x, size.y * 0.52f, size.z};
        build.Block({0, 0, 0}, walls, wall);
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.28f, 0.17f, 0.56f}}, kDoor, Kind::Plain);
        build.Openings({0, 0, 0}, walls, {{0.2f, 0.58f, 0.14f, 0.3f}, {0.8f, 0.58f, 0.14f, 0.3f}}, kWindow, Kind::Window);
        build.Taper({0, walls.y, 0}, half * 1.66f, half * 0.2f, size.y - walls.y, 4, trim, kTurn / 8);
        build.Block({size.x * 0.24f, walls.y, size.z * 0.12f}, {size.x * 0.11f, size.y * 0.46f, size.x * 0.11f},
                    kStone.Mixed(kBlack, 0.15f));
        break;
    }
    case Form::Hall: {
        const Color wall = Own(given, kPlaster);
        const Vec3 walls{size.x, size.y * 0.52f, size.z};
        build.Block({0, 0, 0}, walls, wall);
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.3f, 0.15f, 0.6f}}, kDoor, Kind::Plain);
        build.Openings({0, 0, 0}, walls,
                       {{0.13f, 0.58f, 0.08f, 0.38f},
                        {0.3f, 0.58f, 0.08f, 0.38f},
                        {0.7f, 0.58f, 0.08f, 0.38f},
                        {0.87f, 0.58f, 0.08f, 0.38f}},
                       kWindow, Kind::Window);
        build.Gable({0, walls.y, 0}, {size.x * 1.12f, size.y - walls.y, size.z * 1.22f}, trim, wall);
        break;
    }
    case Form::Tower: {
        const Color wall = Own(given, kStone);
        const float walls = size.y * 0.64f;
        build.Taper({0, 0, 0}, half * 0.86f, half * 0.76f, walls, 12, wall, 0, false);
        for (int i = 0; i < 4; ++i) { // slits, on four of the sides
            const float angle = kTurn * (static_cast<float>(i) + 0.5f / 3) / 4, out = 0.79f;
            const Vec3 middle(std::sin(angle) * half.x * out, walls * 0.72f, std::cos(angle) * half.y * out);
            const Vec3 aside = Vec3(std::cos(angle), 0, -std::sin(angle)) * (size.x * 0.055f), up(0, size.y * 0.045f, 0);
            build.Quad(middle + aside - up, middle + aside + up, middle - aside + up, middle - aside - up, kWindow,
                       Kind::Window);
        }
        build.Taper({0, walls, 0}, half * 0.8f, half, size.y * 0.03f, 12, wall.Mixed(kWhite, 0.15f), 0, false);
        build.Taper({0, walls + size.y * 0.03f, 0}, half, half, size.y * 0.045f, 12, wall.Mixed(kWhite, 0.15f));
        build.Taper({0, walls + size.y * 0.07f, 0}, half * 1.1f, half * 0.42f, size.y * 0.16f, 12, trim, 0, false);
        build.Taper({0, walls + size.y * 0.23f, 0}, half * 0.42f, Vec2(0), size.y * 0.13f, 12, trim);
        break;
    }
    case Form::Keep: {
        const Color wall = Own(given, kStone);
        const float merlon = std::min(size.y * 0.1f, std::min(size.x, size.z) * 0.1f);
        const Vec3 walls{size.x * 0.92f, size.y - merlon * 2, size.z * 0.92f};
        build.Block({0, 0, 0}, walls, wall);
        build.Block({0, 0, 0}, {size.x, size.y * 0.07f, size.z}, wall.Mixed(kBlack, 0.12f));
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.2f, 0.2f, 0.4f}}, kDoor, Kind::Plain);
        build.Openings({0, 0, 0}, walls, {{0.22f, 0.7f, 0.07f, 0.16f}, {0.5f, 0.7f, 0.07f, 0.16f}, {0.78f, 0.7f, 0.07f, 0.16f}},
                       kWindow, Kind::Window, false);
        build.Block({0, walls.y, 0}, {size.x, merlon, size.z}, Own(look.trim, wall.Mixed(kWhite, 0.15f)));
        build.Merlons({0, walls.y + merlon, 0}, {size.x, size.z}, merlon, Own(look.trim, wall.Mixed(kWhite, 0.15f)));
        break;
    }
    case Form::Wall: {
        const Color wall = Own(given, kStone);
        const float merlon = size.y * 0.16f;
        build.Block({0, 0, 0}, {size.x, size.y - merlon, size.z}, wall);
        build.Merlons({0, size.y - merlon, 0}, {size.x, size.z}, merlon, wall.Mixed(kWhite, 0.1f));
        break;
    }
    case Form::Drum:
        build.Taper({0, 0, 0}, half, half, size.y, 20, Own(given, kStone));
        break;
    case Form::Dome: {
        const Color wall = Own(given, kPlaster);
        const float drum = size.y * 0.42f;
        build.Taper({0, 0, 0}, half * 0.74f, half * 0.74f, drum, 16, wall.Mixed(kBlack, 0.25f), 0, false);
        for (int i = 0; i < 12; ++i) { // a ring of columns
            const float angle = kTurn * (static_cast<float>(i) + 0.5f) / 12;
            build.Taper({std::sin(angle) * half.x * 0.88f, 0, std::cos(angle) * half.y * 0.88f}, half * 0.065f, half * 0.055f,
                        drum, 6, wall, 0, false);
        }
        build.Taper({0, drum, 0}, half, half, size.y * 0.06f, 16, wall);
        const float foot = drum + size.y * 0.06f, cap = size.y * 0.44f;
        build.Bowl({0, foot, 0}, half,
                   {{0.86f, 0}, {0.84f, cap * 0.28f}, {0.72f, cap * 0.56f}, {0.5f, cap * 0.8f}, {0.22f, cap * 0.96f}, {0, cap}},
                   16, trim);
        build.Taper({0, foot + cap * 0.94f, 0}, half * 0.08f, half * 0.08f, size.y * 0.06f, 8, kPlaster);
        build.Taper({0, foot + cap * 0.94f + size.y * 0.06f, 0}, half * 0.11f, Vec2(0), size.y * 0.09f, 8, kGold);
        break;
    }
    case Form::Tent: {
        const Color cloth = Own(given, kPlaster);
        build.Taper({0, 0, 0}, half * 0.8f, half * 0.92f, size.y * 0.42f, 12, cloth, 0, false);
        build.Taper({0, size.y * 0.42f, 0}, half * 1.08f, half * 0.4f, size.y * 0.32f, 12, trim, 0, false);
        build.Taper({0, size.y * 0.74f, 0}, half * 0.4f, Vec2(0), size.y * 0.26f, 12, trim);
        for (std::size_t i = 0; i < build.faces.size(); ++i) // in stripes
            build.faces[i].color = (i % 2 == 0) != (i < 12) ? cloth : trim;
        build.Ball({0, size.y * 1.01f, 0}, Vec3(size.x * 0.035f), 6, kGold);
        break;
    }
    case Form::Rock: {
        const Color stone = Own(given, Color::Hex(0x8D8A84));
        build.Taper({0, 0, 0}, half, half * 0.82f, size.y * 0.4f, 9, stone, 0.3f, false);
        const Color top = Own(look.trim, stone.Mixed(kWhite, 0.12f));
        build.Taper({0, size.y * 0.4f, 0}, half * 0.82f, half * 0.6f, size.y * 0.2f, 9, stone, 0.3f, false);
        build.Taper({0, size.y * 0.6f, 0}, half * 0.6f, half * 0.38f, size.y * 0.2f, 9, look.trim == kWhite ? stone : top, 0.3f,
                    false);
        build.Taper({0, size.y * 0.8f, 0}, half * 0.38f, Vec2(0), size.y * 0.2f, 9, top, 0.3f);
        // Moves each corner a little for a natural look. All faces move it in the same way.
        for (SolidFace& face : build.faces)
            for (Vec3& corner : face.corners) {
                const int place = static_cast<int>(std::lround(corner.x * 40)) * 31 +
                                  static_cast<int>(std::lround(corner.z * 40)) * 17 +
                                  static_cast<int>(std::lround(corner.y * 40));
                const float out = 0.8f + 0.4f * Chance(place);
                corner = {corner.x * out, corner.y * (0.85f + 0.3f * Chance(place, 1)), corner.z * out};
            }
        // After that, four corners are no longer in a plane.
        for (std::size_t i = 0, count = build.faces.size(); i < count; ++i) {
            SolidFace& face = build.faces[i];
            if (face.count < 4) continue;
            const auto [a, b, c, d] = face.corners;
            const Color color = face.color;
            face = {{a, b, c, c}, 3, color};
            build.Triangle(a, c, d, color);
        }
        break;
    }
    case Form::Crystal: {
        const Color gem = Own(given, Color::Hex(0x6FC3F0));
        build.Taper({0, 0, 0}, half * 0.6f, half, size.y * 0.6f, 6, gem, 0.2f, false);
        build.Taper({0, size.y * 0.6f, 0}, half, Vec2(0), size.y * 0.4f, 6, gem.Mixed(kWhite, 0.35f), 0.2f);
        break;
    }
    case Form::Ruin: {
        const Color stone = Own(given, Color::Hex(0x9A9586));
        const float thick = std::min(size.x, size.z) * 0.1f;
        // Walls that become lower from one end to the other.
        const auto wall = [&](Vec3 from, Vec3 step, int count, Vec3 block, int seed) {
            for (int i = 0; i < count; ++i) {
                const float share = static_cast<float>(i) / static_cast<float>(count);
                const float height = size.y * (1 - 0.75f * share) * (0.75f + 0.4f * Chance(i, seed));
                build.Block(from + step * static_cast<float>(i), {block.x, height, block.z},
                            stone.Mixed(kBlack, 0.12f * Chance(i, seed + 1)));
            }
        };
        constexpr int kBlocks = 7;
        const Vec2 block = Vec2(size.x, size.z) / static_cast<float>(kBlocks);
        const Vec3 corner(-half.x + block.x / 2, 0, half.y - thick);
        wall(corner, {block.x, 0, 0}, kBlocks, {block.x, 0, thick * 1.4f}, 3);
        wall({-half.x + thick, 0, half.y - block.y / 2}, {0, 0, -block.y}, kBlocks, {thick * 1.4f, 0, block.y}, 5);
        for (int i = 0; i < 3; ++i) { // remains of columns
            const float high = size.y * (0.25f + 0.45f * Chance(i, 9));
            const Vec3 foot(half.x * (-0.2f + 0.45f * static_cast<float>(i)), 0, -half.y * 0.15f);
            build.Taper(foot, Vec2(thick), Vec2(thick * 0.9f), high, 8, stone.Mixed(kWhite, 0.15f));
        }
        for (int i = 0; i < 7; ++i)
            build.Block({half.x * (Chance(i, 11) * 1.7f - 0.85f), 0, -half.y * (0.3f + 0.6f * Chance(i, 12))},
                        Vec3(1, 0.7f, 1) * (size.x * (0.04f + 0.06f * Chance(i, 13))), stone);
        break;
    }
    case Form::Banner: {
        const Color cloth = Own(look.trim, Color::Hex(0xC23B3B));
        const float pole = std::max(size.x * 0.03f, size.y * 0.02f), width = size.y * 0.5f, high = size.y * 0.3f;
        build.Taper({0, 0, 0}, Vec2(pole), Vec2(pole * 0.8f), size.y, 6, kWood);
        build.Ball({0, size.y, 0}, Vec3(pole * 2), 6, kGold);
        constexpr int kPieces = 6; // waves of the flag, which becomes narrower towards its end
        const auto at = [&](int i, float side) {
            const float share = static_cast<float>(i) / kPieces;
            return Vec3(share * width,
                        size.y * 0.95f - high / 2 + side * high * 0.5f * (1 - share * 0.55f) +
                            std::sin(share * 7) * high * 0.07f,
                        std::sin(share * 6) * high * 0.2f * share);
        };
        for (int i = 0; i < kPieces; ++i)
            for (const auto& [a, b, c] :
                 {std::array{at(i, -1), at(i, 1), at(i + 1, 1)}, {at(i, -1), at(i + 1, 1), at(i + 1, -1)}}) {
                build.Triangle(a, b, c, cloth);
                build.Triangle(c, b, a, cloth);
            }
        break;
    }
    case Form::Tree: {
        const Color leaves = Own(given, Color::Hex(0x3F7A43));
        build.Taper({0, 0, 0}, half * 0.16f, half * 0.1f, size.y * 0.3f, 6, kWood, 0, false);
        for (int i = 0; i < 4; ++i) {
            const float level = static_cast<float>(i);
            build.Taper({0, size.y * (0.16f + 0.19f * level), 0}, half * (1 - 0.2f * level), Vec2(0),
                        size.y * (0.36f - 0.025f * level), 8, leaves.Mixed(kWhite, 0.05f * level), level);
        }
        break;
    }
    case Form::Oak: {
        const Color leaves = Own(given, Color::Hex(0x5F9440));
        build.Taper({0, 0, 0}, half * 0.16f, half * 0.11f, size.y * 0.45f, 6, kWood, 0, false);
        const auto crown = [&](float x, float y, float z, float radius, const Color& color) {
            build.Ball({x * half.x, y * size.y, z * half.y}, Vec3(half.x, size.y * 0.42f, half.y) * radius, 8, color, x * 5);
        };
        crown(-0.3f, 0.5f, 0.1f, 0.66f, leaves.Mixed(kBlack, 0.06f));
        crown(0.34f, 0.52f, -0.1f, 0.62f, leaves);
        crown(0.02f, 0.56f, -0.36f, 0.58f, leaves.Mixed(kBlack, 0.03f));
        crown(0, 0.72f, 0.05f, 0.68f, leaves.Mixed(kWhite, 0.06f));
        break;
    }
    case Form::Ground:
        build.Area({-half, {-half.x, half.y}, half, {half.x, -half.y}}, 0, Own(given, kGrass), Kind::Rough);
        break;
    case Form::Disc: {
        std::vector<Vec2> round;
        for (int i = 0; i < 32; ++i)
            round.push_back(half *
                            Vec2(std::sin(kTurn * static_cast<float>(i) / 32), std::cos(kTurn * static_cast<float>(i) / 32)));
        build.Area(round, 0, Own(given, kGrass), Kind::Rough);
        break;
    }
    case Form::Way:
        if (look.outline.size() < 2) break;
        if (look.trim != kWhite)
            build.Strip(Smooth(look.outline, false), size.x * 1.16f + 0.5f, -0.05f, look.trim, Kind::Rough);
        build.Strip(Smooth(look.outline, false), size.x, 0, Own(given, Color::Hex(0xD9C596)), Kind::Rough);
        break;
    case Form::Land:
    case Form::Water: {
        if (look.outline.size() < 3) break;
        const std::vector<Vec2> outline = Smooth(look.outline, true);
        if (size.y > 0) build.Cliff(outline, size.y, Own(look.trim, Color::Hex(0x8D7F6C)));
        if (size.y <= 0 && look.trim != kWhite) build.Area(Grown(outline, size.x), -0.05f, look.trim, Kind::Rough);
        const bool isWater = look.form == Form::Water;
        build.Area(outline, 0, Own(given, isWater ? Color::Hex(0x3F86B5) : kGrass), isWater ? Kind::Water : Kind::Rough);
        break;
    }
    case Form::Nothing:
    case Form::Figure:
        break;
    }
    // Surfaces with a visible material.
    const auto isOf = [&](std::initializer_list<Form> forms) { return Contains(forms, look.form); };
    const bool isHouse = isOf({Form::House, Form::Hall});
    if (isHouse || isOf({Form::Tower, Form::Keep, Form::Wall, Form::Rock, Form::Ruin, Form::Drum}))
        for (SolidFace& face : build.faces)
            if (face.kind == Kind::Plain)
                face.kind = look.form == Form::Rock || (isHouse && face.color != trim) ? Kind::Rough : Kind::Masonry;
    return build.faces;
}
} // namespace

std::shared_ptr<const Solid> SolidOf(const Renderer::Look& look, const Color& color)
{
    // A scene has few different solids, and each is drawn many times.
    struct Kept
    {
        Renderer::Look look;
        Color color;
        std::shared_ptr<const Solid> solid;
    };
    static std::vector<Kept> all;
    for (const Kept& kept : all)
        if (kept.look.form == look.form && kept.look.size == look.size && kept.color == color && kept.look.trim == look.trim &&
            kept.look.outline == look.outline)
            return kept.solid;
    if (all.size() > 300) all.clear();
    const auto solid = std::make_shared<Solid>(Build(look, color));
    if (!solid->faces.empty()) {
        Vec3 low = solid->faces[0].corners[0], high = low;
        for (const SolidFace& face : solid->faces)
            for (const Vec3& corner : std::span(face.corners).first(static_cast<std::size_t>(face.count))) {
                low = glm::min(low, corner);
                high = glm::max(high, corner);
            }
        solid->bounds = {(low + high) / 2.0f, high - low};
    }
    all.push_back({look, color, solid});
    return solid;
}

} // namespace kelmor
