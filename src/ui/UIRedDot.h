#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// A red dot that a row or cell shows and hides itself. If the feature has to be asked, use a notice (ui/Notices.h).
class UIRedDot : public UIWidget
{
    PLAIN_COMPONENT(UIRedDot)
    UIRedDot() { SetSize({34, 34}); }
    static void Paint(Canvas& canvas, const Rect& area);

private:
    void Draw(Canvas& canvas, const Rect& area) const override { Paint(canvas, area); }
};

} // namespace kelmor
