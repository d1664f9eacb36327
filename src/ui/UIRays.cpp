#include "ui/UIRays.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"

#include <cmath>

namespace kelmor
{

void UIRays::Enabled()
{
    UIWidget::Enabled();
    constexpr double kTurn = 40; // seconds for a full turn
    Tweens::TurnBy(GetObject(), Vec3(0, 0, 1), {.seconds = kTurn, .ease = Ease::Linear, .name = "Turn"});
}

void UIRays::Shine()
{
    SetAlpha(0);
    GetObject().SetLocalScale(Vec3(0.4f));
    Tweens::Fade(GetObject(), 1, {.seconds = 0.5, .delay = 0.15, .name = "Fade"});
    Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.6, .delay = 0.15, .ease = Ease::OutBack, .name = "Scale"});
}

void UIRays::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr int kRays = 16;
    const Vec2 middle = area.Center();
    const float reach = area.height / 2;
    const auto at = [&](float angle, float far) { return middle + Vec2(std::cos(angle), std::sin(angle)) * far; };
    Shape rays = Shape::Oval({middle.x - reach, middle.y - reach, 2 * reach, 2 * reach});
    canvas.Fill(rays,
                Paint::Outwards({theme::kGold.WithAlpha(0.34f), theme::kGold.WithAlpha(0.12f), theme::kGold.WithAlpha(0)}));
    rays = {};
    for (int i = 0; i < kRays; ++i) {
        const float angle = glm::radians(360.0f / kRays * static_cast<float>(i));
        const float half = i % 2 ? 0.055f : 0.1f; // radians
        rays.And(Shape::Polygon({middle, at(angle - half, reach), at(angle + half, reach)}));
    }
    canvas.Fill(rays, Paint::Outwards({Color::Hex(0xFFF1C2, 0.75f), theme::kGold.WithAlpha(0.35f), theme::kGold.WithAlpha(0)}));
}

} // namespace kelmor
