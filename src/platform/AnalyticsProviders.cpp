#include "config/Configurations.h"
#include "engine/Device.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Preferences.h"
#include "net/KNetworkClient.h"
#include "platform/KBi.h"
#include "platform/Services.h"

#include <algorithm>
#include <stdexcept>

namespace kelmor
{
namespace
{
constexpr const char* KEY_APPSFLYER_INSTALL_EVENT = "marketing_event_sended";

const Setting<std::string> kAttributionKey{"AppsFlyerKey", ""};
const Setting<bool> kAttributionDebug{"AppsFlyerDebug", false};
const Setting<bool> kAppEvents{"EnableFacebookBiService", false};

std::string LevelIn(const TraceValues& values)
{
    const auto* level = FindIn(values, "level", &TraceValues::value_type::first);
    if (!level) throw std::invalid_argument("player_level without a level");
    return level->second;
}
} // namespace

AppsFlyerBiServiceProvider::AppsFlyerBiServiceProvider(std::string_view developerKey, bool debug)
{
    static bool s_initialized = false; // static, because the service isn't reset by a restart
    if (std::exchange(s_initialized, true)) return;
    Report(Service::Attribution, "begin",
           {{"key", std::string(developerKey)}, {"debug", debug ? "True" : "False"}, {"app", Device::Facts().packageId}});
}

void AppsFlyerBiServiceProvider::SetInfo(const std::string& puid)
{
    Report(Service::Attribution, "customer", {{"id", puid}});
    if (Preferences::Has(KEY_APPSFLYER_INSTALL_EVENT)) return; // only once per installation
    Report(Service::Attribution, "af_marketing", {{"session_id", std::string(KNetworkClient::Instance().SessionId())}});
    Preferences::SetInt(KEY_APPSFLYER_INSTALL_EVENT, 1);
    Preferences::Save();
}
void AppsFlyerBiServiceProvider::TrackEvent(std::string_view eventName, const TraceValues& eventValues)
{
    if (eventName == "player_level") Report(Service::Attribution, "af_level_achieved", {{"af_level", LevelIn(eventValues)}});
}
void AppsFlyerBiServiceProvider::TutorialComplete() { Report(Service::Attribution, "af_tutorial_completion"); }

void FacebookBiServiceProvider::OnApplicationForeground() { Report(Service::AppEvents, "activate"); }
void FacebookBiServiceProvider::TrackEvent(std::string_view eventName, const TraceValues& eventValues)
{
    if (eventName == "player_level")
        Report(Service::AppEvents, "fb_mobile_level_achieved", {{"fb_level", LevelIn(eventValues)}});
}
void FacebookBiServiceProvider::TutorialComplete() { Report(Service::AppEvents, "fb_mobile_tutorial_completion"); }

void RegisterAnalyticsProviders()
{
    if (!kAttributionKey->empty())
        KBi::Register(std::make_unique<AppsFlyerBiServiceProvider>(*kAttributionKey, kAttributionDebug));
    if (kAppEvents) KBi::Register(std::make_unique<FacebookBiServiceProvider>());
}

} // namespace kelmor
