#include "engine/draw/Emblem.h"

#include "engine/Text.h"
#include "engine/draw/Glyphs.h"
#include "engine/draw/Landscape.h"
#include "engine/draw/TextBlock.h"

#include <array>
#include <cctype>

namespace kelmor
{

namespace
{
// A hash that is the same on every machine, unlike std::hash.
std::uint32_t Mix(std::string_view name)
{
    std::uint32_t value = 2166136261u;
    for (const char letter : name) value = (value ^ static_cast<unsigned char>(letter)) * 16777619u;
    value ^= value >> 15;
    value *= 0x2C1B3C6Du;
    return value ^ value >> 13;
}

bool HasWord(std::string_view name, std::string_view word) { return name.find(word) != name.npos; }

// Whether the name means a person: "hc056", "tc001", "portrait_3", "icon_player_03".
bool IsPerson(std::string_view name)
{
    constexpr std::string_view kPlayer = "icon_player_"; // but "icon_player_cavalry" is a kind of troops
    if (name.starts_with(kPlayer) && name.size() > kPlayer.size() &&
        std::isdigit(static_cast<unsigned char>(name[kPlayer.size()])))
        return true;
    if (HasWord(name, "currency") || name == "icon_hero") return false; // a currency to pay heroes; any heroes
    for (const std::string_view word : {"portrait", "hero", "leader", "avatar"})
        if (HasWord(name, word)) return true;
    for (std::size_t i = 0; i + 3 < name.size(); ++i)
        if ((name[i] == 'h' || name[i] == 't') && name[i + 1] == 'c' && std::isdigit(static_cast<unsigned char>(name[i + 2])))
            return i == 0 || name[i - 1] == '_';
    return false;
}

// "icon_world_boss_3" gives "WB3".
std::string Initials(std::string_view name)
{
    std::string initials;
    for (const std::string& word : SplitAny(name, "_ -/.")) {
        if (word.empty() || word == "icon" || word == "img" || word == "item" || word == "pic") continue;
        initials += static_cast<char>(std::toupper(static_cast<unsigned char>(word.front())));
        if (initials.size() == 3) break;
    }
    return initials.empty() ? "?" : initials;
}

void PaintTile(Canvas& canvas, std::string_view name, const Rect& to)
{
    const std::uint32_t mix = Mix(name);
    const Color top = Color::Hsv(static_cast<float>(mix % 360), 0.45f, 0.62f);
    const Rect body = to.Grown(-std::min(to.width, to.height) * 0.04f);
    const float radius = std::min(body.width, body.height) * 0.2f;
    canvas.Fill(Shape::Box(body, radius), Paint::Down({top, top.Mixed(theme::kNight, 0.45f)}));
    canvas.Outline(Shape::Box(body, radius), top.Mixed(kWhite, 0.35f), std::max(1.0f, radius / 6));
    const TextLook look{
        .size = std::min(body.width, body.height) * 0.42f, .bold = true, .color = theme::kText.WithAlpha(0.92f)};
    const TextBlock text(Initials(name), look, {.plain = true});
    text.Draw(canvas, body.Center() - text.Size() / 2.0f);
}

// Draws a head and shoulders. Skin, hair, helmet and colours depend on the name.
void PaintPerson(Canvas& canvas, std::string_view name, const Rect& to)
{
    const std::uint32_t mix = Mix(name);
    const auto pick = [mix](int shift, std::uint32_t count) { return (mix >> shift) % count; };
    const Color cloth = Color::Hsv(static_cast<float>(mix % 360), 0.55f, 0.72f);
    const Color ground = Color::Hsv(static_cast<float>((mix % 360 + 150 + pick(9, 60)) % 360), 0.4f, 0.5f);
    static constexpr std::array kSkins{Color::Hex(0xF3D0AE), Color::Hex(0xE0AC7E), Color::Hex(0xB97B4B), Color::Hex(0x8A5A38),
                                       Color::Hex(0x9DBA86)};
    static constexpr std::array kHair{Color::Hex(0x2B1F18), Color::Hex(0x6B3E1F), Color::Hex(0xC98A3A),
                                      Color::Hex(0xE9E4DA), Color::Hex(0x9C2F2A), Color::Hex(0x3B4A78)};
    const Color skin = kSkins[pick(3, kSkins.size())], hair = kHair[pick(6, kHair.size())];
    const Color steel = Color::Hex(0xAEB9CC);

    const auto kept = canvas.Keep();
    canvas.Clip(Shape::Box(to, std::min(to.width, to.height) * 0.12f));
    canvas.Fill(to, Paint::Down({ground, ground.Mixed(theme::kNight, 0.7f)}));
    canvas.Move(to.Center());
    canvas.Scale(Vec2(std::min(to.width, to.height) / 2));
    const std::uint32_t style = pick(12, 5); // short, long, hood, helmet, crown
    if (style == 1) canvas.Fill(Shape::Box({-0.5f, -0.62f, 1, 1.25f}, 0.45f), hair);
    if (style == 2) canvas.Fill(Shape::Oval({-0.6f, -0.82f, 1.2f, 1.5f}), cloth.Mixed(kBlack, 0.35f));
    canvas.Fill(Shape::Oval({-0.92f, 0.42f, 1.84f, 1.5f}), Paint::Down({cloth, cloth.Mixed(kBlack, 0.5f)}));
    canvas.Fill(Shape::Box({-0.16f, 0.15f, 0.32f, 0.42f}, 0.1f), skin.Mixed(kBlack, 0.2f));
    const Rect head{-0.37f, -0.55f, 0.74f, 0.9f};
    canvas.Fill(Shape::Oval(head), skin);
    for (const float side : {-1.0f, 1.0f})
        canvas.Fill(Shape::Oval(Rect::Around({side * 0.15f, -0.09f}, {0.09f, 0.12f})), theme::kDark);
    if (pick(16, 3) == 0) { // a beard
        const auto inner = canvas.Keep();
        canvas.Clip(Shape::Oval(head));
        canvas.Fill(Shape::Oval({-0.4f, 0.06f, 0.8f, 0.5f}), hair);
        canvas.Fill(Shape::Oval({-0.12f, 0.08f, 0.24f, 0.1f}), skin.Mixed(Color::Hex(0xFF0000), 0.2f));
    } else
        canvas.Outline(Shape().Arc({0, 0.02f}, 0.14f, 35, 145), theme::kDark, 0.035f);
    if (style <= 1 || style == 4) { // hair over the forehead
        const auto inner = canvas.Keep();
        canvas.Clip(Shape::Oval(head.Grown(0.04f)));
        canvas.Fill(Shape::Oval({-0.6f + 0.12f * static_cast<float>(pick(18, 3)), -0.95f, 1.0f, 0.72f}), hair);
    }
    if (style == 3) {
        const auto inner = canvas.Keep();
        canvas.Clip(Rect{-1, -1, 2, 0.8f});
        canvas.Fill(Shape::Oval(head.Grown(0.08f)), Paint::Down({kWhite, steel, steel.Mixed(kBlack, 0.4f)}));
        canvas.Fill(Shape::Box({-0.06f, -0.8f, 0.12f, 0.85f}, 0.05f), cloth);
    }
    if (style == 4)
        canvas.Fill(Shape::Polygon({{-0.36f, -0.42f},
                                    {-0.42f, -0.8f},
                                    {-0.2f, -0.6f},
                                    {0, -0.88f},
                                    {0.2f, -0.6f},
                                    {0.42f, -0.8f},
                                    {0.36f, -0.42f}}),
                    Paint::Down({theme::kGold, theme::kGoldDeep}));
}

enum class Form
{
    Icon,
    Skill,
    Person,
    Button,
    Ground,
    Landscape,
    Frame,
    Nothing
};

Form FormOf(std::string_view name)
{
    if (name.starts_with("btn_")) return Form::Button;
    if (name.starts_with("skill_")) return Form::Skill;
    if (HasWord(name, "corner") || HasWord(name, "mask")) return Form::Nothing; // decorates another picture
    if (name.starts_with("frame_") || name.ends_with("_frame")) return Form::Frame;
    if (HasWord(name, "landscape") || name.starts_with("loading_")) return Form::Landscape;
    if (name.starts_with("bg_") || name.ends_with("_bg") || HasWord(name, "background")) return Form::Ground;
    return IsPerson(name) ? Form::Person : Form::Icon;
}

// Draws an ability: its icon on a medal.
void PaintSkill(Canvas& canvas, std::string_view name, const Rect& square)
{
    const Color color = Color::Hsv(static_cast<float>(Mix(name) % 360), 0.5f, 0.42f);
    const float line = square.width * 0.05f;
    const Shape medal = Shape::Oval(square.Grown(-line / 2));
    canvas.Fill(medal, Paint::Outwards({color.Mixed(kWhite, 0.15f), color.Mixed(theme::kNight, 0.55f)}));
    canvas.Outline(medal, Paint::Down({theme::kGold, theme::kGoldDeep}), line);
    PaintGlyph(canvas, name, square.Grown(-square.width * 0.19f));
}

void PaintGround(Canvas& canvas, std::string_view name, const Rect& to)
{
    Color color = Color::Hsv(static_cast<float>(Mix(name) % 360), 0.4f, 0.45f);
    for (const auto& [word, named] : {std::pair{"blue", Color::Hex(0x2F4F94)},
                                      {"red", Color::Hex(0x8E2F2F)},
                                      {"green", Color::Hex(0x3C7A45)},
                                      {"gold", theme::kGoldDeep}})
        if (HasWord(name, word)) color = named;
    canvas.Fill(Shape::Box(to, std::min(theme::kRadius, std::min(to.width, to.height) / 6)),
                Paint::Down({color, color.Mixed(theme::kNight, 0.75f)}));
}
} // namespace

void PaintEmblem(Canvas& canvas, std::string_view givenName, const Rect& to)
{
    if (to.IsEmpty()) return;
    const std::string name = ToLower(givenName);
    const float side = std::min(to.width, to.height);
    const Rect square = Rect::Around(to.Center(), {side, side});
    switch (FormOf(name)) {
    case Form::Nothing:
        return;
    case Form::Button:
        return theme::PaintSurface(canvas, HasWord(name, "gray") ? theme::Surface::QuietButton : theme::Surface::Button, to);
    case Form::Ground:
        return PaintGround(canvas, name, to);
    case Form::Landscape:
        return PaintLandscape(canvas, name, to);
    case Form::Frame: { // white, so that it can be tinted with the colour of a rank
        const float line = std::max(2.0f, side * 0.06f);
        return canvas.Outline(Shape::Box(to.Grown(-line / 2), side * 0.12f), Paint::Down({kWhite, Color::Hex(0xB9B9C4)}), line);
    }
    case Form::Person:
        return PaintPerson(canvas, name, square);
    case Form::Skill:
        return PaintSkill(canvas, name, square);
    case Form::Icon:
        break;
    }
    if (!PaintGlyph(canvas, name, square)) PaintTile(canvas, name, square);
}

} // namespace kelmor
