#include "ui/StarRating.h"

#include "engine/draw/Canvas.h"
#include "engine/draw/Theme.h"

namespace kelmor
{

void StarRating::Describe(Type<Self>& type) { type.Fields<&Self::most, &Self::leftToRight, &Self::m_count>(); }

void StarRating::SetStars(int count)
{
    if (std::exchange(m_count, std::clamp(count, 0, most)) != m_count) Changed();
}

void StarRating::Mark(bool& mark, bool value)
{
    if (std::exchange(mark, value) != value) Changed();
}

void StarRating::Draw(Canvas& canvas, const Rect& area) const
{
    const float step = std::min(area.height, area.width / static_cast<float>(std::max(most, 1)));
    const float left = area.Center().x - step * static_cast<float>(most - 1) / 2;
    for (int i = 0; i < most; ++i) {
        const bool isLit = leftToRight ? i < m_count : i >= most - m_count;
        const Shape star = Shape::Star({left + step * static_cast<float>(i), area.Center().y + step * 0.03f}, step * 0.46f, 5);
        const Paint paint = !isLit        ? Paint(theme::kInset.WithAlpha(0.7f))
                            : m_isInvalid ? Paint::Down({theme::kMuted, theme::kEdge})
                                          : Paint::Down({Color::Hex(0xFFE29A), theme::kGoldDeep});
        canvas.Fill(star, paint);
        canvas.Outline(star,
                       !isLit         ? theme::kEdge.WithAlpha(0.8f)
                       : m_isSelected ? kWhite
                                      : theme::kNight.WithAlpha(0.8f),
                       isLit && m_isSelected ? 3.0f : 1.5f);
    }
}

} // namespace kelmor
