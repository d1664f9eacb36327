#include "engine/draw/Glyphs.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

namespace kelmor
{

namespace
{
using theme::kGold, theme::kGoldDeep, theme::kNight;
constexpr Color kSteel = Color::Hex(0xDCE4F0), kSteelDark = Color::Hex(0x7C8AA5), kWood = Color::Hex(0x9A6436);
constexpr Color kBronze = Color::Hex(0xC98650), kPlatinum = Color::Hex(0x9FD8CE), kDiamond = Color::Hex(0x5FB4F5);
constexpr Color kPaper = Color::Hex(0xF3E3BF), kInk = Color::Hex(0x5A4326);
constexpr Color kBlue = Color::Hex(0x4D8BE8), kRed = Color::Hex(0xD2493A), kGreen = Color::Hex(0x58B368),
                kPurple = Color::Hex(0xA05BD6);
// Beside blue and red signs of the same shape, for players who don't tell red from green: to them, purple is blue and brown
// red.
constexpr Color kLilac = Color::Hex(0xD4B0F5), kDarkBrown = Color::Hex(0x5F3D22);

// All drawings fill the square from (-1, -1) to (1, 1). They get their colour from the table below.
Paint Lit(const Color& color) { return Paint::Down({color.Mixed(kWhite, 0.35f), color, color.Mixed(kNight, 0.35f)}); }
void Solid(Canvas& canvas, const Shape& shape, const Color& color)
{
    canvas.Fill(shape, Lit(color));
    canvas.Outline(shape, color.Mixed(kNight, 0.65f), 0.06f);
}
void Line(Canvas& canvas, std::initializer_list<Vec2> points, const Color& color, float width)
{
    Shape shape;
    bool first = true;
    for (const Vec2& point : points) {
        first ? shape.From(point) : shape.To(point);
        first = false;
    }
    canvas.Outline(shape, color, width);
}
Shape Circle(Vec2 center, float radius) { return Shape::Oval(Rect::Around(center, Vec2(2 * radius))); }

void Gem(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Polygon({{-0.45f, -0.7f}, {0.45f, -0.7f}, {0.88f, -0.22f}, {0, 0.82f}, {-0.88f, -0.22f}}), color);
    canvas.Fill(Shape::Polygon({{-0.45f, -0.7f}, {0.45f, -0.7f}, {0.3f, -0.22f}, {-0.3f, -0.22f}}), kWhite.WithAlpha(0.45f));
    canvas.Fill(Shape::Polygon({{-0.3f, -0.22f}, {0.3f, -0.22f}, {0, 0.82f}}), kWhite.WithAlpha(0.2f));
}
void Crystal(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Polygon({{0, -0.9f}, {0.5f, -0.35f}, {0.42f, 0.5f}, {0, 0.9f}, {-0.42f, 0.5f}, {-0.5f, -0.35f}}),
          color);
    canvas.Fill(Shape::Polygon({{0, -0.9f}, {-0.5f, -0.35f}, {-0.42f, 0.5f}, {-0.08f, 0.2f}}), kWhite.WithAlpha(0.3f));
}
void Herb(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Polygon({{-0.05f, -0.6f}, {0.05f, -0.6f}, {0.08f, 0.92f}, {-0.08f, 0.92f}}), kWood);
    for (const float y : {0.45f, 0.0f, -0.42f})
        for (const float side : {-1.0f, 1.0f}) {
            Shape leaf;
            leaf.From({0, y}).Curve({side * 0.2f, y - 0.45f}, {side * 0.65f, y - 0.5f}, {side * 0.78f, y - 0.42f});
            leaf.Curve({side * 0.75f, y - 0.1f}, {side * 0.4f, y + 0.1f}, {0, y}).Close();
            Solid(canvas, leaf, color);
        }
}
void Coin(Canvas& canvas, const Color& color)
{
    Solid(canvas, Circle({0, 0}, 0.82f), color);
    canvas.Outline(Circle({0, 0}, 0.6f), color.Mixed(kNight, 0.35f), 0.07f);
    canvas.Fill(Shape::Star({0, 0.03f}, 0.42f, 5), color.Mixed(kWhite, 0.6f));
}
void Star(Canvas& canvas, const Color& color) { Solid(canvas, Shape::Star({0, 0.07f}, 0.92f, 5, 0.48f), color); }
void StarOutline(Canvas& canvas, const Color& color)
{
    canvas.Fill(Shape::Star({0, 0.07f}, 0.9f, 5, 0.48f), kNight.WithAlpha(0.4f));
    canvas.Outline(Shape::Star({0, 0.07f}, 0.88f, 5, 0.48f), color, 0.08f);
}
void Food(Canvas& canvas, const Color& color)
{
    Line(canvas, {{0.28f, 0.3f}, {0.72f, 0.74f}}, kPaper, 0.2f);
    canvas.Fill(Circle({0.72f, 0.6f}, 0.14f), kPaper);
    canvas.Fill(Circle({0.6f, 0.74f}, 0.14f), kPaper);
    Solid(canvas, Shape::Oval({-0.85f, -0.85f, 1.35f, 1.35f}), color);
    canvas.Fill(Shape::Oval({-0.62f, -0.68f, 0.5f, 0.35f}), kWhite.WithAlpha(0.35f));
}
void Sword(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    canvas.Turn(45);
    Solid(canvas, Shape::Polygon({{0, -1.12f}, {0.16f, -0.88f}, {0.16f, 0.35f}, {-0.16f, 0.35f}, {-0.16f, -0.88f}}), kSteel);
    Solid(canvas, Shape::Box({-0.46f, 0.32f, 0.92f, 0.17f}, 0.08f), color);
    Solid(canvas, Shape::Box({-0.1f, 0.49f, 0.2f, 0.42f}, 0.05f), kWood);
    Solid(canvas, Circle({0, 0.97f}, 0.13f), color);
}
void Swords(Canvas& canvas, const Color& color)
{
    Sword(canvas, color);
    const auto kept = canvas.Keep();
    canvas.Scale({-1, 1});
    Sword(canvas, color);
}
void Shield(Canvas& canvas, const Color& color)
{
    Shape shape;
    shape.From({0, -0.88f})
        .Curve({0.3f, -0.7f}, {0.55f, -0.66f}, {0.78f, -0.66f})
        .Curve({0.8f, 0.1f}, {0.55f, 0.6f}, {0, 0.9f});
    shape.Curve({-0.55f, 0.6f}, {-0.8f, 0.1f}, {-0.78f, -0.66f}).Curve({-0.55f, -0.66f}, {-0.3f, -0.7f}, {0, -0.88f}).Close();
    Solid(canvas, shape, color);
    const auto kept = canvas.Keep();
    canvas.Clip(shape);
    canvas.Fill(Rect{0, -1, 1, 2}, kWhite.WithAlpha(0.18f));
    canvas.Outline(shape, kSteel, 0.24f);
}
void Bow(Canvas& canvas, const Color& color)
{
    const Shape wood = Shape().From({-0.35f, -0.85f}).Curve({0.75f, -0.6f}, {0.75f, 0.6f}, {-0.35f, 0.85f});
    canvas.Outline(wood, color.Mixed(kNight, 0.6f), 0.34f);
    canvas.Outline(wood, color, 0.24f);
    Line(canvas, {{-0.35f, -0.85f}, {-0.35f, 0.85f}}, kPaper, 0.09f);
    Line(canvas, {{-0.75f, 0}, {0.75f, 0}}, kSteel, 0.16f);
    canvas.Fill(Shape::Polygon({{0.98f, 0}, {0.56f, -0.24f}, {0.56f, 0.24f}}), kSteel);
}
void Horseshoe(Canvas& canvas, const Color& color)
{
    const Shape shape = Shape()
                            .From({-0.45f, 0.75f})
                            .Curve({-1.05f, -0.4f}, {-0.6f, -0.78f}, {0, -0.78f})
                            .Curve({0.6f, -0.78f}, {1.05f, -0.4f}, {0.45f, 0.75f});
    canvas.Outline(shape, color.Mixed(kNight, 0.6f), 0.42f);
    canvas.Outline(shape, color, 0.3f);
}
void Flame(Canvas& canvas, const Color& color)
{
    Shape outer;
    outer.From({0.05f, -0.95f})
        .Curve({0.1f, -0.4f}, {0.75f, -0.2f}, {0.68f, 0.35f})
        .Curve({0.62f, 0.75f}, {0.3f, 0.92f}, {0, 0.92f});
    outer.Curve({-0.4f, 0.92f}, {-0.7f, 0.65f}, {-0.66f, 0.25f}).Curve({-0.62f, -0.1f}, {-0.35f, -0.2f}, {-0.3f, -0.5f});
    outer.Curve({-0.1f, -0.4f}, {0.05f, -0.6f}, {0.05f, -0.95f}).Close();
    Solid(canvas, outer, color);
    canvas.Fill(Shape()
                    .From({0.05f, -0.1f})
                    .Curve({0.1f, 0.2f}, {0.36f, 0.3f}, {0.3f, 0.6f})
                    .Curve({0.2f, 0.88f}, {-0.25f, 0.88f}, {-0.3f, 0.55f})
                    .Curve({-0.3f, 0.3f}, {0, 0.2f}, {0.05f, -0.1f})
                    .Close(),
                color.Mixed(kWhite, 0.65f));
}
void Potion(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.2f, -0.7f, 0.4f, 0.6f}, 0.05f), kSteel);
    Solid(canvas, Circle({0, 0.3f}, 0.6f), kSteel);
    const auto kept = canvas.Keep();
    canvas.Clip(Circle({0, 0.3f}, 0.52f));
    canvas.Fill(Rect{-1, 0.12f, 2, 1}, Lit(color));
    canvas.Fill(Circle({-0.2f, 0.35f}, 0.1f), kWhite.WithAlpha(0.5f));
    canvas.Fill(Rect{-1, -1, 0, 0}, color);
}
void Heart(Canvas& canvas, const Color& color)
{
    Shape shape;
    shape.From({0, 0.85f})
        .Curve({-0.5f, 0.4f}, {-0.95f, 0.1f}, {-0.88f, -0.32f})
        .Curve({-0.78f, -0.85f}, {-0.15f, -0.85f}, {0, -0.38f});
    shape.Curve({0.15f, -0.85f}, {0.78f, -0.85f}, {0.88f, -0.32f}).Curve({0.95f, 0.1f}, {0.5f, 0.4f}, {0, 0.85f}).Close();
    Solid(canvas, shape, color);
}
void Chest(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.85f, -0.1f, 1.7f, 0.85f}, 0.08f), color);
    Solid(canvas, Shape().Arc({0, 0.02f}, 0.85f, 180, 360).Close(), color);
    canvas.Fill(Rect{-0.88f, -0.1f, 1.76f, 0.13f}, kGold);
    for (const float x : {-0.62f, 0.48f}) canvas.Fill(Rect{x, -0.55f, 0.14f, 1.28f}, kGold);
    Solid(canvas, Shape::Box({-0.16f, -0.14f, 0.32f, 0.36f}, 0.06f), kGold);
}
void Rune(Canvas& canvas, const Color& color)
{
    Solid(
        canvas,
        Shape::Polygon(
            {{-0.3f, -0.88f}, {0.35f, -0.84f}, {0.75f, -0.2f}, {0.62f, 0.62f}, {0.05f, 0.9f}, {-0.6f, 0.66f}, {-0.78f, -0.1f}}),
        Color::Hex(0x66738F));
    Line(canvas, {{-0.2f, 0.5f}, {-0.2f, -0.5f}, {0.26f, -0.18f}, {-0.2f, 0.1f}, {0.28f, 0.48f}}, color, 0.14f);
}
void Scroll(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.6f, -0.72f, 1.2f, 1.44f}, 0.06f), kPaper);
    for (int i = 0; i < 4; ++i)
        Line(canvas, {{-0.38f, -0.38f + 0.25f * i}, {i == 3 ? 0.1f : 0.38f, -0.38f + 0.25f * i}}, kInk, 0.07f);
    for (const float y : {-0.86f, 0.62f}) Solid(canvas, Shape::Box({-0.78f, y, 1.56f, 0.24f}, 0.12f), color);
}
void Book(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.72f, -0.82f, 1.44f, 1.64f}, 0.12f), color);
    canvas.Fill(Rect{-0.58f, 0.5f, 1.28f, 0.18f}, kPaper);
    canvas.Fill(Shape::Star({0.05f, -0.18f}, 0.36f, 4, 0.4f), kGold);
}
void Letter(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.88f, -0.58f, 1.76f, 1.2f}, 0.08f), kPaper);
    Line(canvas, {{-0.82f, -0.5f}, {0, 0.16f}, {0.82f, -0.5f}}, kInk, 0.07f);
    Solid(canvas, Circle({0, 0.12f}, 0.2f), color);
}
void Gear(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Star({0, 0}, 0.95f, 9, 0.74f), color);
    Solid(canvas, Circle({0, 0}, 0.66f), color);
    canvas.Fill(Circle({0, 0}, 0.27f), kNight);
}
void Flag(Canvas& canvas, const Color& color)
{
    Line(canvas, {{-0.6f, -0.85f}, {-0.6f, 0.9f}}, kWood, 0.14f);
    Solid(canvas,
          Shape()
              .From({-0.54f, -0.8f})
              .Curve({-0.1f, -1}, {0.3f, -0.5f}, {0.85f, -0.72f})
              .To({0.85f, 0.12f})
              .Curve({0.3f, 0.34f}, {-0.1f, -0.16f}, {-0.54f, 0.04f})
              .Close(),
          color);
}
void Crown(Canvas& canvas, const Color& color)
{
    Solid(
        canvas,
        Shape::Polygon({{-0.72f, 0.6f}, {-0.9f, -0.45f}, {-0.42f, 0}, {0, -0.75f}, {0.42f, 0}, {0.9f, -0.45f}, {0.72f, 0.6f}}),
        color);
    for (const float x : {-0.4f, 0.0f, 0.4f}) canvas.Fill(Circle({x, 0.36f}, 0.1f), Color::Hex(0xC0392B));
}
void Medal(Canvas& canvas, const Color& color)
{
    canvas.Fill(Shape::Polygon({{-0.5f, -0.95f}, {-0.1f, -0.95f}, {0.2f, 0}, {-0.15f, 0.1f}}), Color::Hex(0xB23A3A));
    canvas.Fill(Shape::Polygon({{0.5f, -0.95f}, {0.1f, -0.95f}, {-0.2f, 0}, {0.15f, 0.1f}}), Color::Hex(0x3A5CB2));
    const auto kept = canvas.Keep();
    canvas.Move({0, 0.34f});
    canvas.Scale({0.68f, 0.68f});
    Coin(canvas, color);
}
void Clock(Canvas& canvas, const Color& color)
{
    Solid(canvas, Circle({0, 0}, 0.85f), color);
    canvas.Fill(Circle({0, 0}, 0.66f), kPaper);
    Line(canvas, {{0, -0.42f}, {0, 0}, {0.28f, 0.2f}}, kInk, 0.12f);
}
void Lock(Canvas& canvas, const Color& color)
{
    canvas.Outline(Shape().From({-0.4f, 0}).To({-0.4f, -0.35f}).Arc({0, -0.35f}, 0.4f, 180, 360).To({0.4f, 0}), kSteelDark,
                   0.18f);
    Solid(canvas, Shape::Box({-0.65f, -0.1f, 1.3f, 0.95f}, 0.12f), color);
    canvas.Fill(Circle({0, 0.28f}, 0.13f), kNight);
    Line(canvas, {{0, 0.3f}, {0, 0.55f}}, kNight, 0.1f);
}
void Key(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    canvas.Turn(-45);
    Line(canvas, {{-0.1f, 0}, {0.9f, 0}}, color, 0.17f);
    for (const float x : {0.55f, 0.82f}) Line(canvas, {{x, 0}, {x, 0.26f}}, color, 0.14f);
    canvas.Outline(Circle({-0.5f, 0}, 0.32f), color, 0.2f);
}
void Ticket(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    canvas.Turn(-20);
    Solid(canvas, Shape::Box({-0.88f, -0.48f, 1.76f, 0.96f}, 0.1f), color);
    for (int i = 0; i < 4; ++i) canvas.Fill(Circle({0.42f, -0.33f + 0.22f * i}, 0.05f), kNight);
    canvas.Fill(Shape::Star({-0.25f, 0.02f}, 0.3f, 5), kPaper);
}
void Castle(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape::Polygon({{-0.85f, 0.8f},
                          {-0.85f, -0.62f},
                          {-0.55f, -0.62f},
                          {-0.55f, -0.38f},
                          {-0.2f, -0.38f},
                          {-0.2f, -0.62f},
                          {0.2f, -0.62f},
                          {0.2f, -0.38f},
                          {0.55f, -0.38f},
                          {0.55f, -0.62f},
                          {0.85f, -0.62f},
                          {0.85f, 0.8f}}),
          color);
    canvas.Fill(Shape().From({-0.24f, 0.78f}).To({-0.24f, 0.3f}).Arc({0, 0.3f}, 0.24f, 180, 360).To({0.24f, 0.78f}).Close(),
                kNight);
}
void Bubble(Canvas& canvas, const Color& color)
{
    canvas.Fill(Shape::Polygon({{-0.45f, 0.3f}, {-0.62f, 0.88f}, {0.1f, 0.4f}}), color);
    Solid(canvas, Shape::Box({-0.9f, -0.75f, 1.8f, 1.2f}, 0.42f), color);
    for (const float x : {-0.42f, 0.0f, 0.42f}) canvas.Fill(Circle({x, -0.15f}, 0.11f), kNight);
}
void People(Canvas& canvas, const Color& color)
{
    for (const float x : {-0.42f, 0.42f}) {
        Solid(canvas, Shape().Arc({x, 0.75f}, 0.5f, 180, 360).Close(), color);
        Solid(canvas, Circle({x, -0.12f}, 0.28f), color);
    }
}
void Skull(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.36f, 0.2f, 0.72f, 0.62f}, 0.1f), color);
    Solid(canvas, Shape::Oval({-0.72f, -0.85f, 1.44f, 1.35f}), color);
    for (const float x : {-0.3f, 0.3f}) canvas.Fill(Circle({x, -0.1f}, 0.2f), kNight);
    canvas.Fill(Shape::Polygon({{0, 0.12f}, {0.1f, 0.32f}, {-0.1f, 0.32f}}), kNight);
}
void Map(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape::Polygon({{-0.88f, -0.55f},
                          {-0.3f, -0.78f},
                          {0.3f, -0.55f},
                          {0.88f, -0.78f},
                          {0.88f, 0.55f},
                          {0.3f, 0.78f},
                          {-0.3f, 0.55f},
                          {-0.88f, 0.78f}}),
          color);
    Line(canvas, {{-0.6f, 0.35f}, {-0.15f, 0}, {0.2f, 0.2f}, {0.58f, -0.32f}}, Color::Hex(0xB23A3A), 0.09f);
    Line(canvas, {{0.46f, -0.46f}, {0.7f, -0.2f}}, kInk, 0.09f);
    Line(canvas, {{0.7f, -0.46f}, {0.46f, -0.2f}}, kInk, 0.09f);
}
void Plan(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.88f, -0.8f, 1.76f, 1.6f}, 0.08f), color);
    const auto kept = canvas.Keep();
    canvas.Scale({0.6f, 0.6f});
    Castle(canvas, kPaper);
}
void Charm(Canvas& canvas, const Color& color)
{
    canvas.Outline(Shape().From({-0.62f, -0.9f}).Curve({-0.5f, -0.3f}, {-0.2f, -0.2f}, {0, -0.15f}), kWood, 0.12f);
    canvas.Outline(Shape().From({0.62f, -0.9f}).Curve({0.5f, -0.3f}, {0.2f, -0.2f}, {0, -0.15f}), kWood, 0.12f);
    Solid(canvas, Circle({0, 0.34f}, 0.56f), color);
    const auto kept = canvas.Keep();
    canvas.Move({0, 0.36f});
    canvas.Scale({0.36f, 0.36f});
    Gem(canvas, kRed);
}
void Cart(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape()
              .From({-0.62f, -0.3f})
              .To({0.62f, -0.3f})
              .To({0.8f, 0.62f})
              .Curve({0.5f, 0.95f}, {-0.5f, 0.95f}, {-0.8f, 0.62f})
              .Close(),
          color);
    canvas.Outline(Shape().Arc({0, -0.3f}, 0.34f, 180, 360), kWood, 0.12f);
    canvas.Fill(Circle({0, 0.28f}, 0.22f), kGold);
}
void Check(Canvas& canvas, const Color& color)
{
    Line(canvas, {{-0.65f, 0.05f}, {-0.18f, 0.52f}, {0.7f, -0.5f}}, color.Mixed(kNight, 0.6f), 0.42f);
    Line(canvas, {{-0.65f, 0.05f}, {-0.18f, 0.52f}, {0.7f, -0.5f}}, color, 0.28f);
}
void Cross(Canvas& canvas, const Color& color)
{
    Line(canvas, {{-0.5f, -0.5f}, {0.5f, 0.5f}}, color, 0.24f);
    Line(canvas, {{0.5f, -0.5f}, {-0.5f, 0.5f}}, color, 0.24f);
}
void Minus(Canvas& canvas, const Color& color) { Line(canvas, {{-0.6f, 0}, {0.6f, 0}}, color, 0.24f); }
void Plus(Canvas& canvas, const Color& color)
{
    Minus(canvas, color);
    Line(canvas, {{0, -0.6f}, {0, 0.6f}}, color, 0.24f);
}
void Back(Canvas& canvas, const Color& color) { Line(canvas, {{0.28f, -0.6f}, {-0.34f, 0}, {0.28f, 0.6f}}, color, 0.24f); }
void Next(Canvas& canvas, const Color& color) { Line(canvas, {{-0.28f, -0.6f}, {0.34f, 0}, {-0.28f, 0.6f}}, color, 0.24f); }
void Up(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape::Polygon({{0, -0.85f}, {0.75f, 0}, {0.32f, 0}, {0.32f, 0.8f}, {-0.32f, 0.8f}, {-0.32f, 0}, {-0.75f, 0}}),
          color);
}
void Down(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    canvas.Turn(180);
    Up(canvas, color);
}
void Info(Canvas& canvas, const Color& color)
{
    Solid(canvas, Circle({0, 0}, 0.85f), color);
    canvas.Fill(Circle({0, -0.42f}, 0.13f), kWhite);
    Line(canvas, {{0, -0.08f}, {0, 0.48f}}, kWhite, 0.2f);
}
void Question(Canvas& canvas, const Color& color)
{
    canvas.Fill(Shape::Box({-0.9f, -0.9f, 1.8f, 1.8f}, 0.3f), kNight.WithAlpha(0.5f));
    canvas.Outline(Shape::Box({-0.9f, -0.9f, 1.8f, 1.8f}, 0.3f), color.WithAlpha(0.5f), 0.06f);
    canvas.Outline(Shape().Arc({0, -0.24f}, 0.3f, 180, 390).Curve({0.1f, 0.1f}, {0, 0.1f}, {0, 0.32f}), color, 0.17f);
    canvas.Fill(Circle({0, 0.6f}, 0.11f), color);
}

