#include "ui/accounts/ServerGroupMgr.h"

#include "core/Ask.h"
#include "core/Restart.h"
#include "engine/Find.h"
#include "engine/Json.h"
#include "engine/Log.h"
#include "engine/Numbers.h"
#include "engine/Preferences.h"
#include "net/KNetworkClient.h"
#include "ui/GameUI.h"
#include "ui/UIUtility.h"

#include <algorithm>

namespace kelmor
{
namespace
{
constexpr const char* kDialog = "LoginServerSelect";
constexpr const char* LAST_SERVER_GROUPID = "LastServerGroupId";
constexpr const char* SELECT_SERVER_GROUP = "SelectServerGroup"; // 1: the player chooses again at the next log-in

constexpr std::int64_t kFirstUser = 10'000'000'000, kUsersOfAGroup = 10'000'000;
} // namespace

Outcome<bool> ServerGroupMgr::SelectServerGroup()
{
    m_chosen = Resolver<bool>();
    const Outcome<bool> chosen = m_chosen.GetOutcome();
    const std::string last = Preferences::GetText(LAST_SERVER_GROUPID);
    if (last.empty() || Preferences::GetInt(SELECT_SERVER_GROUP) != 0)
        AskForGroups();
    else
        LoginServer(last);
    return chosen;
}

Process ServerGroupMgr::AskForGroups()
{
    while (m_chosen.IsOpen()) {
        const ServerText answer = co_await KNetworkClient::Instance().RequestGroup();
        co_await Until([] { return !GameUI::IsAnyDialogOpened(); }); // otherwise this one would be queued
        if (answer.ok && OpenServerGroups(answer.text)) {
            co_await Until([this] { return !m_chosen.IsOpen() || !GameUI::IsDialogOpened(kDialog); });
            if (m_chosen.IsOpen()) co_await Notice({}, "SERVER_GROUP_NEEDED", {.yes = "SERVER_GROUP_RETRY"});
        } else {
            co_await Notice({}, "SERVER_GROUP_FAILED", {.yes = "SERVER_GROUP_RETRY"});
        }
        co_await NextFrame();
    }
}

// Returns false if the document can't be read.
bool ServerGroupMgr::OpenServerGroups(const std::string& document)
{
    const Json json = Json::Read(document);
    if (!json.IsObject()) return false;
    std::vector<UIServerListItemInfo> servers;
    for (const Json& group : json["groups"].Items()) {
        const auto text = [&](const char* key) { return group[key].Text().value_or(""); };
        servers.push_back({.serverKey = text("key"), .serverId = text("id"), .displayName = text("name")});
    }
    m_serverGroups.clear();
    if (!servers.empty()) m_serverGroups.emplace_back(UIUtility::GetLocal("SERVER_GROUP_DESC"), std::move(servers));
    GameUI::OpenDialog(kDialog, *this);
    return GameUI::IsDialogOpened(kDialog);
}

std::vector<UIServerMenuItemInfo> ServerGroupMgr::GetMenuList() const
{
    std::vector<UIServerMenuItemInfo> menus;
    for (const auto& [title, servers] : m_serverGroups) menus.push_back({title, title});
    return menus;
}

std::vector<UIServerListItemInfo> ServerGroupMgr::GetServerList(const std::string& menuId) const
{
    const auto* found = FindIn(m_serverGroups, menuId, [](const auto& group) { return group.first; });
    return found ? found->second : std::vector<UIServerListItemInfo>();
}

bool ServerGroupMgr::LoginServer(const std::string& serverId)
{
    m_selectedGroupId = serverId;
    Log("Request login server group:{}", serverId);
    m_chosen.Resolve(true);
    return true;
}

void ServerGroupMgr::SaveSelectedGroupId(const std::string& groupId)
{
    Preferences::SetText(LAST_SERVER_GROUPID, groupId);
    Preferences::SetInt(SELECT_SERVER_GROUP, 0);
    Preferences::Save();
}

Process ServerGroupMgr::ReselectServerGroup()
{
    if (!co_await Ask("RESELECT_SERVER_GROUP_TITLE", "RESELECT_SERVER_GROUP_CONTENT")) co_return;
    Preferences::SetInt(SELECT_SERVER_GROUP, 1);
    Preferences::Save();
    Restart("another server group is to be chosen");
}

std::string ServerGroupMgr::GetGroupId(std::string_view userId)
{
    const auto id = Parse<std::int64_t>(userId);
    return id && *id >= kFirstUser + kUsersOfAGroup ? std::to_string((*id - kFirstUser) / kUsersOfAGroup) : "";
}

} // namespace kelmor
