#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>

namespace kelmor
{

// Carries out the restarts of core/Restart.h: destroys everything of the session except this manager and starts the launcher
// again. Data kept on the device remains. Also restarts after the app has been in the background for a long time.
class RestartMgr : public Singleton<RestartMgr>
{
    PLAIN_COMPONENT(RestartMgr)

    bool IsAway() const { return m_pauseTime.has_value(); } // the window is minimised

private:
    void Created() override;
    void Destroyed() override;
    void AppPaused() override;
    void AppResumed() override;
    void RestartGame(double delay);
    Process RestartGameProcess();
    void KillAll() const;

    double m_scheduledTime = 0; // real time
    std::optional<double> m_pauseTime;
};

} // namespace kelmor
