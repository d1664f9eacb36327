#include "collection/units/UISelectItemListView.h"

#include "core/ButtonMgr.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

namespace
{
constexpr float kCell = 118, kGap = 14, kStep = kCell + kGap, kGlide = 13;
} // namespace

void UISelectItemListView::Describe(Type<Self>& type) { type.On(OnItemClicked_, &Self::Tap); }

UISelectItemListView::UISelectItemListView()
{
    movement = Movement::Horizontal;
    effect = Effect::Stop;
    keepWithin = false; // it returns by itself
    perLine = 1;
    gap = kGap;
}

void UISelectItemListView::Started()
{
    UIRows::Started();
    On(Frame().onClipMove, &Self::Moved);
    On(onDragStart, &Self::Hold);
    On(onDragEnd, &Self::LetGo);
}

void UISelectItemListView::Show(std::vector<UIHeroSelectInfo> rows)
{
    const bool isFirst = Records().empty();
    UIRows::Show(std::move(rows), {.keepPlace = true});
    Center(isFirst);
}

int UISelectItemListView::IndexOf(std::string_view id) const
{
    const auto found = std::ranges::find(Records(), id, &UIHeroSelectInfo::id);
    return found == Records().end() ? -1 : static_cast<int>(found - Records().begin());
}

void UISelectItemListView::Center(bool atOnce)
{
    const int chosen = IndexOf(Chosen());
    if (chosen < 0 || !Frame().IsClipping()) return;
    const float half = Frame().FinalClip().Width() / 2 - kGap;
    const float length = static_cast<float>(Records().size()) * kStep - kGap;
    float middle = static_cast<float>(chosen) * kStep + kCell / 2; // of the strip, in the frame's
    middle = length <= 2 * half ? length / 2 : std::clamp(middle, half, length - half);
    const Vec2 by(Frame().FinalClip().Center().x - middle, 0);
    if (atOnce)
        ScrollBy(by);
    else
        Frame().Glide(GetObject().LocalPosition() + Vec3(by, 0), kGlide);
}

void UISelectItemListView::Select(std::string_view id, bool atOnce)
{
    if (m_heldAt >= 0) return; // a touch takes precedence
    Choose(std::string(id));
    Center(atOnce);
}

void UISelectItemListView::Hold()
{
    m_heldAt = IndexOf(Chosen());
    m_from = GetObject().LocalPosition().x;
}

// While dragging, marks the portrait that would be selected.
void UISelectItemListView::Moved()
{
    if (m_heldAt < 0 || Records().empty()) return;
    const auto steps = static_cast<int>(std::lround((m_from - GetObject().LocalPosition().x) / kStep));
    Choose(Records()[static_cast<std::size_t>(std::clamp(m_heldAt + steps, 0, static_cast<int>(Records().size()) - 1))].id);
}

void UISelectItemListView::LetGo()
{
    m_heldAt = -1;
    const std::string id = Chosen();
    Center(false);
    if (!id.empty() && ButtonMgr::NotifyButtonActivate("HeroListSelect_" + id)) ItemSelectCallBack(id);
}

void UISelectItemListView::Tap(const Thing& who)
{
    if (!ButtonMgr::NotifyButtonActivate("HeroListSelect_" + who.id)) return;
    who.id == Chosen() ? onChosenTapped() : ItemSelectCallBack(who.id);
}

} // namespace kelmor
