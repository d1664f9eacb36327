#pragma once

#include "engine/ui/UIPictures.h"

namespace kelmor
{

// A number that is animated from one value to another.
//     gold->SetPlayInfo(before, after, 1);              over a second
//     stars->SetPlayInfo(0, 12);                        at once
class UIReportLabelControl : public UILabel
{
    PLAIN_COMPONENT(UIReportLabelControl)
    // `format` contains {0} for the number. Starts after the delay. If the label isn't visible, the final value is set at once.
    void SetPlayInfo(int from, int to, float time = 0, float delay = 0, std::string format = "{0}");
    int lastValue = 0; // the value shown last

protected:
    void Update() override;

private:
    void GoToPlay() { m_isPlay = m_from != m_to; }
    void Write(int value);
    int m_from = 0, m_to = 0;
    float m_curTime = 0, m_animationTime = 1;
    bool m_isPlay = false;
    std::string m_formatStr = "{0}";
};

} // namespace kelmor
