#include "ui/accounts/ServerDialogs.h"

#include "config/Configurations.h"
#include "core/OpenPage.h"
#include "engine/Engine.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/TextBlock.h"
#include "engine/draw/Theme.h"
#include "net/ServerStatusChecker.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
const Setting<std::string> kForum{"MaintenanceSkipUrl", ""};

Color ColorOf(UIServerStatusType status)
{
    switch (status) {
    case UIServerStatusType::Busy:
        return theme::kBadDeep;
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
    m_status = info.statusType;
    m_isNew = info.isNew;
    SetText(info.displayName);
    Changed();
    return true;
}

void UIServerListItem::Draw(Canvas& canvas, const Rect& area) const
{
    constexpr float kEdge = 32, kDot = 20;
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    const float middle = area.Center().y;
    canvas.Fill(Shape::Oval({area.x + kEdge, middle - kDot / 2, kDot, kDot}), ColorOf(m_status));
    const TextBlock name(GetText(), {.size = theme::kButtonSize, .bold = true, .color = theme::kText},
                         {{area.width - 240, area.height}, Overflow::Shrink, 1});
    name.Draw(canvas, {area.x + kEdge + 2 * kDot, middle - name.Size().y / 2});
    if (!m_isNew) return;
    const TextBlock sign(UIUtility::GetLocal("SERVER_GROUP_NEW"),
                         {.size = theme::kButtonSize, .bold = true, .color = theme::kGold}, {});
    sign.Draw(canvas, {area.Right() - kEdge - sign.Size().x, middle - sign.Size().y / 2});
}

void GameDialogLoginServerSelect::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::menuGrid, &Self::serverGrid>();
    type.Button<&Self::btnClose>(&Self::Close);
    type.On(ServerMenuItemSelect_, &Self::ChooseMenu);
    type.On(ServerItemSelect_, &Self::ChooseServer);
}

void GameDialogLoginServerSelect::Created()
{
    menuGrid->centered = true;
    serverGrid->perLine = 1;
}

void GameDialogLoginServerSelect::Attach(ILoginServerSelectInfoProvider& servers)
{
    Follow(servers.NotifyUpdateServerList, &Self::Changed);
}

void GameDialogLoginServerSelect::Fill(ILoginServerSelectInfoProvider& servers)
{
    labelTitle->SetText(Text("SERVER_GROUP_TITLE"));
    const auto menus = servers.GetMenuList();
    const bool isKnown = std::ranges::any_of(menus, [&](const auto& menu) { return menu.menuId == m_menuId; });
    if (!isKnown) m_menuId = menus.empty() ? "" : menus.front().menuId;
    menuGrid.Show(menus);
    menuGrid->Choose(m_menuId);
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

// ---- closed doors

void GameDialogServerMaintenance::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelMessage>();
    type.Button<&Self::btnForum>(&Self::OpenForum);
    type.Button<&Self::buttonReconnet>(&Self::Reconnect);
    type.Text<&Self::labelMessage>("SERVER_MAINTENANCE_MSG");
    type.Text<&Self::btnForum>("HUD/FORUM");
}

void GameDialogServerMaintenance::Fill(const UIServerMaintenanceInfo&)
{
    btnForum->GetObject().SetActive(!kForum->empty());
    ShowWaiting(false);
}

void GameDialogServerMaintenance::ShowWaiting(bool waiting)
{
    buttonReconnet->SetClickable(!waiting);
    buttonReconnet->SetText(Text(waiting ? "BTN_CONNECTING" : "BTN_RECONNECT"));
}

void GameDialogServerMaintenance::OpenForum() { OpenPage(*kForum); }

void GameDialogServerMaintenance::Reconnect()
{
    if (Info().mode == Closed::Maintenance) {
        CheckAgain();
        return;
    }
    Log("Version too new, reconnect requested.");
    Reply(true);
}

Process GameDialogServerMaintenance::CheckAgain()
{
    ShowWaiting(true);
    const std::optional<std::string> status = co_await ServerStatusChecker::Check();
    ShowWaiting(false);
    if (status && ServerStatusChecker::IsServerOn(*status)) Reply(true);
}

} // namespace kelmor
