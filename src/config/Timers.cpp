#include "config/Timers.h"

#include "engine/Engine.h"

#include <algorithm>

namespace kelmor
{

GameTimer::GameTimer(double remainingTime, double updateInterval)
    : m_dueTime(KUtility::realtimeSinceStartup() + remainingTime), m_updateInterval(updateInterval)
{}

double GameTimer::Remaining() const { return std::max(0.0, m_dueTime - KUtility::realtimeSinceStartup()); }
double GameTimer::Passing() const { return std::max(0.0, KUtility::realtimeSinceStartup() - m_dueTime); }

bool GameTimer::Update()
{
    m_deltaTime += Clock::Frame();
    if (m_deltaTime < m_updateInterval) return false;
    m_deltaTime = 0;
    return true;
}

void DailyTimerMgr::Created()
{
    GetObject().SetName("DailyTimer"); // the soft restart finds it by this name
    On(KUtility::OnRealTimeUpdate, &Self::Check);
    Watch();
}

Process DailyTimerMgr::Watch()
{
    for (;; Check()) co_await RealSeconds(CHECK_STEP);
}

void DailyTimerMgr::Check()
{
    const DateTime now = KUtility::UserNow();
    if (now.Day() <= m_lastDate.Day() && now.Month() <= m_lastDate.Month() && now.Year() <= m_lastDate.Year()) return;
    m_lastDate = now;
    onLocalDayChanged();
}

} // namespace kelmor
