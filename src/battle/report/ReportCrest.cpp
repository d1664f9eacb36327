#include "battle/report/ReportCrest.h"

#include "assets/Effects.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"
#include "engine/ui/UITweens.h"
#include "platform/Sound.h"

#include <cmath>

namespace kelmor
{

// ---- the ribbon

void UIRibbon::Unroll(bool isVictory)
{
    if (std::exchange(m_isVictory, isVictory) != isVictory) Changed();
    GetObject().SetLocalScale({0.05f, 1, 1});
    Tweens::Scale(GetObject(), Vec3(1), {.seconds = 0.35, .ease = Ease::OutBack, .name = "Scale"});
}

void UIRibbon::Draw(Canvas& canvas, const Rect& area) const
{
    const Color light = m_isVictory ? Color::Hex(0x3F6FD1) : Color::Hex(0x7A3440);
    const Color dark = m_isVictory ? Color::Hex(0x23418C) : Color::Hex(0x451B28);
    const Color edge = m_isVictory ? theme::kGold : theme::kMuted;
    constexpr float kTail = 120, kNotch = 34, kDrop = 22;
    const float height = area.height - kDrop;
    for (const float side : {-1.0f, 1.0f}) {
        const auto x = [&](float fromEdge) { return area.Center().x + side * (area.width / 2 - fromEdge); };
        const Shape tail = Shape::Polygon({{x(0), area.y + kDrop},
                                           {x(kTail + 40), area.y + kDrop},
                                           {x(kTail + 40), area.Bottom()},
                                           {x(0), area.Bottom()},
                                           {x(kNotch), area.y + kDrop + height / 2}});
        canvas.Fill(tail, Paint::Down({dark, dark.Mixed(kBlack, 0.35f)}));
        canvas.Outline(tail, edge.WithAlpha(0.55f), 2.5f);
        canvas.Fill(
            Shape::Polygon({{x(kTail), area.y + height}, {x(kTail + 40), area.y + height}, {x(kTail + 40), area.Bottom()}}),
            dark.Mixed(kBlack, 0.6f));
    }
    const Rect band{area.x + kTail, area.y, area.width - 2 * kTail, height};
    canvas.Shadow(Shape::Box(band.Moved({0, 6}), 6), kBlack.WithAlpha(0.5f), 10);
    canvas.Fill(Shape::Box(band, 6), Paint::Down({light, dark}));
    canvas.Outline(Shape::Box(band.Grown(-5), 4), edge.WithAlpha(0.7f), 2.5f);
}

// ---- the stars

void UIReportStars::Created()
{
    for (int i = 0; i < kMost; ++i) {
        const int side = i - kMost / 2; // the middle star is larger and higher
        const float size = side == 0 ? 196.0f : 150.0f;
        const auto place = [&](Object& object) {
            object.SetLocalPosition({static_cast<float>(side) * 176, side == 0 ? 22.0f : -6.0f, 0});
        };
        auto& hollow = Object::Make("hollow", &GetObject()).Add<UISprite>();
        hollow.SetSize(Vec2(size));
        hollow.SetDepth(2);
        place(hollow.GetObject());
        m_hollows[static_cast<std::size_t>(i)] = hollow;
        auto& lit = Object::Make("star", &GetObject()).Add<StarRating>();
        lit.most = 1;
        lit.SetStars(1);
        lit.SetSize(Vec2(size * 1.06f));
        lit.SetDepth(3);
        place(lit.GetObject());
        m_lit[static_cast<std::size_t>(i)] = lit;
    }
    Clear(0);
}

void UIReportStars::Clear(int before)
{
    m_count = 0;
    for (int i = 0; i < kMost; ++i) {
        m_hollows[static_cast<std::size_t>(i)]->SetName(i < before ? "icon_star_big_outline" : "icon_star_big_empty");
        m_lit[static_cast<std::size_t>(i)]->GetObject().SetActive(false);
    }
}

void UIReportStars::Light(int star)
{
    if (star < 1 || star > kMost) return;
    m_count = std::max(m_count, star);
    StarRating& lit = *m_lit[static_cast<std::size_t>(star) - 1];
    lit.GetObject().SetActive(true);
    lit.SetAlpha(0);
    lit.GetObject().SetLocalScale(Vec3(2.6f));
    Tweens::Fade(lit.GetObject(), 1, {.seconds = 0.12, .name = "Fade"});
    Tweens::Scale(lit.GetObject(), Vec3(1), {.seconds = 0.32, .ease = Ease::OutBack, .name = "Scale"});
    PlayEffect("fx_ui_report_star", m_hollows[static_cast<std::size_t>(star) - 1]->GetObject());
    PlayUISound("combat_victory_star_play");
}

} // namespace kelmor
