#include "engine/draw/Theme.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Parallel.h"

#include <algorithm>

namespace kelmor::theme
{

namespace
{
struct Look
{
    Color top, bottom, edge;
    float radius, shadow;
    float shine; // brightness of the line below the upper edge
};

Look LookOf(Surface surface)
{
    switch (surface) {
    case Surface::Panel:
        return {kPanelTop, kPanelBottom, kEdge, kRadius, 18, 0.10f};
    case Surface::Card:
        return {Color::Hex(0x34456C), Color::Hex(0x283757), Color::Hex(0x4A5D88), 12, 0, 0.08f};
    case Surface::Tip:
        return {Color::Hex(0x141D33), Color::Hex(0x0C1220), kGoldDeep, 12, 14, 0};
    case Surface::Button:
        return {Color::Hex(0x5577B8), Color::Hex(0x39548A), Color::Hex(0x86A4DC), kButtonRadius, 6, 0.25f};
    case Surface::MainButton:
        return {Color::Hex(0xF6C75E), Color::Hex(0xD88B26), Color::Hex(0xFFE3A0), kButtonRadius, 8, 0.45f};
    case Surface::ChosenButton:
        return {Color::Hex(0x34456C), Color::Hex(0x283757), kGold, kButtonRadius, 4, 0.08f};
    case Surface::QuietButton:
        return {Color::Hex(0x3A4665), Color::Hex(0x2C3650), Color::Hex(0x56658C), kButtonRadius, 4, 0.10f};
    case Surface::DangerButton:
        return {Color::Hex(0xD96452), Color::Hex(0x9E3227), Color::Hex(0xF2A08F), kButtonRadius, 6, 0.25f};
    case Surface::Inset:
        return {kInset, Color::Hex(0x172138), Color::Hex(0x0A0F1C), 12, 0, 0};
    case Surface::Paper:
        return {Color::Hex(0xF6ECD6), Color::Hex(0xE4D2AE), Color::Hex(0xB8955A), 8, 14, 0};
    case Surface::Bar:
        return {Color::Hex(0x0C1220), Color::Hex(0x1A243C), Color::Hex(0x46577F), 99, 0, 0};
    case Surface::Fill:
        return {Color::Hex(0xF6CE73), Color::Hex(0xD98F2D), Color::Hex(0xFFE3A0, 0), 99, 0, 0.4f};
    case Surface::Backdrop:
    case Surface::Dim:
    case Surface::Shade:
    case Surface::TopShade:
    case Surface::Thread:
        break;
    }
    return {kNightLight, kNight, kClear, 0, 0, 0};
}
} // namespace

// Draws a line that becomes thinner at both ends.
static void PaintThread(Canvas& canvas, const Rect& to)
{
    const float middle = to.Center().y, half = to.height / 2;
    canvas.Fill(
        Shape::Polygon({{to.x, middle}, {to.Center().x, middle - half}, {to.Right(), middle}, {to.Center().x, middle + half}}),
        kGold);
}

// Darkens everything behind a dialog, less in the centre. Veils are larger than the screen, and cairo's round gradients would
// delay the first picture of a dialog.
static void PaintDim(Canvas& canvas, const Rect& to)
{
    const Vec2 size = to.Size() * canvas.PixelsPerUnit();
    const float radius = std::max(size.x, size.y) / 2;
    canvas.Change({to.x, to.y, size.x, size.y}, [&](std::uint32_t* pixels, int x, int y, int count) {
        const float down = static_cast<float>(y) + 0.5f - size.y / 2;
        for (int i = 0; i < count; i += 4) {
            const Four right = static_cast<float>(x + i) - size.x / 2 + Four{0.5f, 1.5f, 2.5f, 3.5f};
            const Four far = __builtin_elementwise_sqrt(right * right + down * down) / radius;
            const Four alpha = 0.64f + 0.24f * Clamp(far, 0, 0.5f) + 0.2f * Clamp(far - 0.5f, 0, 0.5f);
            const Four light = 255 * alpha;
            MixFour(pixels + i, count - i, 1 - alpha, {kDim.b * light, kDim.g * light, kDim.r * light, light});
        }
    });
}

void PaintSurface(Canvas& canvas, Surface surface, const Rect& to)
{
    if (to.IsEmpty()) return;
    if (surface == Surface::Dim) return PaintDim(canvas, to);
    if (surface == Surface::Thread) {
        PaintThread(canvas, Rect::Around(to.Center(), {to.width, 3}));
        canvas.Fill(Shape::Star(to.Center(), to.height / 2, 4, 0.45f), kGold);
        return;
    }
    if (surface == Surface::Shade) {
        canvas.Fill(to, Paint::Down({kNight.WithAlpha(0), kNight.WithAlpha(0.72f), kNight.WithAlpha(0.94f)}));
        return;
    }
    if (surface == Surface::TopShade) {
        canvas.Fill(to, Paint::Down({kNight.WithAlpha(0.3f), kNight.WithAlpha(0.15f), kNight.WithAlpha(0)}));
        return;
    }
    if (surface == Surface::Backdrop) {
        canvas.Fill(to, Paint::Down({kNightLight, Color::Hex(0x162038), kNight}));
        canvas.Fill(Shape::Oval(Rect::Around({to.Center().x, to.y}, Vec2(to.width))),
                    Paint::Outwards({Color::Hex(0x4C6AA8, 0.35f), Color::Hex(0x4C6AA8, 0.08f), Color::Hex(0x4C6AA8, 0)}));
        return;
    }
    const Look look = LookOf(surface);
    // The shadow must be inside the widget's picture.
    const float shadow = std::min(look.shadow, std::min(to.width, to.height) / 8);
    const Rect body{to.x + shadow / 2, to.y + shadow / 3, to.width - shadow, to.height - shadow};
    const Shape shape = Shape::Box(body, look.radius);
    if (shadow > 0) canvas.Shadow(Shape::Box(body.Moved({0, shadow / 3}), look.radius), kBlack.WithAlpha(0.45f), shadow / 2);
    canvas.Fill(shape, Paint::Down({look.top, look.bottom}));
    if (look.shine > 0) {
        const float line = std::min(kEdgeWidth, body.height / 8);
        const auto kept = canvas.Keep();
        canvas.Clip(shape);
        const Rect upper{body.x, body.y, body.width, body.height * 0.5f};
        canvas.Fill(upper, Paint::Down({kWhite.WithAlpha(look.shine * 0.45f), kWhite.WithAlpha(0)}));
        canvas.Outline(Shape::Box(body.Grown(-line * 1.5f), look.radius - line), kWhite.WithAlpha(look.shine * 0.5f), line);
    }
    const float edge = surface == Surface::ChosenButton ? 1.5f * kEdgeWidth : kEdgeWidth;
    if (look.edge.a > 0) canvas.Outline(Shape::Box(body.Grown(-edge / 2), look.radius - edge / 2), look.edge, edge);
    if (surface == Surface::Panel)
        PaintThread(canvas, Rect::Around({body.Center().x, body.y + kEdgeWidth / 2}, {body.width * 0.8f, 2 * kEdgeWidth}));
}

void PaintPlace(Canvas& canvas, const Picture& place, const Rect& to)
{
    const Vec2 size(place.Width(), place.Height());
    const float scale = std::max(to.width / size.x, to.height / size.y);
    const auto kept = canvas.Keep();
    canvas.Clip(to);
    canvas.Draw(place, Rect::Around(to.Center(), size * scale), 0.9f);
    canvas.Fill(to, Paint::Down({kNight.WithAlpha(0.9f), kNight.WithAlpha(0.2f), kNight.WithAlpha(0.1f), kNight.WithAlpha(0.2f),
                                 kNight.WithAlpha(0.9f)}));
}

} // namespace kelmor::theme
