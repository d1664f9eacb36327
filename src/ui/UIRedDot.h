#pragma once

#include "engine/ui/UIWidget.h"

namespace kelmor
{

// The red dot of a row or cell that knows for itself whether there is something to take: it is activated then. Where a feature
// has to be asked, it is a notice (ui/Notices.h).
class UIRedDot : public UIWidget
{
    PLAIN_COMPONENT(UIRedDot)
    UIRedDot() { SetSize({34, 34}); }
    static void Paint(Canvas& canvas, const Rect& area);

private:
    void Draw(Canvas& canvas, const Rect& area) const override { Paint(canvas, area); }
};

} // namespace kelmor
