#include "engine/draw/Landscape.h"

#include "engine/draw/Canvas.h"

#include <array>
#include <cmath>
#include <cstdint>

namespace kelmor
{
namespace
{
struct Hour
{
    std::string_view word;
    Color top, middle, horizon, ground;
    bool isNight;
};
constexpr std::array kHours{
    Hour{"dusk", Color::Hex(0x1A1F45), Color::Hex(0x71406F), Color::Hex(0xF3A862), Color::Hex(0x150F22), false},
    Hour{"dawn", Color::Hex(0x23406C), Color::Hex(0x86A4C4), Color::Hex(0xFBDDB0), Color::Hex(0x14202E), false},
    Hour{"night", Color::Hex(0x070D24), Color::Hex(0x17305E), Color::Hex(0x5B86B9), Color::Hex(0x060B18), true},
    Hour{"autumn", Color::Hex(0x35284A), Color::Hex(0xAA5440), Color::Hex(0xF8CB7A), Color::Hex(0x1D110F), false},
    Hour{"winter", Color::Hex(0x27456A), Color::Hex(0x86AECB), Color::Hex(0xE6F0F4), Color::Hex(0x12202E), false},
};

// Random numbers that depend only on the name, on every machine.
class Dice
{
public:
    explicit Dice(std::string_view name)
    {
        for (const char letter : name) m_state = (m_state ^ static_cast<unsigned char>(letter)) * 16777619u;
    }
    float Next() // 0 to 1
    {
        m_state = m_state * 1664525u + 1013904223u;
        return static_cast<float>(m_state >> 8) / static_cast<float>(1u << 24);
    }
    float Next(float low, float high) { return low + (high - low) * Next(); }

private:
    std::uint32_t m_state = 2166136261u;
};

// Returns the outline of mountains: large waves with smaller ones. It consists of heights from left to right, as fractions.
std::array<float, 97> Ridge(Dice& dice, float height, float roughness)
{
    std::array<float, 97> ridge{};
    for (float size = 1, waves = 1.6f; size > 0.04f; size *= 0.5f, waves *= 2.1f) {
        const float phase = dice.Next(0, 6.28f);
        for (std::size_t i = 0; i < ridge.size(); ++i) {
            const float at = phase + static_cast<float>(i) / static_cast<float>(ridge.size() - 1) * waves * 6.28f;
            ridge[i] += size * (1 - 2 * std::abs(std::sin(at / 2))) * roughness; // with sharp edges like rock
        }
    }
    for (float& point : ridge) point = height + point * 0.16f;
    return ridge;
}

class Land
{
public:
    Land(Canvas& canvas, std::string_view name, const Rect& to)
        : m_canvas(canvas), m_to(to), m_dice(name), m_hour(HourOf(name)), m_isRaid(name.find("raid") != name.npos)
    {}

    void Paint()
    {
        Sky();
        constexpr int kLayers = 4;
        const int castleOn = m_dice.Next() < 0.5f ? 1 : 2;
        for (int layer = 0; layer < kLayers; ++layer) {
            const float near = static_cast<float>(layer) / (kLayers - 1);
            const auto ridge = Ridge(m_dice, 0.56f - 0.15f * static_cast<float>(layer), 1 - 0.55f * near);
            const Color color = m_hour.horizon.Mixed(m_hour.middle, 0.55f).Mixed(m_hour.ground, 0.25f + 0.72f * near);
            if (layer == castleOn) Castle(ridge, color);
            Mountains(ridge, color);
            if (m_isRaid && layer == 0) Torches(ridge);
            if (layer == kLayers - 1)
                Pines(ridge, color);
            else
                Mist(0.50f - 0.15f * static_cast<float>(layer));
        }
    }

private:
    Hour HourOf(std::string_view name)
    {
        for (const Hour& hour : kHours)
            if (name.find(hour.word) != name.npos) return hour;
        return kHours[static_cast<std::size_t>(m_dice.Next() * kHours.size())];
    }
    Vec2 At(float x, float height) const { return {m_to.x + m_to.width * x, m_to.Bottom() - m_to.height * height}; }

    void Sky()
    {
        m_canvas.Fill(m_to, Paint::Down({m_hour.top, m_hour.middle, m_hour.horizon, m_hour.horizon}));
        if (m_hour.isNight)
            for (int i = 0; i < 130; ++i) {
                const float size = m_to.height * m_dice.Next(0.0008f, 0.0028f);
                const Vec2 place = At(m_dice.Next(), m_dice.Next(0.55f, 1));
                m_canvas.Fill(Shape::Oval(Rect::Around(place, Vec2(2 * size))), kWhite.WithAlpha(m_dice.Next(0.25f, 0.9f)));
            }
        const Vec2 sun = At(m_dice.Next(0.2f, 0.8f), m_hour.isNight ? 0.82f : 0.62f);
        const Color light = m_hour.horizon.Mixed(kWhite, 0.6f);
        m_canvas.Fill(Shape::Oval(Rect::Around(sun, Vec2(m_to.height * 1.3f))),
                      Paint::Outwards({light.WithAlpha(0.5f), light.WithAlpha(0.12f), light.WithAlpha(0)}));
        m_canvas.Fill(Shape::Oval(Rect::Around(sun, Vec2(m_to.height * 0.1f))), light);
    }

