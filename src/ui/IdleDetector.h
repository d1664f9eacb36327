#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <set>
#include <string>

namespace kelmor
{

// Detects that the player is inactive, on the screens of the setting "IdleScreens". Then asks whether the player is still
// there, and saves power until the answer. Switching screens and opening dialogs count as activity; features report other
// activity:
//     IdleDetector::Ping();
class IdleDetector : public Singleton<IdleDetector>
{
    PLAIN_COMPONENT(IdleDetector)
public:
    static void Init() { Instance(); }
    static void Ping();
    static void SetPaused(bool paused); // for features that wait for the player themselves; unpausing counts as activity

private:
    void Created() override;
    void AppPaused() override { SetPaused(true); } // a player who is away isn't asked
    void AppResumed() override { SetPaused(false); }
    void NotePlaying();
    void CheckIdle();
    Process AskWhetherThere();
    bool IsCurrentlyIgnored() const;

    std::set<std::string> m_monitoredScreens, m_ignoredDialogs;
    double m_lastActiveTime = 0; // in game time
    Process m_asking;
};

} // namespace kelmor
