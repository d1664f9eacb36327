#include "engine/ui/UITrigger.h"

namespace kelmor
{

void UITrigger::Describe(Type<Self>& type)
{
    type.On(OnPress_, &Self::Press);
    type.On(OnClick_, &Self::Click);
    type.On(OnDragStart_, &Self::DragStart);
    type.On(OnDrag_, &Self::Drag);
    type.On(OnDragEnd_, &Self::DragEnd);
    type.On(OnDragOver_, &Self::Over);
    type.On(OnDragOut_, &Self::Out);
    type.On(OnDrop_, &Self::Drop);
    type.On(OnSelect_, &Self::Select);
}

} // namespace kelmor