void Lightning(Canvas& canvas, const Color& color)
{
    Solid(
        canvas,
        Shape::Polygon(
            {{0.2f, -0.95f}, {-0.6f, 0.12f}, {-0.08f, 0.12f}, {-0.25f, 0.95f}, {0.62f, -0.2f}, {0.1f, -0.2f}, {0.55f, -0.95f}}),
        color);
}
void NoLightning(Canvas& canvas, const Color& color)
{
    Lightning(canvas, color);
    Line(canvas, {{-0.75f, 0.75f}, {0.75f, -0.75f}}, kRed, 0.2f);
}
void Bell(Canvas& canvas, const Color& color)
{
    canvas.Fill(Circle({0, 0.72f}, 0.2f), kSteelDark);
    Solid(canvas,
          Shape()
              .From({-0.82f, 0.62f})
              .Curve({-0.4f, 0.3f}, {-0.62f, -0.72f}, {0, -0.75f})
              .Curve({0.62f, -0.72f}, {0.4f, 0.3f}, {0.82f, 0.62f})
              .Close(),
          color);
    canvas.Outline(Circle({0, -0.82f}, 0.12f), color, 0.08f);
}
void Horn(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape()
              .From({-0.92f, 0.05f})
              .Curve({-0.4f, 0.75f}, {0.45f, 0.45f}, {0.35f, -0.72f})
              .To({0.92f, -0.5f})
              .Curve({0.95f, 0.85f}, {-0.45f, 1.25f}, {-0.98f, 0.2f})
              .Close(),
          color);
    Line(canvas, {{0.3f, -0.74f}, {0.97f, -0.48f}}, kGold, 0.16f);
}
void Axe(Canvas& canvas, const Color& color)
{
    Line(canvas, {{-0.65f, 0.9f}, {0.42f, -0.85f}}, kWood, 0.17f);
    Solid(canvas,
          Shape()
              .From({0.0f, -0.5f})
              .Curve({0.3f, -0.5f}, {0.5f, -0.7f}, {0.62f, -0.95f})
              .Curve({1.1f, -0.4f}, {0.9f, 0.3f}, {0.3f, 0.5f})
              .Curve({0.35f, 0.1f}, {0.1f, -0.05f}, {-0.12f, -0.15f})
              .Close(),
          color);
}
void Hammer(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    canvas.Turn(35);
    Solid(canvas, Shape::Box({-0.1f, -0.4f, 0.2f, 1.4f}, 0.08f), kWood);
    Solid(canvas, Shape::Box({-0.62f, -0.9f, 1.24f, 0.62f}, 0.1f), color);
}
void Lantern(Canvas& canvas, const Color& color)
{
    canvas.Outline(Shape().Arc({0, -0.62f}, 0.28f, 180, 360), kSteelDark, 0.1f);
    canvas.Fill(Circle({0, 0.1f}, 0.9f), color.WithAlpha(0.25f));
    Solid(canvas, Shape::Box({-0.42f, -0.42f, 0.84f, 1.05f}, 0.2f), color);
    canvas.Fill(Shape::Oval({-0.16f, -0.2f, 0.32f, 0.62f}), kWhite);
    for (const float y : {-0.6f, 0.58f}) Solid(canvas, Shape::Box({-0.52f, y, 1.04f, 0.2f}, 0.06f), kSteelDark);
}
void Airship(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Polygon({{0.55f, -0.3f}, {0.98f, -0.72f}, {0.98f, 0.2f}}), Color::Hex(0xC8483C));
    for (const float x : {-0.3f, 0.3f}) Line(canvas, {{x, 0.1f}, {x * 0.8f, 0.6f}}, kWood, 0.06f);
    Solid(canvas, Shape::Oval({-0.95f, -0.72f, 1.75f, 0.98f}), color);
    canvas.Fill(Shape::Oval({-0.78f, -0.56f, 1.2f, 0.3f}), kWhite.WithAlpha(0.3f));
    Solid(canvas, Shape::Polygon({{-0.48f, 0.5f}, {0.48f, 0.5f}, {0.34f, 0.86f}, {-0.34f, 0.86f}}), kWood);
}
void Sack(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Polygon({{-0.42f, -0.9f}, {0, -0.74f}, {0.42f, -0.9f}, {0.24f, -0.4f}, {-0.24f, -0.4f}}), color);
    Solid(canvas,
          Shape()
              .From({-0.24f, -0.42f})
              .Curve({-0.7f, -0.2f}, {-0.95f, 0.4f}, {-0.72f, 0.72f})
              .Curve({-0.5f, 0.95f}, {0.5f, 0.95f}, {0.72f, 0.72f})
              .Curve({0.95f, 0.4f}, {0.7f, -0.2f}, {0.24f, -0.42f})
              .Close(),
          color);
    Line(canvas, {{-0.3f, -0.41f}, {0.3f, -0.41f}}, kGold, 0.13f);
    canvas.Fill(Shape::Star({0, 0.28f}, 0.34f, 5), kGold);
}
void Days(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.8f, -0.7f, 1.6f, 1.5f}, 0.14f), kPaper);
    canvas.Fill(Shape::Box({-0.8f, -0.7f, 1.6f, 0.44f}, 0.14f), color);
    for (const float x : {-0.42f, 0.42f}) Line(canvas, {{x, -0.88f}, {x, -0.5f}}, kSteelDark, 0.12f);
    for (const float y : {0.02f, 0.42f})
        for (const float x : {-0.45f, 0.0f, 0.45f}) canvas.Fill(Rect::Around({x, y}, Vec2(0.24f)), kInk);
}
void Snowflake(Canvas& canvas, const Color& color)
{
    const auto kept = canvas.Keep();
    for (int i = 0; i < 6; ++i) {
        canvas.Turn(60);
        Line(canvas, {{0, 0}, {0, -0.9f}}, color, 0.13f);
        Line(canvas, {{-0.24f, -0.8f}, {0, -0.52f}, {0.24f, -0.8f}}, color, 0.11f);
    }
}
void Burst(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Star({0, 0}, 0.95f, 9, 0.55f), color);
    canvas.Fill(Shape::Star({0, 0}, 0.5f, 9, 0.55f), kWhite.WithAlpha(0.8f));
}
void Thorns(Canvas& canvas, const Color& color)
{
    using Thorn = std::array<Vec2, 3>;
    for (const auto& [from, to, point] :
         {Thorn{{{-0.5f, 0.66f}, {-0.2f, 0.64f}, {-0.56f, 0.06f}}}, Thorn{{{0.02f, 0.5f}, {0.28f, 0.26f}, {-0.26f, -0.16f}}},
          Thorn{{{0.38f, 0.1f}, {0.54f, -0.2f}, {0, -0.56f}}}, Thorn{{{-0.14f, 0.64f}, {0.14f, 0.46f}, {0.3f, 0.98f}}},
          Thorn{{{0.4f, 0.2f}, {0.56f, -0.06f}, {0.98f, 0.34f}}}})
        Solid(canvas, Shape::Polygon({from, to, point}), kSteel);
    canvas.Outline(Shape().From({-0.88f, 0.66f}).Curve({-0.2f, 0.8f}, {0.48f, 0.2f}, {0.66f, -0.9f}), color, 0.24f);
}
void Drops(Canvas& canvas, const Color& color)
{
    for (const Vec2 at : {Vec2(-0.45f, -0.3f), Vec2(0.45f, -0.45f), Vec2(0.05f, 0.4f)})
        Solid(canvas,
              Shape()
                  .From(at + Vec2(0, -0.48f))
                  .Curve(at + Vec2(0.12f, -0.1f), at + Vec2(0.32f, 0), at + Vec2(0.28f, 0.2f))
                  .Curve(at + Vec2(0.2f, 0.52f), at + Vec2(-0.2f, 0.52f), at + Vec2(-0.28f, 0.2f))
                  .Curve(at + Vec2(-0.32f, 0), at + Vec2(-0.12f, -0.1f), at + Vec2(0, -0.48f))
                  .Close(),
              color);
}
void Claws(Canvas& canvas, const Color& color)
{
    for (const float x : {-0.5f, 0.0f, 0.5f})
        Solid(canvas,
              Shape()
                  .From({x + 0.3f, -0.85f})
                  .Curve({x + 0.2f, 0}, {x, 0.4f}, {x - 0.35f, 0.85f})
                  .Curve({x - 0.15f, 0.2f}, {x - 0.05f, -0.2f}, {x + 0.3f, -0.85f})
                  .Close(),
              color);
}
void Arrows(Canvas& canvas, const Color& color)
{
    for (const float angle : {-28.0f, 0.0f, 28.0f}) {
        const auto kept = canvas.Keep();
        canvas.Move({0, 0.85f});
        canvas.Turn(angle);
        Line(canvas, {{0, 0}, {0, -1.4f}}, kWood, 0.09f);
        canvas.Fill(Shape::Polygon({{0, -1.75f}, {0.17f, -1.35f}, {-0.17f, -1.35f}}), color);
    }
}
Shape EggShape()
{
    return Shape()
        .From({0, -0.9f})
        .Curve({0.42f, -0.9f}, {0.7f, -0.2f}, {0.7f, 0.24f})
        .Curve({0.7f, 0.66f}, {0.4f, 0.9f}, {0, 0.9f})
        .Curve({-0.4f, 0.9f}, {-0.7f, 0.66f}, {-0.7f, 0.24f})
        .Curve({-0.7f, -0.2f}, {-0.42f, -0.9f}, {0, -0.9f})
        .Close();
}
void Egg(Canvas& canvas, const Color& color)
{
    Solid(canvas, EggShape(), kPaper.Mixed(color, 0.7f));
    for (const Vec2 spot : {Vec2(-0.25f, -0.3f), Vec2(0.3f, -0.05f), Vec2(-0.34f, 0.3f), Vec2(0.12f, 0.5f)})
        canvas.Fill(Circle(spot, 0.12f), kPaper);
}
void Eggshell(Canvas& canvas, const Color& color)
{
    canvas.Clip(Shape::Polygon(
        {{-1, -0.1f}, {-0.45f, 0.2f}, {-0.15f, -0.2f}, {0.2f, 0.22f}, {0.45f, -0.12f}, {1, 0.1f}, {1, 1}, {-1, 1}}));
    canvas.Move({0, -0.15f});
    Egg(canvas, color);
}

