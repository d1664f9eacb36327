#include "engine/draw/Solids.h"

#include <cmath>

namespace kelmor
{
namespace
{
using Form = Renderer::Form;

constexpr Color kStone = Color::Hex(0xC9BFA8), kPlaster = Color::Hex(0xE6D8B8), kTiles = Color::Hex(0xB4553A),
                kWindow = Color::Hex(0xFFDB8A), kDoor = Color::Hex(0x5B3B26);

class Builder
{
public:
    std::vector<SolidPart> parts;

    // A solid between a lower and an upper outline of as many corners; an upper size of 0 makes a point.
    void Taper(int storey, Vec3 foot, Vec2 low, Vec2 high, float height, int sides, const Color& color, float turn = 0,
               bool hasTop = true)
    {
        SolidPart& part = Begin(storey, foot + Vec3(0, height / 2, 0));
        const auto corner = [&](int i, const Vec2& size, float y) {
            const float angle = turn + 6.2831853f * static_cast<float>(i) / static_cast<float>(sides);
            return foot + Vec3(std::sin(angle) * size.x, y, std::cos(angle) * size.y);
        };
        const bool isPoint = high == Vec2(0);
        for (int i = 0; i < sides; ++i) {
            SolidFace face{{corner(i + 1, low, 0), corner(i + 1, high, height), corner(i, high, height), corner(i, low, 0)},
                           isPoint ? 3 : 4,
                           color};
            if (isPoint) face.corners[2] = face.corners[3];
            part.faces.push_back(face);
        }
        if (isPoint || !hasTop) return;
        // The lid, in pieces of four corners that share the first one.
        for (int i = 1; i + 1 < sides; i += 2)
            part.faces.push_back({{corner(0, high, height), corner(i, high, height), corner(i + 1, high, height),
                                   corner(std::min(i + 2, sides - 1), high, height)},
                                  4,
                                  color.Mixed(kWhite, 0.08f)});
    }
    void Block(int storey, Vec3 foot, Vec3 size, const Color& color)
    {
        const Vec2 half = Vec2(size.x, size.z) * 0.70710678f;
        Taper(storey, foot, half, half, size.y, 4, color, 0.78539816f);
    }

    // On the four sides of the latest block. Each opening is told by its middle and size as shares of the wall.
    void Openings(Vec3 foot, Vec3 size, std::initializer_list<Vec4> openings, const Color& color, bool isLit)
    {
        constexpr float kOut = 0.02f; // before the wall
        const float x = size.x / 2 + kOut, z = size.z / 2 + kOut;
        for (const Vec4& one : openings) {
            const float low = size.y * (one.y - one.w / 2), high = size.y * (one.y + one.w / 2);
            const auto along = [&](float share, float length) { return (share - 0.5f) * length; };
            const float left = one.x - one.z / 2, right = one.x + one.z / 2;
            const auto add = [&](Vec3 a, Vec3 b) { // from left to right as seen from outside
                parts.back().faces.push_back({{foot + a + Vec3(0, low, 0), foot + a + Vec3(0, high, 0),
                                               foot + b + Vec3(0, high, 0), foot + b + Vec3(0, low, 0)},
                                              4,
                                              color,
                                              isLit});
            };
            add({along(left, size.x), 0, -z}, {along(right, size.x), 0, -z});
            add({-along(left, size.x), 0, z}, {-along(right, size.x), 0, z});
            add({-x, 0, -along(left, size.z)}, {-x, 0, -along(right, size.z)});
            add({x, 0, along(left, size.z)}, {x, 0, along(right, size.z)});
        }
    }

    void Merlons(int storey, Vec3 foot, Vec2 size, float height, const Color& color)
    {
        const float step = std::max(height * 2.2f, std::max(size.x, size.y) / 7);
        const auto row = [&](float length, auto place) {
            const int count = std::max(1, static_cast<int>(std::lround(length / step)));
            for (int i = 0; i <= count; ++i) {
                const float at = (static_cast<float>(i) / static_cast<float>(count) - 0.5f) * length;
                Block(storey, foot + place(at), {height * 1.1f, height, height * 1.1f}, color);
            }
        };
        const Vec2 half = size / 2.0f - height * 0.5f;
        row(half.x * 2, [&](float at) { return Vec3(at, 0, -half.y); });
        row(half.x * 2, [&](float at) { return Vec3(at, 0, half.y); });
        if (half.y <= height) return;
        row(half.y * 2 - step * 2, [&](float at) { return Vec3(-half.x, 0, at); });
        row(half.y * 2 - step * 2, [&](float at) { return Vec3(half.x, 0, at); });
    }

