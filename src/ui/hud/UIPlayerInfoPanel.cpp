#include "ui/hud/UIPlayerInfoPanel.h"

#include "engine/Tween.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/ui/UITouch.h"
#include "player/PlayerMgr.h"
#include "ui/UIPortrait.h"

namespace kelmor
{

void UIPlayerInfoPanel::Describe(Type<Self>& type) { type.On(OnClick_, &Self::Tap); }

float UIPlayerInfoPanel::ShareOf(const UIPlayerInfo& info)
{
    if (info.level >= PlayerMgr::kMostLevels || info.expTotal <= 0) return 1;
    return std::clamp(static_cast<float>(info.expCurrent) / static_cast<float>(info.expTotal), 0.0f, 1.0f);
}

void UIPlayerInfoPanel::SetInfo(const UIPlayerInfo& info)
{
    if (m_isKnown && info == m_info) return;
    const bool isSamePlayer = m_isKnown && info.playerID == m_info.playerID;
    const bool isLevelUp = isSamePlayer && info.level > m_info.level;
    const bool runs = (isLevelUp || (isSamePlayer && info.level == m_info.level)) && IsActive();
    if (!isLevelUp || !runs) m_level = info.level; // a new level is shown when the bar is full
    m_info = info;
    const float share = ShareOf(info), goal = share + (isLevelUp ? 1 : 0);
    Tweens::Stop(GetObject(), "experience");
    if (!runs)
        m_share = share;
    else if (goal != m_share)
        Tweens::Value(GetObject(), m_share, goal, {.seconds = 1.5, .ease = Ease::Linear, .name = "experience"})
            .OnStep(*this, &Self::Fill);
    m_isKnown = true;
    Changed();
}

void UIPlayerInfoPanel::Fill(float share)
{
    if (share >= 1 && m_level < m_info.level) m_level = m_info.level;
    const bool isPastEnd = share > 1 || (share == 1 && ShareOf(m_info) < 1);
    m_share = isPastEnd ? share - 1 : share;
    Changed();
}

void UIPlayerInfoPanel::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect portrait{area.x, area.y, area.height, area.height};
    const Rect plate{portrait.Center().x, area.y + 12, area.Right() - portrait.Center().x, area.height - 30};
    theme::PaintSurface(canvas, theme::Surface::Bar, plate);

    UIPortrait::Paint(canvas, portrait, m_info.icon, m_info.frameIcon, m_level);

    const float left = portrait.Right() + 12, width = plate.Right() - left - 20;
    const TextBlock name(m_info.name, {.size = 28, .bold = true}, {{width, 36}, Overflow::Shrink, 1, true});
    name.Draw(canvas, {left, plate.y + 8});
    const Rect bar{left, plate.Bottom() - 32, width, 16};
    canvas.Fill(Shape::Box(bar, 8), theme::kNight);
    if (m_share > 0) {
        const Rect full{bar.x + 2, bar.y + 2, std::max((bar.width - 4) * m_share, 12.0f), bar.height - 4};
        canvas.Fill(Shape::Box(full, 6), Paint::Down({Color::Hex(0xA6E08F), theme::kGood}));
    }
}

} // namespace kelmor
