#include "assets/HotUpdates.h"
#include "assets/ResourceMgr.h"
#include "config/Configurations.h"
#include "core/AppUpdate.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Log.h"
#include "net/KNetworkClient.h"

// Handles information in message headers: allowed versions of the app, and updates of the assets.
namespace kelmor
{

static const Setting<float> kNotifyInterval{"VersionNotifyInterval", 1800};

void KNetworkClient::HandleVersionMsg(const proto::MessageVersion& version)
{
    if (version.version.empty())
        LogWarning("Invalid version info.");
    else
        HandleAppUpdate(version.version, version.link, version.versionMin, version.versionMax);
}

void KNetworkClient::HandleAppUpdate(const std::string& latest, const std::string& link, const std::string& versionMin,
                                     const std::string& versionMax)
{
    using enum AppUpdate::Kind;
    AppUpdate& update = AppUpdate::Instance();
    const std::string& local = Device::Facts().appVersion;
    if (!versionMin.empty() && !AppUpdate::IsVersionMatch(versionMin, local)) {
        if (update.Tell(Forced, latest, link))
            LogWarning("LocalVersion({}) < VersionMin({}), forced update required.", local, versionMin);
        return;
    }
    if (!versionMax.empty() && !AppUpdate::IsVersionMatch(local, versionMax)) {
        if (update.Tell(TooNew, latest, link))
            LogWarning("LocalVersion({}) > VersionMax({}), login restricted.", local, versionMax);
        return;
    }

    // A version that the player may decline isn't offered again for a while.
    if (latest == m_latestVersion && Clock::Real() < m_nextVersionNotifyTime) return;
    m_latestVersion = latest;
    m_nextVersionNotifyTime = Clock::Real() + kNotifyInterval;
    if (AppUpdate::IsVersionMatch(latest, local))
        Log("LocalVersion({}) >= LatestVersion({}), no need to update.", local, latest);
    else
        update.Tell(Optional, latest, link);
}

bool KNetworkClient::HandleAssetUpdate(const std::string& version, const std::string& info)
{
    // The server repeats this at each log-in. Ignore updates that a restart can't install, or the client would restart forever.
    if (!ResourceMgr::CanUpdateTo(version, info)) return false;
    SetHotUpdates(version, info);
    PromptToRestart("ASSET_FORCEDUPDATE_DLG_TITLE", "ASSET_FORCEDUPDATE_DLG_MSG", "ASSET_FORCEDUPDATE_DLG_CONFIRM");
    return true;
}

} // namespace kelmor
