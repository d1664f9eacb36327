#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <set>
#include <string>

namespace kelmor
{

// Nobody plays: the player is asked whether they are still there, and until they answer the game saves power. It looks at the
// screens that "IdleScreens" names. Changing a screen and opening a dialog count as playing; features tell the rest:
//     IdleDetector::Ping();
class IdleDetector : public Singleton<IdleDetector>
{
    PLAIN_COMPONENT(IdleDetector)
public:
    static void Init() { Instance(); }
    static void Ping();
    static void SetPaused(bool paused); // for who waits for the player by itself; going on counts as playing

private:
    void Created() override;
    void NotePlaying();
    void CheckIdle();
    Process AskWhetherThere();
    bool IsCurrentlyIgnored() const;

    std::set<std::string> m_monitoredScreens, m_ignoredDialogs;
    double m_lastActiveTime = 0; // of the game
    Process m_asking;
};

} // namespace kelmor
