#include "ui/UIPortrait.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "ui/Marks.h"

namespace kelmor
{

void UIPortrait::Show(std::string icon, std::string frame, int level)
{
    if (icon == m_icon && frame == m_frame && level == m_level) return;
    m_icon = std::move(icon);
    m_frame = std::move(frame);
    m_level = level;
    Changed();
}

void UIPortrait::Paint(Canvas& canvas, const Rect& area, const std::string& icon, const std::string& frame, int level)
{
    const float unit = area.width / 116;
    const Rect face = area.Grown(-5 * unit);
    canvas.Shadow(Shape::Oval(face.Moved({0, 3 * unit})), kBlack.WithAlpha(0.5f), 5);
    canvas.Fill(Shape::Oval(face), Paint::Down({theme::kEdge, theme::kInset}));
    {
        const auto kept = canvas.Keep();
        canvas.Clip(Shape::Oval(face));
        DrawPicture(canvas, icon, face);
    }
    canvas.Outline(Shape::Oval(face.Grown(-2 * unit)), Paint::Down({theme::kGold, theme::kGoldDeep}), 5 * unit);
    DrawPicture(canvas, frame, area.Grown(9 * unit));
    if (level <= 0) return;

    const float side = 42 * std::max(unit, 0.9f);
    const Rect badge{area.x, area.Bottom() - side, level < 100 ? side : 1.35f * side, side};
    const Shape pill = Shape::Box(badge, side / 2);
    canvas.Fill(pill, Paint::Down({theme::kGold, theme::kGoldDeep}));
    canvas.Outline(pill, theme::kNight, 3);
    const TextBlock number(
        std::to_string(level),
        {.size = std::max(side * 0.6f, theme::kSmallSize), .bold = true, .color = theme::kDark, .align = Align::Center},
        {{badge.width, side}, Overflow::Shrink, 1});
    number.Draw(canvas, {badge.x, badge.Center().y - number.Size().y / 2});
}

} // namespace kelmor
