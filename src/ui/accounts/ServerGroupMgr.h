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
};

// What the dialog "LoginServerSelect" chooses from: servers, each below a title.
class ILoginServerSelectInfoProvider
{
public:
    virtual ~ILoginServerSelectInfoProvider() = default;
    virtual std::vector<UIServerMenuItemInfo> GetMenuList() const = 0;
    virtual std::vector<UIServerListItemInfo> GetServerList(const std::string& menuId) const = 0;
    virtual bool LoginServer(const std::string& serverId) = 0; // true: the choice is made
    Event<> NotifyUpdateServerList;
};

// A game server may serve several groups of players. Who has chosen one stays there until they ask to choose again.
class ServerGroupMgr : public Singleton<ServerGroupMgr>, public ILoginServerSelectInfoProvider
{
    PLAIN_COMPONENT(ServerGroupMgr)
public:
    // Ends with a choice: what goes wrong on the way is told, and tried again.
    Outcome<bool> SelectServerGroup();
    static std::string SelectedGroupId() { return Exists() ? Instance().m_selectedGroupId : ""; }
    static void SaveSelectedGroupId(const std::string& groupId); // as the server confirms it
    Process ReselectServerGroup();                               // asks first, and begins anew

    std::vector<UIServerMenuItemInfo> GetMenuList() const override;
    std::vector<UIServerListItemInfo> GetServerList(const std::string& menuId) const override;
    bool LoginServer(const std::string& serverId) override;

    // Of this user, whose id tells it; empty: of none.
    static std::string GetGroupId(std::string_view userId);

private:
    Process AskForGroups();
    bool OpenServerGroups(const std::string& document);

    std::vector<std::pair<std::string, std::vector<UIServerListItemInfo>>> m_serverGroups; // by the title of their menu
    std::string m_selectedGroupId;
    Resolver<bool> m_chosen;
};

} // namespace kelmor