    void Gable(int storey, Vec3 foot, Vec3 size, const Color& roof, const Color& wall)
    {
        SolidPart& part = Begin(storey, foot + Vec3(0, size.y / 2, 0));
        const float x = size.x / 2, z = size.z / 2, y = size.y;
        const auto at = [&](float px, float py, float pz) { return foot + Vec3(px, py, pz); };
        part.faces.push_back({{at(-x, 0, -z), at(-x, y, 0), at(x, y, 0), at(x, 0, -z)}, 4, roof});
        part.faces.push_back({{at(x, 0, z), at(x, y, 0), at(-x, y, 0), at(-x, 0, z)}, 4, roof});
        part.faces.push_back({{at(-x, 0, z), at(-x, y, 0), at(-x, 0, -z), at(-x, 0, -z)}, 3, wall});
        part.faces.push_back({{at(x, 0, -z), at(x, y, 0), at(x, 0, z), at(x, 0, z)}, 3, wall});
    }

    SolidPart& Begin(int storey, const Vec3& center)
    {
        parts.push_back({storey, center, {}});
        return parts.back();
    }
};

Color Own(const Color& color, const Color& usual) { return color == kWhite ? usual : color; }

std::vector<SolidPart> Build(const Renderer::Look& look, const Color& given)
{
    Builder build;
    const Vec3 size = look.size;
    const Vec2 half = Vec2(size.x, size.z) / 2.0f;
    const Color trim = Own(look.trim, kTiles);
    switch (look.form) {
    case Form::Box:
        build.Block(0, {0, 0, 0}, size, Own(given, Color::Hex(0xA9A79C)));
        break;
    case Form::House: {
        const Color wall = Own(given, kPlaster);
        const Vec3 walls{size.x, size.y * 0.58f, size.z};
        build.Block(0, {0, 0, 0}, walls, wall);
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.27f, 0.2f, 0.54f}}, kDoor, false);
        build.Openings({0, 0, 0}, walls, {{0.2f, 0.6f, 0.15f, 0.3f}, {0.8f, 0.6f, 0.15f, 0.3f}}, kWindow, true);
        build.Taper(1, {0, walls.y, 0}, half * 1.62f, Vec2(0), size.y - walls.y, 4, trim, 0.78539816f);
        break;
    }
    case Form::Hall: {
        const Color wall = Own(given, kPlaster);
        const Vec3 walls{size.x, size.y * 0.55f, size.z};
        build.Block(0, {0, 0, 0}, walls, wall);
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.3f, 0.16f, 0.6f}}, kDoor, false);
        build.Openings({0, 0, 0}, walls,
                       {{0.14f, 0.58f, 0.09f, 0.4f},
                        {0.31f, 0.58f, 0.09f, 0.4f},
                        {0.69f, 0.58f, 0.09f, 0.4f},
                        {0.86f, 0.58f, 0.09f, 0.4f}},
                       kWindow, true);
        build.Gable(1, {0, walls.y, 0}, {size.x * 1.08f, size.y - walls.y, size.z * 1.2f}, trim, wall);
        break;
    }
    case Form::Tower: {
        const Color wall = Own(given, kStone);
        const float walls = size.y * 0.64f;
        build.Taper(0, {0, 0, 0}, half * 0.84f, half * 0.76f, walls, 10, wall, 0, false);
        build.Taper(1, {0, walls, 0}, half * 0.92f, half * 0.92f, size.y * 0.07f, 10, wall.Mixed(kWhite, 0.15f), 0, false);
        build.Taper(2, {0, walls + size.y * 0.07f, 0}, half * 1.08f, Vec2(0), size.y * 0.29f, 10, trim);
        break;
    }
    case Form::Keep: {
        const Color wall = Own(given, kStone);
        const float merlon = std::min(size.y * 0.1f, std::min(size.x, size.z) * 0.12f);
        const Vec3 walls{size.x * 0.92f, size.y - merlon * 2, size.z * 0.92f};
        build.Block(0, {0, 0, 0}, walls, wall);
        build.Openings({0, 0, 0}, walls, {{0.5f, 0.2f, 0.22f, 0.4f}}, kDoor, false);
        build.Openings({0, 0, 0}, walls, {{0.25f, 0.7f, 0.1f, 0.16f}, {0.5f, 0.7f, 0.1f, 0.16f}, {0.75f, 0.7f, 0.1f, 0.16f}},
                       kWindow, true);
        build.Block(1, {0, walls.y, 0}, {size.x, merlon, size.z}, Own(look.trim, wall.Mixed(kWhite, 0.2f)));
        build.Merlons(2, {0, walls.y + merlon, 0}, {size.x, size.z}, merlon, Own(look.trim, wall.Mixed(kWhite, 0.12f)));
        break;
    }
    case Form::Wall: {
        const Color wall = Own(given, kStone);
        const float merlon = size.y * 0.16f;
        build.Block(0, {0, 0, 0}, {size.x, size.y - merlon, size.z}, wall);
        build.Merlons(1, {0, size.y - merlon, 0}, {size.x, size.z}, merlon, wall.Mixed(kWhite, 0.1f));
        break;
    }
    case Form::Dome: {
        const Color wall = Own(given, kPlaster);
        const float drum = size.y * 0.4f, cap = size.y * 0.52f;
        build.Taper(0, {0, 0, 0}, half * 0.94f, half * 0.94f, drum, 12, wall, 0, false);
        build.Taper(1, {0, drum, 0}, half, half, size.y * 0.05f, 12, wall.Mixed(kWhite, 0.25f), 0, false);
        const std::array<Vec2, 4> bow{Vec2(0.9f, 0), {0.78f, 0.5f}, {0.45f, 0.86f}, {0, 1}};
        for (std::size_t i = 0; i + 1 < bow.size(); ++i)
            build.Taper(2 + static_cast<int>(i), {0, drum + size.y * 0.05f + cap * bow[i].y, 0}, half * bow[i].x,
                        half * bow[i + 1].x, cap * (bow[i + 1].y - bow[i].y), 12, trim, 0, false);
        build.Taper(6, {0, size.y * 0.95f, 0}, half * 0.05f, Vec2(0), size.y * 0.14f, 4, Color::Hex(0xE9B949));
        break;
    }
    case Form::Tent: {
        const Color cloth = Own(given, kPlaster);
        build.Taper(0, {0, 0, 0}, half * 0.8f, half * 0.95f, size.y * 0.45f, 8, cloth, 0, false);
        build.Taper(1, {0, size.y * 0.45f, 0}, half * 1.1f, Vec2(0), size.y * 0.55f, 8, trim);
        for (SolidPart& part : build.parts) // in stripes
            for (std::size_t i = 0; i < part.faces.size(); i += 2) part.faces[i].color = part.storey ? cloth : trim;
        break;
    }
    case Form::Rock: {
        const Color stone = Own(given, Color::Hex(0x8D8A84));
        build.Taper(0, {0, 0, 0}, half, half * 0.78f, size.y * 0.45f, 7, stone, 0.3f, false);
        build.Taper(1, {0, size.y * 0.45f, 0}, half * 0.78f, half * 0.4f, size.y * 0.4f, 7, stone.Mixed(kWhite, 0.08f), 0.3f);
        build.Taper(2, {0, size.y * 0.85f, 0}, half * 0.4f, Vec2(0), size.y * 0.15f, 7, stone.Mixed(kWhite, 0.2f), 0.3f);
        break;
    }
    case Form::Crystal: {
        const Color gem = Own(given, Color::Hex(0x6FC3F0));
        build.Taper(0, {0, 0, 0}, half * 0.6f, half, size.y * 0.6f, 5, gem, 0.2f, false);
        build.Taper(1, {0, size.y * 0.6f, 0}, half, Vec2(0), size.y * 0.4f, 5, gem.Mixed(kWhite, 0.35f), 0.2f);
        break;
    }
    case Form::Ruin: {
        const Color stone = Own(given, Color::Hex(0x8C8878));
        const float thick = std::min(size.x, size.z) * 0.16f;
        build.Block(0, {0, 0, half.y - thick}, {size.x * 0.9f, size.y * 0.62f, thick}, stone);
        build.Block(0, {-half.x + thick, 0, 0}, {thick, size.y * 0.85f, size.z * 0.7f}, stone.Mixed(kBlack, 0.08f));
        build.Block(0, {half.x - thick, 0, half.y * 0.35f}, {thick, size.y * 0.4f, size.z * 0.5f}, stone);
        build.Block(0, {half.x * 0.3f, 0, -half.y * 0.6f}, {size.x * 0.24f, size.y * 0.16f, size.z * 0.2f}, stone);
        build.Block(0, {-half.x * 0.25f, 0, -half.y * 0.35f}, {size.x * 0.18f, size.y * 0.1f, size.z * 0.16f},
                    stone.Mixed(kWhite, 0.12f));
        build.Taper(0, {half.x * 0.15f, 0, half.y * 0.1f}, half * 0.16f, half * 0.14f, size.y * 0.7f, 8,
                    stone.Mixed(kWhite, 0.1f));
        break;
    }
    default:
        break;
    }
    return build.parts;
}
} // namespace

const std::vector<SolidPart>& PartsOf(const Renderer::Look& look, const Color& color)
{
    // A scene has few different ones, each drawn again and again.
    struct Kept
    {
        Renderer::Look look;
        Color color;
        std::vector<SolidPart> parts;
    };
    static std::vector<std::unique_ptr<Kept>> all;
    for (const auto& kept : all)
        if (kept->look.form == look.form && kept->look.size == look.size && kept->color == color &&
            kept->look.trim == look.trim)
            return kept->parts;
    if (all.size() > 300) all.clear();
    all.push_back(std::make_unique<Kept>(Kept{look, color, Build(look, color)}));
    return all.back()->parts;
}

} // namespace kelmor
