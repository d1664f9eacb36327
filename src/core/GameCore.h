#pragma once

#include "config/ConfigCache.h"
#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>

namespace kelmor
{

// What concerns the running game as a whole: its pause, the device's sleep and focus, quitting, and errors that nothing
// survives. To begin anew: core/Restart.h.
class GameCore : public Singleton<GameCore>
{
    PLAIN_COMPONENT(GameCore)
public:
    // The start-up is complete.
    static bool IsReady() { return Exists() && Instance().m_isReady; }
    void SetReady() { m_isReady = true; }

    // What scenes bring along; null while there is no core.
    static ConfigCache* CachedConfig() { return ConfigCache::s_current; }

    // The battle's pause, with a time scale of 0.
    static void Pause();
    static void Resume();
    static bool IsPaused() { return Exists() && Instance().m_paused; }
    static double BaseTimescale();
    static void CheckTimescale(); // puts back one that a battle has left behind

    static void PreventSleep();
    static void RestoreSleep();

    // The player is back. Who shows what the server may have changed in the meantime asks for it here; during a pause that
    // waits for its end.
    static Event<>& OnApplicationInFocusNetworkRequest();

    static void PromptToQuit(bool restart);
    static bool PromptingQuit() { return Exists() && Instance().m_promptingQuit; }
    static void Exit();
    // Tells the player, and begins anew.
    static void FatalError(const std::string& errorMsg);
    static void ReportError(const std::string& error); // to the crash reporter

    static bool DisplayFPS(); // remembered for this device
    static void SetDisplayFPS(bool display);

    // The help desk's log-in page beside the game server; empty if there is none.
    static std::string ZendeskAddr();
    // Leads there, or to the community's page before log-in. The parameter is escaped by the caller.
    static std::string GenerateZendeskUrl(std::string_view paramName, std::string_view param);

private:
    void Created() override { ConfigCache::s_current = &m_configCache; }
    void Destroyed() override
    {
        if (CachedConfig() == &m_configCache) ConfigCache::s_current = nullptr; // else the next core is there already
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
