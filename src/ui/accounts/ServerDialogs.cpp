#include "ui/accounts/ServerDialogs.h"

#include "config/Configurations.h"
#include "config/PropertyFile.h"
#include "engine/Device.h"
#include "engine/Engine.h"
#include "engine/Json.h"
#include "engine/Preferences.h"
#include "engine/Text.h"
#include "engine/Web.h"
#include "engine/draw/Theme.h"
#include "net/KNetworkClient.h"
#include "net/ServerLocator.h"
#include "net/ServerStatusChecker.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
constexpr const char* KEY_SERVER = "GameServer";
constexpr double kListTimeout = 10; // real seconds

const Setting<bool> kSelection{"ServerSelectionEnabled", false};
const Setting<std::string> kSelectionAddress{"ServerSelectionAddress", ""};
const Setting<std::string> kForum{"MaintenanceSkipUrl", ""};

Color ColorOf(UIServerStatusType status)
{
    switch (status) {
    case UIServerStatusType::Busy:
        return theme::kBad;
    case UIServerStatusType::Normal:
        return theme::kGood;
    default:
        return theme::kMuted;
    }
}
} // namespace

// ---- the groups of the game server

bool UIServerMenuItem::Show(const UIServerMenuItemInfo& info)
{
    m_menuId = info.menuId;
    SetText(info.displayName);
    return true;
}

bool UIServerListItem::Show(const UIServerListItemInfo& info)
{
    m_serverId = info.serverId;
    GetObject().SetName(info.displayName);
    std::string text = fmt::format("[{}]●[-]  {}", ColorText(ColorOf(info.statusType)), info.displayName);
    if (info.isNew) text += fmt::format("  [{}]{}[-]", ColorText(theme::kGold), UIUtility::GetLocal("SERVER_GROUP_NEW"));
    SetText(std::move(text));
    return true;
}

void GameDialogLoginServerSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::menuGrid, &Self::serverGrid>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.On(ServerMenuItemSelect_, &Self::ChooseMenu);
    type.On(ServerItemSelect_, &Self::ChooseServer);
}

void GameDialogLoginServerSelect::Attach(ILoginServerSelectInfoProvider& servers)
{
    Follow(servers.NotifyUpdateServerList, &Self::Changed);
}

void GameDialogLoginServerSelect::Fill(ILoginServerSelectInfoProvider& servers)
{
    UIUtility::SetLocal(*labelTitle, "SERVER_GROUP_TITLE");
    const auto menus = servers.GetMenuList();
    const bool isKnown = std::ranges::any_of(menus, [&](const auto& menu) { return menu.menuId == m_menuId; });
    if (!isKnown) m_menuId = menus.empty() ? "" : menus.front().menuId;
    menuGrid.Show(menus);
    serverGrid.Show(servers.GetServerList(m_menuId));
}

void GameDialogLoginServerSelect::ChooseMenu(const std::string& menuId)
{
    m_menuId = menuId;
    Changed();
}

void GameDialogLoginServerSelect::ChooseServer(const std::string& serverId)
{
    ILoginServerSelectInfoProvider* servers = GetProvider();
    if (servers && servers->LoginServer(serverId)) Close();
}

// ---- developers' servers

bool GameDialogServerBtn::Show(const DeveloperServer& server)
{
    m_index = server.index;
    std::string address = server.url;
    for (const char* scheme : {"http://", "https://"})
        if (address.starts_with(scheme)) address.erase(0, std::string_view(scheme).size());
    SetText(UIUtility::LimitLength(server.name + address, TOTAL_LENGTH));
    return true;
}

void GameDialogSelectServer::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelLoading, &Self::grid>();
    type.On(OnSelectServer_, &Self::Choose);
}

Outcome<bool> GameDialogSelectServer::CheckToShow()
{
    return kSelection && !Preferences::Has(KEY_SERVER) ? Show() : Outcome<bool>(true);
}

void GameDialogSelectServer::Fill(const UISelectServerInfo& info)
{
    m_servers = info.servers;
    ShowServers();
    UIUtility::SetLocal(*labelLoading, "SERVER_LIST_LOADING");
    labelLoading->GetObject().SetActive(m_servers.empty());
    if (m_servers.empty()) RequestServerList();
}

