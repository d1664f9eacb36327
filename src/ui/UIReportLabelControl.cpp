#include "ui/UIReportLabelControl.h"

#include "engine/Engine.h"
#include "engine/Numbers.h"
#include "engine/TextFormat.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{

void UIReportLabelControl::SetPlayInfo(int from, int to, float time, float delay, std::string format)
{
    Cancel(&UIReportLabelControl::GoToPlay);
    m_formatStr = std::move(format);
    m_from = from;
    m_to = to;
    m_curTime = 0;
    m_animationTime = time;
    m_isPlay = false;
    if (time <= 0 || !IsActive()) return Write(to);
    Write(from);
    Later(delay, &UIReportLabelControl::GoToPlay);
}

void UIReportLabelControl::Write(int value)
{
    lastValue = value;
    constexpr int kShort = 10000; // this and larger numbers are shortened
    SetText(Format(m_formatStr, value < kShort ? UIUtility::NumFormat(value) : UIUtility::StatsFormat(value)));
}

void UIReportLabelControl::Update()
{
    if (!m_isPlay) return;
    m_curTime = std::min(m_curTime + static_cast<float>(Clock::Frame()), m_animationTime);
    m_isPlay = m_curTime < m_animationTime;
    const int value = RoundUp(std::lerp(static_cast<double>(m_from), static_cast<double>(m_to), m_curTime / m_animationTime));
    if (value != lastValue) Write(value);
}

} // namespace kelmor
