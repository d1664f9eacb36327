#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"

#include <string>
#include <string_view>
#include <vector>

namespace kelmor
{

enum class UIServerStatusType
{
    Down,
    Busy,
    Normal
};
struct UIServerListItemInfo
{
    std::string serverKey, serverId;
    std::string displayName;
    bool isNew = false;
    UIServerStatusType statusType = UIServerStatusType::Normal;
};
struct UIServerMenuItemInfo
{
    std::string menuId, displayName;
    const std::string& Key() const { return menuId; }
};

// The servers for the dialog "LoginServerSelect", grouped by titles.
class ILoginServerSelectInfoProvider
{
public:
    virtual ~ILoginServerSelectInfoProvider() = default;
    virtual std::vector<UIServerMenuItemInfo> GetMenuList() const = 0;
    virtual std::vector<UIServerListItemInfo> GetServerList(const std::string& menuId) const = 0;
    virtual bool LoginServer(const std::string& serverId) = 0; // true if the server has been selected
    Event<> NotifyUpdateServerList;
};

// Chooses the player's server group. A game server can have several. The choice is kept until the player asks for another.
class ServerGroupMgr : public Singleton<ServerGroupMgr>, public ILoginServerSelectInfoProvider
{
    PLAIN_COMPONENT(ServerGroupMgr)
public:
    // Ends when a group has been selected. Errors are shown to the player, and the request is repeated.
    Outcome<bool> SelectServerGroup();
    static std::string SelectedGroupId() { return Exists() ? Instance().m_selectedGroupId : ""; }
    static void SaveSelectedGroupId(const std::string& groupId); // call when the server has confirmed it
    Process ReselectServerGroup();                               // asks for confirmation, then restarts

    std::vector<UIServerMenuItemInfo> GetMenuList() const override;
    std::vector<UIServerListItemInfo> GetServerList(const std::string& menuId) const override;
    bool LoginServer(const std::string& serverId) override;

    // The group in a user's id; empty if there is none.
    static std::string GetGroupId(std::string_view userId);

private:
    Process AskForGroups();
    bool OpenServerGroups(const std::string& document);

    std::vector<std::pair<std::string, std::vector<UIServerListItemInfo>>> m_serverGroups; // by menu title
    std::string m_selectedGroupId;
    Resolver<bool> m_chosen;
};

} // namespace kelmor
