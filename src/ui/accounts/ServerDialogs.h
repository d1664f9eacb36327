#pragma once

#include "core/Ask.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIRows.h"
#include "ui/Dialog.h"
#include "ui/ProviderView.h"
#include "ui/accounts/ServerGroupMgr.h"

// Dialogs to choose a server, and those for maintenance.
namespace kelmor
{

// ---- the groups of the game server

inline Message<std::string> ServerMenuItemSelect_{"ServerMenuItemSelect"}, ServerItemSelect_{"ServerItemSelect"};

class UIServerMenuItem : public UIToggle
{
    PLAIN_COMPONENT(UIServerMenuItem)
    UIServerMenuItem() { SetSize({250, 72}); }
    bool Show(const UIServerMenuItemInfo& info);
    void SetChosen(bool isChosen) { SetSilently(isChosen); }

private:
    void Tapped() override { SendUp(ServerMenuItemSelect_, m_menuId); }
    std::string m_menuId;
};

class UIServerListItem : public UIButton
{
    PLAIN_COMPONENT(UIServerListItem)
    UIServerListItem() { SetSize({800, 84}); }
    bool Show(const UIServerListItemInfo& info);

private:
    void Tapped() override { SendUp(ServerItemSelect_, m_serverId); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    std::string m_serverId;
    UIServerStatusType m_status{};
    bool m_isNew = false;
};

class GameDialogLoginServerSelect : public ProviderDialog<ILoginServerSelectInfoProvider>
{
    COMPONENT(GameDialogLoginServerSelect)
    Ref<UILabel> labelTitle;
    Ref<UIButton> btnClose;
    Rows<UIServerMenuItem> menuGrid;
    Rows<UIServerListItem> serverGrid;

protected:
    void Created() override;

private:
    void Attach(ILoginServerSelectInfoProvider& servers) override;
    void Fill(ILoginServerSelectInfoProvider& servers) override;
    void ChooseMenu(const std::string& menuId);
    void ChooseServer(const std::string& serverId);
    std::string m_menuId;
};

// ---- developers' servers

inline Message<int> OnSelectServer_{"OnSelectServer"};

struct DeveloperServer
{
    std::string url, name, chat;
    int index = 0;
};

class GameDialogServerBtn : public UIButton
{
    PLAIN_COMPONENT(GameDialogServerBtn)
    static constexpr std::size_t TOTAL_LENGTH = 30;
    GameDialogServerBtn() { SetSize({620, 84}); }
    bool Show(const DeveloperServer& server);

private:
    void Tapped() override { SendUp(OnSelectServer_, m_index); }
    int m_index = 0;
};

struct UISelectServerInfo
{
    std::vector<DeveloperServer> servers = {}; // empty: those from the downloaded document
};

// Lists the servers of a downloaded document. The choice is stored on the device and not asked again.
class GameDialogSelectServer : public Dialog<UISelectServerInfo>
{
    COMPONENT(GameDialogSelectServer)
    static constexpr std::size_t MAX_SERVER_BUTTON_NUM = 5;
    Ref<UILabel> labelLoading;
    Rows<GameDialogServerBtn> grid;
    void OnBackKey() override {}

    // Ends when the dialog closes, or at once if there is nothing to choose.
    static Outcome<bool> CheckToShow();
    static Outcome<bool> Show() { return ShowDialog("SelectServer", UISelectServerInfo()); }

protected:
    void Fill(const UISelectServerInfo& info) override;

private:
    Process RequestServerList();
    void Read(const std::string& document);
    void ShowServers();
    void Choose(int index);
    std::vector<DeveloperServer> m_servers;
};

// ---- maintenance

struct UIServerMaintenanceInfo
{
    Closed mode = Closed::Maintenance;
};

class GameDialogServerMaintenance : public Dialog<UIServerMaintenanceInfo>
{
    COMPONENT(GameDialogServerMaintenance)
    Ref<UILabel> labelMessage;
    Ref<UIButton> btnForum, buttonReconnet;
    void OnBackKey() override {}

protected:
    void Fill(const UIServerMaintenanceInfo& info) override;

private:
    void OpenForum();
    void Reconnect();
    Process CheckAgain();
    void ShowWaiting(bool waiting);
};

} // namespace kelmor