// ---- tokens: coins with a sign

void Token(Canvas& canvas, const Color& color, void (*sign)(Canvas&, const Color&), const Color& signColor)
{
    Solid(canvas, Circle({0, 0}, 0.92f), color);
    canvas.Outline(Circle({0, 0}, 0.8f), color.Mixed(kWhite, 0.4f), 0.06f);
    const auto kept = canvas.Keep();
    canvas.Scale({0.56f, 0.56f});
    sign(canvas, signColor);
}
void WarToken(Canvas& canvas, const Color& color) { Token(canvas, color, Swords, kGold); }
void TournamentToken(Canvas& canvas, const Color& color) { Token(canvas, color, Crown, kGold); }
void ChessToken(Canvas& canvas, const Color& color) { Token(canvas, color, Castle, kNight); }

// ---- equipment of heroes

void Boots(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape()
              .From({-0.5f, -0.8f})
              .To({0.15f, -0.8f})
              .To({0.2f, 0.05f})
              .Curve({0.45f, 0.2f}, {0.92f, 0.2f}, {0.9f, 0.66f})
              .To({-0.55f, 0.66f})
              .Curve({-0.42f, 0.2f}, {-0.42f, -0.3f}, {-0.5f, -0.8f})
              .Close(),
          color);
    Solid(canvas, Shape::Box({-0.62f, 0.6f, 1.58f, 0.22f}, 0.08f), color.Mixed(kNight, 0.5f));
    Solid(canvas, Shape::Box({-0.62f, -0.9f, 0.88f, 0.28f}, 0.1f), kPaper);
}
void Glove(Canvas& canvas, const Color& color)
{
    for (const float x : {-0.39f, -0.13f, 0.13f, 0.39f})
        Solid(canvas, Shape::Box({x - 0.14f, x * x - 0.92f, 0.28f, 0.9f}, 0.14f), color);
    Solid(canvas,
          Shape()
              .From({0.46f, 0.3f})
              .Curve({0.75f, 0.15f}, {1, -0.2f}, {0.86f, -0.36f})
              .Curve({0.72f, -0.48f}, {0.6f, -0.2f}, {0.46f, -0.12f})
              .Close(),
          color);
    Solid(canvas, Shape::Box({-0.54f, -0.28f, 1.08f, 0.7f}, 0.14f), color);
    Solid(canvas, Shape::Polygon({{-0.48f, 0.36f}, {0.48f, 0.36f}, {0.68f, 0.92f}, {-0.68f, 0.92f}}), kSteelDark);
}
void Helmet(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape().From({0, -0.7f}).Curve({0.1f, -1.05f}, {0.7f, -1}, {0.9f, -0.45f}).To({0.4f, -0.5f}).Close(), kRed);
    Solid(canvas,
          Shape()
              .Arc({0, 0}, 0.76f, 180, 360)
              .To({0.76f, 0.82f})
              .To({0.42f, 0.7f})
              .To({0.4f, 0.16f})
              .To({-0.4f, 0.16f})
              .To({-0.42f, 0.7f})
              .To({-0.76f, 0.82f})
              .Close(),
          color);
    Solid(canvas, Shape::Box({-0.8f, -0.06f, 1.6f, 0.2f}, 0.06f), kGold);
    Solid(canvas, Shape::Box({-0.1f, -0.06f, 0.2f, 0.66f}, 0.06f), kGold);
}
void Mail(Canvas& canvas, const Color& color)
{
    const Shape shirt = Shape::Polygon({{-0.32f, -0.82f},
                                        {-0.92f, -0.5f},
                                        {-0.78f, 0.06f},
                                        {-0.5f, -0.08f},
                                        {-0.56f, 0.86f},
                                        {0.56f, 0.86f},
                                        {0.5f, -0.08f},
                                        {0.78f, 0.06f},
                                        {0.92f, -0.5f},
                                        {0.32f, -0.82f},
                                        {0, -0.56f}});
    Solid(canvas, shirt, color);
    const auto kept = canvas.Keep();
    canvas.Clip(shirt);
    for (int row = 0; row < 7; ++row)
        for (int i = -4; i < 5; ++i)
            canvas.Outline(
                Circle({0.24f * (static_cast<float>(i) + (row % 2 == 0 ? 0.0f : 0.5f)), 0.25f * static_cast<float>(row) - 0.6f},
                       0.1f),
                kSteel, 0.05f);
}
void Cloak(Canvas& canvas, const Color& color)
{
    Solid(canvas,
          Shape()
              .From({-0.3f, -0.82f})
              .To({0.3f, -0.82f})
              .Curve({0.5f, -0.2f}, {0.78f, 0.4f}, {0.88f, 0.82f})
              .Curve({0.35f, 0.66f}, {-0.35f, 1.02f}, {-0.88f, 0.82f})
              .Curve({-0.78f, 0.4f}, {-0.5f, -0.2f}, {-0.3f, -0.82f})
              .Close(),
          color);
    Line(canvas, {{-0.12f, -0.5f}, {-0.34f, 0.74f}}, color.Mixed(kNight, 0.45f), 0.07f);
    Line(canvas, {{0.12f, -0.5f}, {0.3f, 0.7f}}, color.Mixed(kNight, 0.45f), 0.07f);
    Solid(canvas, Circle({0, -0.74f}, 0.17f), kGold);
}
void Bread(Canvas& canvas, const Color& color)
{
    Solid(canvas, Shape::Box({-0.92f, -0.48f, 1.84f, 1.04f}, 0.46f), color);
    for (const float x : {-0.45f, 0.0f, 0.45f}) Line(canvas, {{x - 0.1f, 0.14f}, {x + 0.14f, -0.3f}}, kPaper, 0.13f);
}

