#include "ui/AutoRectPanel.h"

namespace kelmor
{
namespace
{
constexpr float kClosed = 0.05f; // a smaller share counts as closed
} // namespace

void AutoRectPanel::Describe(Type<Self>& type)
{
    type.Fields<&Self::chatBackground, &Self::backgroundOffset, &Self::chatMessageRoot, &Self::sliderThumb, &Self::slider>();
}

void AutoRectPanel::Started()
{
    if (!sliderThumb) return;
    sliderThumb->OnPressed(*this, &Self::OnThumbClicked);
    auto& trigger = sliderThumb->GetObject().GetOrAdd<UITrigger>();
    On(trigger.onDragStart, &Self::DragBegins);
    On(trigger.onDrag, &Self::Dragged);
    On(trigger.onDragEnd, &Self::DragEnds);
}

void AutoRectPanel::RectPanel()
{
    if (!chatMessageRoot || !slider) return;
    if (sliderThumb) sliderThumb->GetObject().SetActive(!chatMessageRoot->Children().empty());
    if (!m_wasDrag) ForceRectPanel();
}

float AutoRectPanel::ForceRectPanel()
{
    const float room = chatBackground ? chatBackground->Height() - backgroundOffset : 0;
    if (room > 0 && !chatMessageRoot->Children().empty()) {
        slider->Set(std::min(WidgetBounds(*chatMessageRoot).Height() / room, 1.0f));
        onResized();
    }
    return m_preSliderValue = slider->Value();
}

void AutoRectPanel::OnThumbClicked()
{
    m_wasDrag = true;
    if (slider->Value() >= kClosed)
        slider->Set(0);
    else if (m_preSliderValue >= kClosed)
        slider->Set(m_preSliderValue);
    else
        ForceRectPanel();
}

void AutoRectPanel::DragEnds()
{
    onResized();
    m_preSliderValue = slider->Value();
    RectPanel();
    m_isDraging = false;
}

} // namespace kelmor
