#include "ui/hud/UICommonBuffPanel.h"

#include "config/Configurations.h"
#include "engine/draw/Canvas.h"
#include "engine/ui/UIScrollView.h"
#include "ui/Marks.h"
#include "ui/UIRedDot.h"
#include "ui/UIThingCell.h"
#include "ui/UIUtility.h"

#include <cmath>

namespace kelmor
{
namespace
{
const Setting<int> kTolerance{"CommonBuffLeftTimeComparer", 5}; // seconds
constexpr Vec2 kRoom{580, 160};                                 // what doesn't fit scrolls
constexpr float kFirst = 52;                                    // the centre of the first
} // namespace

// ---- item

void UICommonBuffItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::timeLabel, &Self::detailDesc>();
    type.On(OnClick_, &Self::Press);
}

void UICommonBuffItem::Created()
{
    UIWidget::Created();
    const auto arrange = [this](UILabel& label, float y, const Color& color) {
        label.SetSize({Width() + 8, 34});
        label.SetDepth(Depth() + 1);
        label.SetLook({.size = theme::kSmallSize,
                       .bold = true,
                       .color = color,
                       .effect = TextEffect::Outline8,
                       .effectColor = theme::kNight,
                       .align = Align::Center});
        label.GetObject().SetLocalPosition({0, y, 0});
    };
    arrange(*timeLabel, -Height() / 2 + 19, theme::kText);
    arrange(*detailDesc, -Height() / 2 - 12, theme::kGold);
}

bool UICommonBuffItem::Shows(const UICommonBuffInfo& info) const
{
    if (info.Id != m_info.Id || info.icon != m_info.icon || info.locDesc != m_info.locDesc || info.redDot != m_info.redDot)
        return false;
    if (info.leftTime < 0 || !m_end) return info.leftTime < 0 && !m_end;
    return !m_end.HasPassed() && std::abs(m_end.Remaining() - info.leftTime) <= kTolerance;
}

void UICommonBuffItem::SetContent(const UICommonBuffInfo& info)
{
    m_info = info;
    ShowsTip(&Self::BuffTip, info.CanBePressed() ? kLongPress : 0)(*this, *this);
    if (!info.Id.empty()) GetObject().SetName(info.Id);
    m_end = Deadline::After(info.leftTime);
    timeLabel->Show(m_end, "", &UICommonBuffPanel::OnTimeEnd, {.singleNum = info.useSingleNum});
    detailDesc->SetText(info.detailDesc.empty() ? "" : UIUtility::GetLocal(info.detailDesc));
    Changed();
}

void UICommonBuffItem::Press()
{
    const UICommonBuffInfo info = m_info; // they may change the list
    if (info.enterCallback) info.enterCallback(info.Id);
    if (info.onClickCallback) info.onClickCallback();
}

// Beside the player's card, which stays in sight.
Tip UICommonBuffItem::BuffTip()
{
    Tip tip = m_info.locDesc.IsEmpty() ? Tip() : Tip(UIResTipsInfo{m_info.locDesc});
    tip.place = {-100, 370};
    return tip;
}

void UICommonBuffItem::Draw(Canvas& canvas, const Rect& area) const
{
    const Rect square{area.x, area.y, area.width, area.width}, whole = m_end ? area : square; // the time is below
    const Shape tile = Shape::Box(whole.Grown(-4), 14);
    if (m_info.showFx) canvas.Shadow(tile, theme::kGold.WithAlpha(0.9f), 8);
    canvas.Fill(tile, Paint::Down({theme::kPanelTop.WithAlpha(0.9f), theme::kInset.WithAlpha(0.9f)}));
    if (m_info.showIconFrame || m_info.CanBePressed())
        canvas.Outline(Shape::Box(whole.Grown(-5), 13), Paint::Down({theme::kGold, theme::kGoldDeep}), 3);
    DrawPicture(canvas, m_info.icon, square.Grown(-14));
    if (m_info.redDot) UIRedDot::Paint(canvas, {area.Right() - 27, area.y - 3, 30, 30});
}

// ---- panel

void UICommonBuffPanel::Created()
{
    auto& view = GetObject().GetOrAdd<UIScrollView>();
    view.movement = UIScrollView::Movement::Horizontal;
    view.dragOnlyIfLarger = true;
    view.SetTouchable(false); // touches beside the icons reach the city
    if (const UIPanel* hud = GetObject().Parent() ? GetObject().Parent()->GetAbove<UIPanel>() : nullptr)
        view.Frame().SetDepth(hud->Depth() + 1);
    view.SetRoom(kRoom);
}

void UICommonBuffPanel::SetContent(IUICommonBuffInfoProvider* provider)
{
    if (m_infoProvider) Off(m_infoProvider->OnBuffInfoUpdate, &Self::HandleBuffInfoUpdate);
    m_infoProvider = provider;
    if (!provider) return;
    On(provider->OnBuffInfoUpdate, &Self::HandleBuffInfoUpdate);
    HandleBuffInfoUpdate();
}

void UICommonBuffPanel::HandleBuffInfoUpdate()
{
    if (m_infoProvider) SetBuffInfo(m_infoProvider->GetBuffs());
}

// Updates a moment later, because the provider's clock may still have some time left.
void UICommonBuffPanel::OnTimeEnd()
{
    if (!IsPending(&Self::HandleBuffInfoUpdate)) Later(0.1, &Self::HandleBuffInfoUpdate);
}

void UICommonBuffPanel::SetBuffInfo(const std::vector<UICommonBuffInfo>& infos)
{
    std::size_t shown = 0;
    for (const UICommonBuffInfo& info : infos) {
        if (info.leftTime == 0) continue;
        if (shown == m_items.size()) {
            Object& object = Object::Make("buff", &GetObject());
            object.SetLocalPosition({kFirst + kStep * static_cast<float>(shown), kRoom.y / 2 - 68, 0});
            m_items.emplace_back(object.Add<UICommonBuffItem>());
        }
        UICommonBuffItem& item = *m_items[shown++];
        if (!item.Shows(info) || !item.GetObject().IsActiveSelf()) item.SetContent(info);
        item.GetObject().SetActive(true);
    }
    for (std::size_t i = shown; i < m_items.size(); ++i) m_items[i]->GetObject().SetActive(false);
    auto* view = GetObject().Get<UIScrollView>();
    if (std::exchange(m_shown, shown) == shown) return;
    if (view) view->ResetPosition();
    onCount();
}

std::vector<UICommonBuffItem*> UICommonBuffPanel::Items() const
{
    std::vector<UICommonBuffItem*> shown;
    for (const Ref<UICommonBuffItem>& item : m_items)
        if (item && item->GetObject().IsActiveSelf()) shown.push_back(item.Get());
    return shown;
}

} // namespace kelmor
