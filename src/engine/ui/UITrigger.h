#pragma once

#include "engine/ui/UITouch.h"

namespace kelmor
{

// Provides events for the messages that a widget receives:
//     auto& trigger = card.GetObject().GetOrAdd<UITrigger>();
//     On(trigger.onPress, &Self::ShowTip);
class UITrigger : public Component
{
    COMPONENT(UITrigger)

    Event<UITrigger&> onPress, onRelease, onClick, onDragStart, onDragEnd, onDragOver, onDragOut;
    // The movement in pixels; without a listener, the drag goes to the object above this one in the tree.
    Event<UITrigger&, Vec2> onDrag;
    Event<UITrigger&, Ref<Object>> onDrop; // the object that was dropped here
    Event<UITrigger&, bool> onSelect;

private:
    void Press(const bool& down) { (down ? onPress : onRelease)(*this); }
    void Click() { onClick(*this); }
    void DragStart() { onDragStart(*this); }
    void Drag(const Vec2& by) { onDrag(*this, by); }
    void DragEnd() { onDragEnd(*this); }
    void Over() { onDragOver(*this); }
    void Out() { onDragOut(*this); }
    void Drop(const Ref<Object>& what) { onDrop(*this, what); }
    void Select(const bool& selected) { onSelect(*this, selected); }
};

} // namespace kelmor
