#include "collection/units/UIHeroViewDragSelectPanel.h"

#include "engine/ui/UIRoot.h"
#include "engine/ui/UITouch.h"

namespace kelmor
{

void UIHeroViewDragSelectPanel::Describe(Type<Self>& type)
{
    type.Fields<&Self::minDrag>();
    type.On(OnPress_, &Self::Press);
    type.On(OnDrag_, &Self::Drag);
}

void UIHeroViewDragSelectPanel::Press(const bool& isDown)
{
    if (!isDown) return;
    m_way = 0;
    m_isTold = false;
}

void UIHeroViewDragSelectPanel::Drag(const Vec2& pixels)
{
    const UIRoot* root = UIRoot::Above(GetObject());
    m_way += pixels.x * (root ? root->UnitsPerPixel() : 1);
    if (m_isTold || std::abs(m_way) < minDrag) return;
    m_isTold = true;
    OnHeroDragSelect(m_way > 0); // swiping to the right shows the unit on the left
}

} // namespace kelmor