// The first matching word is used, so specific words come first.
struct Row
{
    std::string_view word;
    void (*paint)(Canvas& canvas, const Color& color);
    Color color;
};
constexpr Row kRows[] = {
    {"boots", Boots, kWood},
    {"gloves", Glove, Color::Hex(0xB07A48)},
    {"helmet", Helmet, kSteelDark},
    {"coat", Mail, kSteelDark},
    {"cloak", Cloak, kRed},
    {"bread", Bread, Color::Hex(0xD9964A)},
    {"banner", Flag, kPurple},
    {"eggshell_blue", Eggshell, kBlue},
    {"eggshell_red", Eggshell, kRed},
    {"eggshell_green", Eggshell, kGreen},
    {"eggshell_purple", Eggshell, kLilac},
    {"eggshell", Eggshell, kDarkBrown},
    {"egg_blue", Egg, kBlue},
    {"egg_red", Egg, kRed},
    {"egg_green", Egg, kGreen},
    {"egg_purple", Egg, kLilac},
    {"egg", Egg, kDarkBrown},
    {"wartoken", WarToken, kRed},
    {"tournamenttoken", TournamentToken, kBlue},
    {"chesstoken", ChessToken, kPaper},
    {"herocurrency", Coin, kLilac},
    {"autochessenter", Castle, kPaper},
    {"abilitycurrency", Flame, kBlue},
    {"pvpcurrency", Coin, kRed},
    {"toccurrency", Coin, Color::Hex(0x4FB6A8)},
    {"alliancecurrency", Coin, kBlue},
    {"siegecurrency", Crystal, Color::Hex(0x4A4458)}, // obsidian
    {"chesscurrency", Coin, kGreen},
    {"challenge_ticket", Glove, kSteelDark}, // a gauntlet
    {"raid_ticket", Scroll, kGreen},         // a marching order
    {"airship_dock", Airship, kSteelDark},
    {"airship", Airship, kGold},
    {"icon_bag", Sack, kWood},
    {"calendar", Days, kRed},
    {"chapter_1", Herb, kGreen},
    {"chapter_2", Thorns, kWood},
    {"chapter_3", Hammer, kSteelDark},
    {"theme_home", Castle, kBlue},
    {"theme_winter", Snowflake, Color::Hex(0x9FDCFF)},
    {"theme_feast", Lantern, Color::Hex(0xFF8A3C)},
    {"key_bronze", Key, kBronze},
    {"key_silver", Key, kSteel},
    {"key_gold", Key, kGold},
    {"lightning", Lightning, Color::Hex(0x7FD6FF)},
    {"bell", Bell, kGold},
    {"thorn", Thorns, kWood},
    {"horn", Horn, kPaper},
    {"axe", Axe, kSteel},
    {"hammer", Hammer, kSteelDark},
    {"lantern", Lantern, Color::Hex(0xFFC65C)},
    {"slam", Burst, kGold},
    {"drops", Drops, kBlue},
    {"claw", Claws, kRed},
    {"volley", Arrows, kSteel},
    {"star_big_outline", StarOutline, kGold},
    {"star_big_empty", StarOutline, kSteelDark},
    {"star_empty", StarOutline, kSteelDark},
    {"crown_hollow", Crown, kSteelDark},
    {"crown", Crown, kGold},
    {"cmd", Crown, kGold},
    {"gem_package", Chest, kBlue},
    {"reward", Chest, kGoldDeep},
    {"missing", Question, theme::kMuted},
    {"unknown", Question, theme::kMuted},
    {"unbind", Letter, kRed},
    {"rebind", Letter, kBlue},
    {"roll_ticket", Ticket, kPurple},
    {"ticket", Ticket, kGreen},
    {"package", Chest, kWood},
    {"chest_epic", Chest, kPurple},
    {"shining_chest", Chest, kGoldDeep},
    {"chest", Chest, kWood},
    {"box", Chest, kWood},
    {"wildcard_any", Crystal, kGold},
    {"wildcard_troop", Crystal, kGreen},
    {"wildcard_unit", Crystal, kSteelDark},
    {"troop_soulstone", Crystal, kGreen},
    {"soulstone", Crystal, kPurple},
    {"catalyst", Potion, kPurple},
    {"potion", Potion, kRed},
    {"buff", Potion, kGreen},
    {"rating", Medal, kGold},
    {"league_01", Medal, kBronze}, // the arena's, from bronze to diamond
    {"league_02", Medal, kSteel},
    {"league_04", Medal, kPlatinum},
    {"league_05", Medal, kDiamond},
    {"acleague_iron", Medal, kSteelDark},
    {"acleague_bronze", Medal, kBronze},
    {"acleague_silver", Medal, kSteel},
    {"acleague_platinum", Medal, kPlatinum},
    {"acleague_diamond", Medal, kDiamond},
    {"league", Medal, kGold},
    {"rank", Medal, kGold},
    {"herb", Herb, kGreen},
    {"amber", Crystal, Color::Hex(0xF0A032)},
    {"gem", Gem, Color::Hex(0x38C0C9)},
    {"gold", Coin, kGold},
    {"coin", Coin, Color::Hex(0xD98A4A)},
    {"food", Food, Color::Hex(0xC9703C)},
    {"supplies", Food, Color::Hex(0xC9703C)},
    {"currency", Coin, Color::Hex(0x9FB6D6)},
    {"token", Coin, kPurple},
    {"charm", Charm, kGold},
    {"rune", Rune, Color::Hex(0x6FE3F2)},
    {"relic", Crystal, kGoldDeep},
    {"exp", Up, kGreen},
    {"upgrade", Up, kGreen},
    {"levelup", Up, kGreen},
    {"spell", Flame, kPurple},
    {"ability_off", NoLightning, kSteelDark},
    {"ability_on", Lightning, kGold},
    {"ability", Flame, Color::Hex(0xEC8B35)},
    {"magic", Flame, kPurple},
    {"mana", Flame, kBlue},
    {"fire", Flame, kRed},
    {"scroll_flame", Scroll, kRed},
    {"scroll_ice", Scroll, kBlue},
    {"shard_flame", Crystal, Color::Hex(0xFF8A3C)},
    {"shard_ice", Crystal, Color::Hex(0x7FD6FF)},
    {"quest", Scroll, kWood},
    {"mission", Scroll, kWood},
    {"notice", Flag, kGold},
    {"mail", Letter, kRed},
    {"gear", Gear, kSteelDark},
    {"setting", Gear, kSteelDark},
    {"option", Gear, kSteelDark},
    {"flag_varn", Flag, kBlue},
    {"flag_weald", Flag, kGreen},
    {"flag_delve", Flag, kWood},
    {"flag_pass", Flag, kLilac},
    {"flag", Flag, kRed},
    {"archer", Bow, kWood},
    {"ranged", Bow, kGold},
    {"bow", Bow, kWood},
    {"cavalry", Horseshoe, kSteelDark},
    {"infantry", Sword, kGold},
    {"sword", Sword, kGold},
    {"supporter", Heart, kGreen},
    {"supportivedefender", Shield, kLilac},
    {"defen", Shield, kBlue},
    {"shield", Shield, kBlue},
    {"tower", Castle, kSteelDark},
    {"siege", Castle, kSteelDark},
    {"building", Castle, kSteelDark},
    {"city", Castle, kSteelDark},
    {"manor", Castle, kSteelDark},
    {"fortress", Castle, kSteelDark},
    {"boss", Skull, kPaper},
    {"dead", Skull, kPaper},
    {"demon", Skull, kPaper},
    {"pvp", Swords, kGold},
    {"fight", Swords, kGold},
    {"battle", Swords, kGold},
    {"attack", Swords, kGold},
    {"arena", Swords, kGold},
    {"war", Swords, kRed},
    {"troop", Shield, kGreen},
    {"chat", Bubble, kBlue},
    {"alliance", Flag, kBlue},
    {"friend", People, kBlue},
    {"people_weald", People, kGreen},
    {"people_delve", People, kWood},
    {"people_pass", People, kLilac},
    {"people", People, kBlue},
    {"map_plan", Plan, kBlue},
    {"region", Map, kPaper},
    {"map", Map, kPaper},
    {"campaign", Map, kPaper},
    {"store", Cart, kRed},
    {"shop", Cart, kRed},
    {"sell", Coin, kGold},
    {"heart", Heart, kRed},
    {"health", Heart, kRed},
    {"like", Heart, kRed},
    {"clock", Clock, kGoldDeep},
    {"time", Clock, kGoldDeep},
    {"unlock", Key, kGold},
    {"lock", Lock, kGold},
    {"key", Key, kGold},
    {"book", Book, kRed},
    {"collection", Book, kBlue},
    {"inventory", Sack, kWood},
    {"check", Check, theme::kGood},
    {"close", Cross, theme::kText},
    {"cross", Cross, theme::kText},
    {"plus", Plus, theme::kText},
    {"add", Plus, theme::kText},
    {"minus", Minus, theme::kText},
    {"back", Back, theme::kText},
    {"left", Back, theme::kText},
    {"previous", Back, theme::kText},
    {"next", Next, theme::kText},
    {"right", Next, theme::kText},
    {"arrow_down", Down, kGold},
    {"arrow", Up, kGold},
    {"info", Info, kBlue},
    {"help", Info, kBlue},
    {"rarity_1", Medal, kSteelDark}, // not stars, because they stand beside those that have been earned
    {"rarity_2", Medal, kGreen},
    {"rarity_3", Medal, kBlue},
    {"rarity_4", Medal, kLilac},
    {"rarity", Medal, kGold},
    {"star", Star, kGold},
    {"dungeon", Rune, kPurple},
    {"icon_hero", People, kBlue},
    {"icon_stone", Crystal, kPurple},
};
} // namespace

bool PaintGlyph(Canvas& canvas, std::string_view name, const Rect& square)
{
    for (const Row& row : kRows) {
        if (name.find(row.word) == name.npos) continue;
        const auto kept = canvas.Keep();
        canvas.Move(square.Center());
        canvas.Scale(square.Size() * 0.47f);
        row.paint(canvas, row.color);
        return true;
    }
    return false;
}

} // namespace kelmor
