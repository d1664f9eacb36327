#include "config/Configurations.h"
#include "config/PropertyFile.h"
#include "engine/Json.h"
#include "engine/Preferences.h"
#include "engine/Web.h"
#include "net/KNetworkClient.h"
#include "net/ServerLocator.h"
#include "ui/UIUtility.h"
#include "ui/accounts/ServerDialogs.h"

// Developers choose among their own servers.
namespace kelmor
{
namespace
{
constexpr const char* KEY_SERVER = "GameServer";
constexpr double kListTimeout = 10; // real seconds

const Setting<bool> kSelection{"ServerSelectionEnabled", false};
const Setting<std::string> kSelectionAddress{"ServerSelectionAddress", ""};
} // namespace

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
    labelLoading->SetText(Text("SERVER_LIST_LOADING"));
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
        co_return Reply(true);
    }
    const WebRequest request = co_await Fetch(*kSelectionAddress, {.timeout = kListTimeout});
    labelLoading->GetObject().SetActive(false);
    if (request.Error() == "timeout") {
        Toast(Text::Plain("[SelectServer] request server list file time out."));
        co_return Reply(true);
    }
    Read(request.IsOk() ? request.Text() : "");
    if (m_servers.size() == 1) co_return Choose(0);
    std::erase_if(m_servers, [](const DeveloperServer& server) { return server.url.empty(); });
    if (m_servers.empty()) co_return Reply(true);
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
        if (!name || !url) break; // the rest can't be interpreted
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
    Reply(true);
}

} // namespace kelmor
