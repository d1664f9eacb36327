#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <optional>

namespace kelmor
{

// Carries out what core/Restart.h asks for: nothing is left of the session but this manager, and the launcher begins anew.
// What is kept on the device survives. Who has been away for long gets a restart, too.
class RestartMgr : public Singleton<RestartMgr>
{
    PLAIN_COMPONENT(RestartMgr)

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
