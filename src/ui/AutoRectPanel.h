#pragma once

// Not used yet: a slider that follows the height of the chat's messages.

#include "engine/ui/UIButton.h"
#include "engine/ui/UITrigger.h"

namespace kelmor
{

// Keeps the slider of the chat's area as high as its messages, until the player has moved it. A tap on its thumb closes the
// area, and the next one opens it again.
class AutoRectPanel : public Component
{
    COMPONENT(AutoRectPanel)
    Ref<UIWidget> chatBackground; // as high as the area may be, less the offset
    float backgroundOffset = 0;
    Ref<Object> chatMessageRoot;
    Ref<UIButton> sliderThumb;
    Ref<UISlider> slider;

    Event<> onResized; // the messages have to be placed anew
    void RectPanel();  // after messages have come or gone
    float ForceRectPanel();
    bool IsDragging() const { return m_isDraging; }

protected:
    void Started() override;
    void Enabled() override { RectPanel(); }
    void AppPaused() override { m_isDraging = false; }

private:
    void OnThumbClicked();
    void DragBegins() { m_isDraging = true; }
    void Dragged(UITrigger&, Vec2 by) { m_wasDrag |= by.y != 0; }
    void DragEnds();
    bool m_wasDrag = false, m_isDraging = false;
    float m_preSliderValue = 0; // as the player left it
};

} // namespace kelmor
