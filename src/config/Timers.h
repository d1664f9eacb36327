#pragma once

#include "config/ServerTime.h"
#include "engine/Process.h"
#include "engine/Singleton.h"

namespace kelmor
{

// A countdown that also says when it is time to write it anew. A time that may be absent is a Deadline.
class GameTimer
{
public:
    static constexpr double UPDATE_INTERVAL_DEFAULT = 0.1;
    explicit GameTimer(double remainingTime, double updateInterval = UPDATE_INTERVAL_DEFAULT);

    double Remaining() const; // seconds, 0 once it is due
    double Passing() const;   // seconds since it was due
    // Once a frame; true on a tick. What a frame is too long doesn't count for the next tick.
    bool Update();

private:
    double m_dueTime;
    double m_updateInterval;
    double m_deltaTime = 0;
};

// Looks once a minute whether the user's calendar day has changed; the first look always says so.
class DailyTimerMgr : public Singleton<DailyTimerMgr>
{
    PLAIN_COMPONENT(DailyTimerMgr)
public:
    static constexpr float CHECK_STEP = 60;
    Event<> onLocalDayChanged;

private:
    void Created() override;
    Process Watch();
    DateTime m_lastDate;
};

} // namespace kelmor
