#pragma once

#include "config/ServerTime.h"
#include "engine/Process.h"
#include "engine/Singleton.h"

namespace kelmor
{

// A countdown that also tells when to update its display. For a time that may not exist, use Deadline.
class GameTimer
{
public:
    static constexpr double UPDATE_INTERVAL_DEFAULT = 0.1;
    explicit GameTimer(double remainingTime, double updateInterval = UPDATE_INTERVAL_DEFAULT);

    double Remaining() const; // seconds; 0 when the time is up
    double Passing() const;   // seconds since the time was up
    // Call this each frame; true if the display should be updated. Time left over from a long frame is dropped.
    bool Update();

private:
    double m_dueTime;
    double m_updateInterval;
    double m_deltaTime = 0;
};

// Checks once a minute, and after the app has regained focus, whether the player's calendar day has changed. The first check
// always raises the event.
class DailyTimerMgr : public Singleton<DailyTimerMgr>
{
    PLAIN_COMPONENT(DailyTimerMgr)
public:
    static constexpr float CHECK_STEP = 60;
    Event<> onLocalDayChanged;

private:
    void Created() override;
    Process Watch();
    void Check();
    DateTime m_lastDate;
};

} // namespace kelmor