    void Mountains(const std::array<float, 97>& ridge, const Color& color)
    {
        Shape shape;
        shape.From(At(0, 0));
        for (std::size_t i = 0; i < ridge.size(); ++i)
            shape.To(At(static_cast<float>(i) / static_cast<float>(ridge.size() - 1), ridge[i]));
        shape.To(At(1, 0)).Close();
        m_canvas.Fill(shape, Paint::Down({color.Mixed(m_hour.horizon, 0.18f), color, color.Mixed(m_hour.ground, 0.4f)}));
    }

    void Mist(float height)
    {
        const Color mist = m_hour.horizon.Mixed(kWhite, 0.25f);
        const Vec2 top = At(0, height);
        m_canvas.Fill(Rect{m_to.x, top.y, m_to.width, m_to.height * 0.2f},
                      Paint::Down({mist.WithAlpha(0), mist.WithAlpha(0.3f), mist.WithAlpha(0)}));
    }

    void Castle(const std::array<float, 97>& ridge, const Color& ground)
    {
        const std::size_t place = 22 + static_cast<std::size_t>(m_dice.Next() * 50);
        const Color stone = ground.Mixed(m_hour.ground, 0.35f);
        const Vec2 foot = At(static_cast<float>(place) / 96, ridge[place] - 0.03f);
        const float unit = m_to.height * 0.011f;
        if (m_isRaid) {
            Glow(foot - Vec2(0, 12 * unit), 46 * unit, 0.75f);
            for (const float x : {-12.0f, 5.0f, 13.0f}) Smoke(foot + Vec2(x, -14) * unit, unit);
        }
        const auto box = [&](float x, float width, float height) {
            const Rect wall{foot.x + x * unit, foot.y - height * unit, width * unit, (height + 12) * unit};
            m_canvas.Fill(wall, Paint::Down({stone.Mixed(m_hour.horizon, 0.2f), stone}));
            return wall;
        };
        const auto window = [&](float x, float y) {
            m_canvas.Fill(Rect{foot.x + x * unit, foot.y - y * unit, unit * 0.55f, unit * 1.1f}, Color::Hex(0xFFD98A));
        };
        const auto merlons = [&](const Rect& wall) {
            for (float x = wall.x; x < wall.Right() - unit * 0.4f; x += unit * 1.3f)
                m_canvas.Fill(Rect{x, wall.y - unit * 0.8f, unit * 0.7f, unit}, stone);
        };
        merlons(box(-13, 26, 7));
        for (const auto& [x, width, height] :
             {std::array{-15.0f, 5.0f, 12.0f}, {10.0f, 5.0f, 13.0f}, {-6.0f, 4.0f, 17.0f}, {1.0f, 5.5f, 22.0f}}) {
            const Rect tower = box(x, width, height);
            merlons({tower.x - unit * 0.5f, tower.y, tower.width + unit, 0});
            const float roof = width * 1.35f * unit;
            m_canvas.Fill(Shape::Polygon({{tower.x - unit * 0.3f, tower.y - unit * 0.3f},
                                          {tower.Center().x, tower.y - roof},
                                          {tower.Right() + unit * 0.3f, tower.y - unit * 0.3f}}),
                          stone.Mixed(Color::Hex(0x5A2230), 0.45f));
            const Vec2 top{tower.Center().x, tower.y - roof};
            Flag(top, unit, stone, m_isRaid);
            window(x + width * 0.3f, height - 2.5f);
            window(x + width * 0.62f, height * 0.55f);
        }
        if (!m_isRaid) return;
        for (const auto& [x, y, size] : {std::array{-13.0f, 13.0f, 5.0f},
                                         {-10.5f, 12.0f, 3.5f},
                                         {-1.5f, 7.5f, 4.0f},
                                         {1.5f, 22.0f, 4.5f},
                                         {5.0f, 23.0f, 6.0f},
                                         {8.5f, 7.5f, 5.0f},
                                         {12.5f, 14.0f, 5.5f}})
            Flame(foot + Vec2(x, -y) * unit, size * unit);
    }

