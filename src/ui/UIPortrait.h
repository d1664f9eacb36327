#pragma once

#include "engine/ui/UIPictures.h"

#include <algorithm>
#include <string>

namespace kelmor
{

// A player's portrait with frame and, if given, level.
//     portrait->Show(info.icon, info.frameIcon, info.level);
class UIPortrait : public UITexture
{
    PLAIN_COMPONENT(UIPortrait)
    UIPortrait() { SetSize({116, 116}); }

    void Show(std::string icon, std::string frame = {}, int level = 0);
    static void Paint(Canvas& canvas, const Rect& area, const std::string& icon, const std::string& frame, int level = 0);

private:
    void Draw(Canvas& canvas, const Rect& area) const override { Paint(canvas, area, m_icon, m_frame, m_level); }
    float Spill() const override { return std::max(8.0f, Width() * 0.09f); }
    std::string m_icon, m_frame;
    int m_level = 0;
};

} // namespace kelmor
