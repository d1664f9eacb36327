#pragma once

#include "config/ConfigCache.h"
#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>

namespace kelmor
{

// The running game as a whole: pause, the device's sleep and focus, quitting and fatal errors. For the soft restart see
// core/Restart.h.
class GameCore : public Singleton<GameCore>
{
    PLAIN_COMPONENT(GameCore)
public:
    // Whether start-up has finished.
    static bool IsReady() { return Exists() && Instance().m_isReady; }
    void SetReady() { m_isReady = true; }

    // Settings from scenes; null while there is no core.
    static ConfigCache* CachedConfig() { return ConfigCache::s_current; }

    // Pauses a battle: sets the time scale to 0.
    static void Pause();
    static void Resume();
    static bool IsPaused() { return Exists() && Instance().m_paused; }
    static double BaseTimescale();
    static void CheckTimescale(); // resets a time scale that a battle has left behind

    static void PreventSleep();
    static void RestoreSleep();

    // The app has regained focus. Screens whose data may be out of date ask the server for it here. While the game is paused,
    // the event waits until it resumes.
    static Event<>& OnApplicationInFocusNetworkRequest();

    static void PromptToQuit(bool restart);
    static bool PromptingQuit() { return Exists() && Instance().m_promptingQuit; }
    static void Exit();
    // Tells the player, then restarts the game.
    static void FatalError(const std::string& errorMsg);
    static void ReportError(const std::string& error); // to the crash reporter

    static bool DisplayFPS(); // saved on this device
    static void SetDisplayFPS(bool display);

    // The log-in page of the help desk, on the game server; empty if there is none.
    static std::string ZendeskAddr();
    // Links to the help desk or, before log-in, to the community's page. The caller has to escape the parameter.
    static std::string GenerateZendeskUrl(std::string_view paramName, std::string_view param);

private:
    void Created() override { ConfigCache::s_current = &m_configCache; }
    void Destroyed() override
    {
        if (CachedConfig() == &m_configCache) ConfigCache::s_current = nullptr; // otherwise the next core already exists
    }
    void Focus(bool focused) override;
    void AppResumed() override;
    void Quit() override;
    Process AskToQuit(bool restart);
    Process TellFatalError(std::string errorMsg);

    ConfigCache m_configCache;
    bool m_isReady = false;
    bool m_paused = false;
    bool m_promptingQuit = false;
    bool m_refreshAtResume = false;
    double m_originalTimeScale = 0;
};

} // namespace kelmor