void GameDialogSelectServer::ShowServers()
{
    if (m_servers.size() > MAX_SERVER_BUTTON_NUM) m_servers.resize(MAX_SERVER_BUTTON_NUM);
    for (std::size_t i = 0; i < m_servers.size(); ++i) m_servers[i].index = static_cast<int>(i);
    grid.Show(m_servers);
}

Process GameDialogSelectServer::RequestServerList()
{
    if (kSelectionAddress->empty()) {
        Toast(Text::Plain("[SelectServer] ServerSelectionAddress url is null."));
        co_return Answer(true);
    }
    const WebRequest request = co_await Fetch(*kSelectionAddress, {.timeout = kListTimeout});
    labelLoading->GetObject().SetActive(false);
    if (request.Error() == "timeout") {
        Toast(Text::Plain("[SelectServer] request server list file time out."));
        co_return Answer(true);
    }
    Read(request.IsOk() ? request.Text() : "");
    if (m_servers.size() == 1) co_return Choose(0);
    std::erase_if(m_servers, [](const DeveloperServer& server) { return server.url.empty(); });
    if (m_servers.empty()) co_return Answer(true);
    ShowServers();
}

void GameDialogSelectServer::Read(const std::string& document)
{
    if (document.empty()) return LogWarning("Failed to find server list config().");
    const Json list = Json::Read(document);
    if (!list.IsList()) {
        LogWarning("[GameDialogSelectServer] parse json error, will just read lines, the str is {}", document.substr(0, 200));
        for (const std::string& line : PropertyFile::ReadLines(document)) m_servers.push_back({.url = line});
        return;
    }
    m_servers.resize(list.Items().size());
    for (std::size_t i = 0; i < m_servers.size(); ++i) {
        const Json& server = list.Items()[i];
        const auto name = server["name"].Text(), url = server["url"].Text();
        if (!name || !url) break; // and nobody knows what the others are
        m_servers[i] = {.url = *url, .name = "[" + *name + "] ", .chat = server["chat"].Text().value_or("")};
    }
}

void GameDialogSelectServer::Choose(int index)
{
    if (index < 0 || index >= std::ssize(m_servers)) return;
    const DeveloperServer& server = m_servers[static_cast<std::size_t>(index)];
    if (server.url.empty()) {
        Preferences::Delete(KEY_SERVER);
    } else {
        Preferences::SetText(KEY_SERVER, server.url);
        KNetworkClient::Instance().SetServerAddress(server.url);
    }
    Preferences::Save();
    if (!server.chat.empty()) SetChatServer(server.chat);
    Answer(true);
}

// ---- closed doors

void GameDialogServerMaintenance::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelMessage>();
    type.Button<&Self::btnForum>(&Self::OpenForum);
    type.Button<&Self::buttonReconnet>(&Self::Reconnect);
}

void GameDialogServerMaintenance::Fill(const UIServerMaintenanceInfo&)
{
    UIUtility::SetLocal(*labelMessage, "SERVER_MAINTENANCE_MSG");
    btnForum->SetText(UIUtility::GetLocal("HUD/FORUM"));
    btnForum->GetObject().SetActive(!kForum->empty());
    ShowWaiting(false);
}

void GameDialogServerMaintenance::ShowWaiting(bool waiting)
{
    buttonReconnet->SetClickable(!waiting);
    buttonReconnet->SetText(UIUtility::GetLocal(waiting ? "BTN_CONNECTING" : "BTN_RECONNECT"));
}

void GameDialogServerMaintenance::OpenForum() { Device::OpenAddress(*kForum); }

void GameDialogServerMaintenance::Reconnect()
{
    if (Info().mode == Closed::Maintenance) {
        CheckAgain();
        return;
    }
    Log("Version too new, reconnect requested.");
    Answer(true);
}

Process GameDialogServerMaintenance::CheckAgain()
{
    ShowWaiting(true);
    const std::optional<std::string> status = co_await ServerStatusChecker::Check();
    ShowWaiting(false);
    if (status && ServerStatusChecker::IsServerOn(*status)) Answer(true);
}

} // namespace kelmor
