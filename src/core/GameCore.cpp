#include "core/GameCore.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "core/Ask.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "engine/Web.h"
#include "net/KNetworkClient.h"
#include "platform/KBi.h"
#include "platform/Services.h"

namespace kelmor
{
namespace
{
constexpr const char* KEY_DISPLAY_FPS = "DisplayFPS";

const Setting<bool> kPreventSleep{"EnablePreventSleep", true};
const Setting<bool> kAppEvents{"EnableFacebookBiService", false};
const Setting<std::string> kCommunityUrl{"CommunityUrl", ""};

void AskForNews()
{
    Log("OnApplicationInFocusNetworkRequest");
    GameCore::OnApplicationInFocusNetworkRequest()();
    KUtility::UpdateAfterAppFocusOn();
}
} // namespace

Event<>& GameCore::OnApplicationInFocusNetworkRequest()
{
    static Event<> wanted;
    return wanted;
}

// ---- pause and time

void GameCore::Pause()
{
    GameCore& core = Instance();
    if (core.m_paused) return LogWarning("Game already paused");
    core.m_originalTimeScale = Clock::TimeScale();
    Clock::SetTimeScale(0);
    core.m_paused = true;
}

void GameCore::Resume()
{
    GameCore& core = Instance();
    if (!core.m_paused) return LogWarning("Game not paused");
    Clock::SetTimeScale(core.m_originalTimeScale);
    core.m_paused = false;
    if (std::exchange(core.m_refreshAtResume, false)) AskForNews();
}

double GameCore::BaseTimescale() { return Device::Facts().debugBuild ? Clock::TimeScale() : 1; }

void GameCore::CheckTimescale()
{
    if (Clock::TimeScale() == BaseTimescale()) return;
    LogError("GameCore.CheckTimescale - time scale was ({}) return to normal", Clock::TimeScale());
    Clock::SetTimeScale(BaseTimescale());
}

// ---- the device

void GameCore::PreventSleep()
{
    if (kPreventSleep) Device::KeepAwake(true);
}
void GameCore::RestoreSleep()
{
    if (kPreventSleep) Device::KeepAwake(false);
}

void GameCore::Focus(bool focused)
{
    if (!focused || !m_isReady) return;
    if (m_paused)
        m_refreshAtResume = true;
    else
        AskForNews();
}
void GameCore::AppResumed()
{
    if (kAppEvents) FacebookBiServiceProvider::OnApplicationForeground();
}
void GameCore::Quit() { RestoreSleep(); }

bool GameCore::DisplayFPS() { return Preferences::GetText(KEY_DISPLAY_FPS) == "True"; }
void GameCore::SetDisplayFPS(bool display) { Preferences::SetText(KEY_DISPLAY_FPS, display ? "True" : "False"); }

// ---- quitting and errors

void GameCore::Exit() { Engine::Quit(); }

void GameCore::PromptToQuit(bool restart) { Instance().AskToQuit(restart); }

Process GameCore::AskToQuit(bool restart)
{
    m_promptingQuit = true;
    const Guard over = [this] { m_promptingQuit = false; };
    const Outcome<bool> answer = restart
                                     ? Ask("RESTART_GAME_PROMPT_TITLE", "RESTART_GAME_PROMPT_MSG", {.blur = true})
                                     : Ask("QUIT_GAME_PROMPT_TITLE", "QUIT_GAME_PROMPT_MSG", {.blur = true, .backIsYes = true});
    if (!co_await answer) co_return;
    restart ? Restart("the player's wish") : Exit();
}

void GameCore::FatalError(const std::string& errorMsg)
{
    ReportError(errorMsg);
    Instance().TellFatalError(errorMsg);
}
Process GameCore::TellFatalError(std::string errorMsg)
{
    co_await Notice("ERROR/EXCEPTION_TITLE", Text("ERROR/EXCEPTION_TEXT", {errorMsg}),
                    {.yes = "RESTART_GAME_PROMPT_TITLE", .onTop = true});
    Restart("fatal error");
}

void GameCore::ReportError(const std::string& error) { Report(Service::CrashReporter, "log", {{"text", error}}); }

// ---- the help desk

std::string GameCore::ZendeskAddr()
{
    const std::string& server = KNetworkClient::Instance().ServerAddr();
    const std::size_t game = server.rfind("game");
    return game == std::string::npos ? "" : server.substr(0, game) + "zendesk/login";
}

std::string GameCore::GenerateZendeskUrl(std::string_view paramName, std::string_view param)
{
    const KNetworkClient& client = KNetworkClient::Instance();
    const std::string address = ZendeskAddr();
    if (address.empty()) {
        Toast(Text::Plain("Zendesk Address is null"), MessageType::Warning);
        return {};
    }
    if (client.SessionId().empty()) return kCommunityUrl;
    return fmt::format("{}?sessionid={}&userid={}&{}={}", address, EscapeValue(client.SessionId()), client.UserId(), paramName,
                       param);
}

} // namespace kelmor