    // A fallen one hangs from its broken pole.
    void Flag(const Vec2& top, float unit, const Color& stone, bool hasFallen)
    {
        const Vec2 end = hasFallen ? Vec2(-2.2f, 1.2f) * unit : Vec2(0, -2.6f) * unit;
        const Vec2 edge = hasFallen ? Vec2(-1, 0.4f) * unit : Vec2(0, -1.2f) * unit;
        const Vec2 tip = hasFallen ? Vec2(-2, 3.8f) * unit : Vec2(2.6f, -1.9f) * unit;
        m_canvas.Fill(Shape::Polygon({top + end, top + tip, top + edge}), Color::Hex(0xD9A23C));
        m_canvas.Outline(Shape().From(top + Vec2(0, unit * 0.4f)).To(top + end), stone, unit * 0.22f);
    }

    void Glow(const Vec2& middle, float size, float strength)
    {
        const Color fire = Color::Hex(0xFF7A2A);
        m_canvas.Fill(Shape::Oval(Rect::Around(middle, Vec2(size))),
                      Paint::Outwards({fire.WithAlpha(strength), fire.WithAlpha(strength * 0.3f), fire.WithAlpha(0)}));
    }

    void Flame(const Vec2& foot, float height)
    {
        const auto tongue = [&](float share, const Color& color) {
            const Vec2 size(height * 0.34f * share, height * share);
            m_canvas.Fill(Shape::Polygon({foot + size * Vec2(-1, -0.3f), foot + size * Vec2(-0.5f, -0.65f),
                                          foot + size * Vec2(-0.35f, -0.45f), foot + size * Vec2(0.15f, -1),
                                          foot + size * Vec2(0.6f, -0.5f), foot + size * Vec2(1, -0.25f),
                                          foot + size * Vec2(0.5f, 0), foot + size * Vec2(-0.6f, 0)}),
                          color);
        };
        Glow(foot - Vec2(0, height * 0.4f), height * 2.6f, 0.5f);
        tongue(1, Color::Hex(0xF0591F));
        tongue(0.68f, Color::Hex(0xFFA53A));
        tongue(0.36f, Color::Hex(0xFFE58A));
    }

    void Smoke(const Vec2& foot, float unit)
    {
        constexpr int kPuffs = 12;
        for (int i = 0; i < kPuffs; ++i) {
            const float rise = static_cast<float>(i);
            const Vec2 middle = foot + Vec2(0.22f * rise * rise + m_dice.Next(-1, 1), -3.6f * rise) * unit;
            const Color smoke = Color::Hex(0x1B1A26);
            const float thick = 0.8f * (1 - rise / kPuffs);
            m_canvas.Fill(Shape::Oval(Rect::Around(middle, Vec2((5.5f + 1.6f * rise) * unit))),
                          Paint::Outwards({smoke.WithAlpha(thick), smoke.WithAlpha(thick * 0.7f), smoke.WithAlpha(0)}));
        }
    }

    // Attackers carry them over the mountains.
    void Torches(const std::array<float, 97>& ridge)
    {
        for (std::size_t i = 4; i < ridge.size(); i += 2 + static_cast<std::size_t>(m_dice.Next() * 4)) {
            const Vec2 place = At(static_cast<float>(i) / 96, ridge[i] - m_dice.Next(0.005f, 0.05f));
            Glow(place, m_to.height * 0.05f, 0.7f);
            m_canvas.Fill(Shape::Oval(Rect::Around(place, Vec2(m_to.height * 0.006f))), Color::Hex(0xFFE08A));
        }
    }

    void Pines(const std::array<float, 97>& ridge, const Color& color)
    {
        for (std::size_t i = 0; i < ridge.size(); ++i) {
            const float grows = std::abs(static_cast<float>(i) / 48 - 1); // thicker at the sides
            if (m_dice.Next() > 0.25f + 0.8f * grows) continue;
            const float size = m_to.height * m_dice.Next(0.05f, 0.11f) * (0.6f + 0.7f * grows);
            const Vec2 foot = At((static_cast<float>(i) + m_dice.Next(-0.4f, 0.4f)) / 96, ridge[i] - 0.02f);
            for (int branch = 0; branch < 4; ++branch) {
                const float low = size * 0.22f * static_cast<float>(branch),
                            half = size * (0.26f - 0.05f * static_cast<float>(branch));
                m_canvas.Fill(
                    Shape::Polygon({foot + Vec2(-half, -low), foot + Vec2(0, -low - size * 0.42f), foot + Vec2(half, -low)}),
                    color.Mixed(m_hour.ground, 0.55f));
            }
        }
    }

    Canvas& m_canvas;
    Rect m_to;
    Dice m_dice;
    Hour m_hour;
    bool m_isRaid; // the castle burns
};
} // namespace

void PaintLandscape(Canvas& canvas, std::string_view name, const Rect& to)
{
    const auto kept = canvas.Keep();
    canvas.Clip(to);
    Land(canvas, name, to).Paint();
}

} // namespace kelmor
