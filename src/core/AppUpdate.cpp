#include "core/AppUpdate.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Version.h"
#include "config/WaitSetting.h"
#include "core/Ask.h"
#include "core/OpenPage.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Guard.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Web.h"
#include "platform/Services.h"

namespace kelmor
{

static const Setting<std::string> kUpdateLink{"UpdateLink_Android", ""};
static const WaitSetting kPromptInterval{"VersionPromptInterval", 1, 10};
static const Setting<std::string> kVersionServer{"VersionServer", ""};
static const TimeoutSetting kCheckTimeout{"VersionCheckTimeout", 15, 60};

namespace
{
constexpr std::size_t kLongestQuote = 200; // of an invalid answer in the log

// Empty if the document doesn't contain a version.
std::string LatestVersion(const WebRequest& request, const Json& document)
{
    const std::string text = request.Text().substr(0, kLongestQuote);
    const std::string version = document["version"].Text().value_or("");
    if (request.Error() == "timeout")
        LogWarning("Version check timeout, skipped.");
    else if (!request.IsOk())
        LogWarning("Failed to get version info from \"{}\" \"{}\"", AddressForLog(request.Address()), request.Error());
    else if (text.empty())
        LogWarning("Version json string is empty.");
    else if (document.IsBroken())
        LogWarning("Failed to parse version json string {} {}", text, document.Problem());
    else if (!document.IsObject())
        LogWarning("Invalid version info format {}", text);
    else if (version.empty())
        LogWarning("Failed to find \"version\" in verion info \"{}\"", text);
    return request.IsOk() ? version : "";
}
} // namespace

bool AppUpdate::IsVersionMatch(std::string_view required, std::string_view version)
{
    const auto least = KUtility::ParseVersion(required), own = KUtility::ParseVersion(version);
    if (!least)
        LogWarning("Invalid version string \"{}\".", required);
    else if (!own)
        LogWarning("Invalid local version string \"{}\".", version);
    return !least || !own || *own >= *least;
}

Outcome<bool> AppUpdate::CheckVersion()
{
    Resolver<bool> done;
    const Outcome<bool> outcome = done.GetOutcome();
    Instance().CheckVersionProcess(std::move(done));
    return outcome;
}

Process AppUpdate::CheckVersionProcess(Resolver<bool> done)
{
    const double begun = Clock::Real();
    Json document;
    std::string latest;
    if (kVersionServer->empty()) {
        Log("VersionServer is empty, ignored.");
    } else {
        // The timestamp keeps caches from answering.
        const std::string address = fmt::format("{}android/version.txt?v={}", *kVersionServer, KUtility::NowSecond());
        const WebRequest request = co_await Fetch(address, {.timeout = kCheckTimeout});
        if (request.IsOk()) document = Json::Read(request.Text());
        latest = LatestVersion(request, document);
    }
    Report(Service::PerformanceTuner, "request",
           {{"service", "P_CHECK_VERSION"},
            {"status", latest.empty() ? "400" : "200"},
            {"seconds", fmt::format("{:.3f}", Clock::Real() - begun)}});
    if (latest.empty() || IsVersionMatch(latest, Device::Facts().appVersion)) co_return;
    Tell(Kind::Optional, latest, document["link_android"].Text().value_or(""));
    co_await Until([this] { return CanContinue(); });
}

bool AppUpdate::Tell(Kind kind, std::string latest, const std::string& link)
{
    if (kind <= m_open) return false;
    const bool isShowing = m_open != Kind::None;
    m_open = kind;
    m_latest = std::move(latest);
    m_link = link.empty() ? *kUpdateLink : link;
    if (!isShowing) Show();
    return true;
}

Process AppUpdate::Show()
{
    for (;;) {
        const std::vector<std::string> versions{Device::Facts().appVersion, m_latest};
        switch (m_open) {
        case Kind::None:
            co_return;
        case Kind::Optional: {
            const bool updates = co_await Ask("VERSION_UPDATABLE_TITLE", Text("VERSION_UPDATABLE_MSG", versions),
                                              {.yes = "VERSION_UPDATABLE_YES", .no = "VERSION_UPDATABLE_NO"});
            if (updates)
                OpenUpdateLink();
            else if (m_open == Kind::Optional)
                m_open = Kind::None;
            break;
        }
        case Kind::Forced:
            if (co_await Notice("VERSION_FORCEDUPDATE_TITLE", Text("VERSION_FORCEDUPDATE_MSG", versions),
                                {.yes = "VERSION_FORCEDUPDATE_CONFIRM", .onTop = true}))
                OpenUpdateLink();
            break;
        case Kind::TooNew:
            if (co_await KeepOut(Closed::VersionTooNew)) Restart("the app is newer than the server allows");
            break;
        }
        if (m_open != Kind::None) co_await RealSeconds(kPromptInterval);
    }
}

void AppUpdate::OpenUpdateLink() const
{
    const bool isPage = !m_link.empty() && m_link != "store";
    OpenPage(isPage ? m_link : "market://details?id=" + Device::Facts().packageId);
}

Process AppUpdate::AskToUpdate()
{
    if (std::exchange(m_isAsking, true)) co_return;
    const Guard atTheEnd = [this] { m_isAsking = false; };
    if (co_await Ask("UPDATE_REQUIRED_TITLE", "UPDATE_REQUIRED_CONTENT",
                     {.yes = "UPDATE_REQUIRED_UPDATE", .no = "UPDATE_REQUIRED_LATTER"}))
        OpenUpdateLink();
}

} // namespace kelmor
