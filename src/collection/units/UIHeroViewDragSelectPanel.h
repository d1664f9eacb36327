#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// An invisible area over a character. Swiping across it selects the previous or next one, once for each touch.
//     On(dragSelectPanel->OnHeroDragSelect, &Self::Neighbour);      void Neighbour(const bool& isLeft);
class UIHeroViewDragSelectPanel : public UIWidget
{
    COMPONENT(UIHeroViewDragSelectPanel)
    UIHeroViewDragSelectPanel() { SetTouchable(true); }
    float minDrag = 120; // units
    Event<bool> OnHeroDragSelect;

private:
    void Press(const bool& isDown);
    void Drag(const Vec2& pixels);
    float m_way = 0;
    bool m_isTold = false;
};

} // namespace kelmor
