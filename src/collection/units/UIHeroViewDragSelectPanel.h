#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// Lies over somebody in person: a finger drawn across leads to his neighbour, once for each touch.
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
