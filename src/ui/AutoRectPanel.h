#pragma once

// Not used yet: a slider that follows the height of the chat's messages.

#include "engine/ui/UIButton.h"
#include "engine/ui/UITrigger.h"

namespace kelmor
{

// Keeps the slider as high as the chat's messages until the player moves it. A tap on its thumb closes or opens the area.
class AutoRectPanel : public Component
{
    COMPONENT(AutoRectPanel)
    Ref<UIWidget> chatBackground; // its height, less the offset, limits the area
    float backgroundOffset = 0;
    Ref<Object> chatMessageRoot;
    Ref<UIButton> sliderThumb;
    Ref<UISlider> slider;

    Event<> onResized; // the messages must be arranged again
    void RectPanel();  // call when messages have been added or removed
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
    float m_preSliderValue = 0; // last position set by the player
};

} // namespace kelmor
