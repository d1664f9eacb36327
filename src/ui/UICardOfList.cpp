#include "ui/UICardOfList.h"

#include "engine/ui/UIRows.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void UICardOfList::Describe(Type<Self>& type) { type.Fields<&Self::list, &Self::least>(); }

void UICardOfList::Disabled() { m_shown = 0; }

void UICardOfList::LateUpdate()
{
    auto* group = list ? list->Get<IFitsHeight>() : nullptr;
    auto* rows = list && !group ? list->Get<UIRowsBase>() : nullptr;
    if (!group && !rows) return;
    const Vec2 room = rows ? rows->Frame().BaseClip().Size() : Vec2(0, group->HeightNow());
    const float wanted = rows ? rows->WantedHeight() : group->HeightWanted();
    const bool isKnown = rows ? wanted > 0 || rows->Count() == 0 : wanted >= 0;
    if (m_most <= 0) m_most = room.y;
    if (!isKnown || m_most <= 0) return;
    m_shown = std::clamp(std::max(m_shown, wanted), std::min(least, m_most), m_most);
    if (std::abs(m_shown - room.y) < 1) return;
    Grow(m_shown - room.y, rows ? rows->Frame().FinalClip().Center().y : 0);
    if (rows)
        rows->SetRoom({room.x, m_shown});
    else
        group->FitHeight(m_shown);
}

// Keeps the list's centre in place and moves the widgets above and below. `middle`: the centre of the frame of a scrolled list,
// whose object moves.
void UICardOfList::Grow(float by, float middle)
{
    auto& card = *GetObject().Get<UIWidget>();
    card.SetSize({card.Width(), card.Height() + by});
    const Object* group = list.Get(); // the list's ancestor that is a sibling of the card
    for (; group->Parent() != GetObject().Parent(); group = group->Parent()) middle += group->LocalPosition().y;
    middle += group->LocalPosition().y;
    const float edge = (m_shown - by) / 2;
    for (Object* beside : GetObject().Parent()->Children()) {
        const Vec3 place = beside->LocalPosition();
        const float away = place.y - middle;
        if (beside == group || beside == &GetObject() || std::abs(away) < edge) continue;
        beside->SetLocalPosition({place.x, place.y + (away > 0 ? by : -by) / 2, place.z});
    }
}

} // namespace kelmor
