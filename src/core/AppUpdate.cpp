#include "core/AppUpdate.h"

#include "config/Configurations.h"
#include "config/Version.h"
#include "core/Ask.h"
#include "core/Restart.h"
#include "engine/Device.h"
#include "engine/Log.h"

namespace kelmor
{

static const Setting<std::string> kUpdateLink{"UpdateLink_Android", ""};
static const Setting<float> kPromptInterval{"VersionPromptInterval", 1};

bool AppUpdate::IsVersionMatch(std::string_view required, std::string_view version)
{
    const auto least = KUtility::ParseVersion(required), own = KUtility::ParseVersion(version);
    if (!least)
        LogWarning("Invalid version string \"{}\".", required);
    else if (!own)
        LogWarning("Invalid local version string \"{}\".", version);
    return !least || !own || *own >= *least;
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
            if (co_await Notice({}, "SERVER_MAINTENANCE_MSG", {.yes = "BTN_RECONNECT", .onTop = true}))
                Restart("the app is newer than the server allows");
            break;
        }
        if (m_open != Kind::None) co_await RealSeconds(kPromptInterval);
    }
}

void AppUpdate::OpenUpdateLink() const
{
    const bool isPage = !m_link.empty() && m_link != "store";
    Device::OpenAddress(isPage ? m_link : "market://details?id=" + Device::Facts().packageId);
}

Process AppUpdate::AskToUpdate()
{
    if (co_await Ask("UPDATE_REQUIRED_TITLE", "UPDATE_REQUIRED_CONTENT",
                     {.yes = "UPDATE_REQUIRED_UPDATE", .no = "UPDATE_REQUIRED_LATTER"}))
        OpenUpdateLink();
}

} // namespace kelmor
