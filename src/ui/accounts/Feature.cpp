#include "ui/accounts/Feature.h"

#include "core/Game.h"
#include "core/Starts.h"
#include "net/Answers.h"
#include "net/ServerLocator.h"
#include "proto/account.pb.h"
#include "proto/player.pb.h"
#include "ui/accounts/AccountDialogs.h"
#include "ui/accounts/ServerDialogs.h"

namespace kelmor
{
namespace
{
// For the gallery.
class SampleGroups : public Component, public ILoginServerSelectInfoProvider
{
    PLAIN_COMPONENT(SampleGroups)
    std::vector<UIServerMenuItemInfo> GetMenuList() const override { return {{"a", "Europe"}, {"b", "America"}}; }
    std::vector<UIServerListItemInfo> GetServerList(const std::string&) const override
    {
        return {{.displayName = "Varn", .isNew = true},
                {.displayName = "Ostermark", .statusType = UIServerStatusType::Busy},
                {.displayName = "The Long Shore", .statusType = UIServerStatusType::Down}};
    }
    bool LoginServer(const std::string&) override { return true; }
};
} // namespace

void RegisterServerChoice(Game& game)
{
    game.starts.Add("ServerLocator", &ServerLocator::StartServerLocator);
    game.starts.Add("GameDialogSelectServer", &GameDialogSelectServer::CheckToShow);
    game.starts.Add("ServerGroupMgr.SelectServerGroup", &ServerGroupMgr::SelectServerGroup);
    game.answers.On(proto::MSG_PLAYER_DATA_RSP, [](const proto::MsgPlayerDataRsp& data) {
        if (data.groupId.Has()) ServerGroupMgr::SaveSelectedGroupId(data.groupId);
    });
    game.answers.On(proto::MSG_TRANSFER_ACCOUNT_CONFIRM_RSP, &AccountTransfer::Moved);
    game.answers.On(proto::MSG_RECOVER_ACCOUNT_RSP, &AccountTransfer::TellRecovered);

    KAccount::s_choose = [](const proto::BindAccountInfo& current, const proto::BindAccountInfo& other) {
        Resolver<KAccount::Choice> choice;
        const Outcome<KAccount::Choice> outcome = choice.GetOutcome();
        AccountTransfer::Instance().ShowConflict(current, other, std::move(choice));
        return outcome;
    };
    game.dialogs.Add<GameDialogTransferShow>("ShowTransferCode").sample = [] { GameUI::OpenDialog("ShowTransferCode"); };
    game.dialogs.Add<GameDialogTransferInput>("InputTransferCode").sample = [] { GameUI::OpenDialog("InputTransferCode"); };
    game.dialogs.Add<GameDialogRecoverInput>("InputRecoverCode").sample = [] { GameUI::OpenDialog("InputRecoverCode"); };
    game.dialogs.Add<GameDialogTransferAccountInfo>("ShowGamerInfo").sample = [] {
        Show(UITransferAccountInfo{.name = "Ansa", .level = 12, .food = 80, .gold = 14'000, .gem = 320});
    };
    game.dialogs.Add<GameDialogLogin>("Login").sample = [] { GameUI::OpenDialog("Login"); };

    game.dialogs.Add<GameDialogServerMaintenance>("Maintenance", {.priority = 6}).sample = [] {
        ShowDialog("Maintenance", UIServerMaintenanceInfo{});
    };
    game.dialogs.Add<GameDialogSelectServer>("SelectServer", {.priority = 50}).sample = [] {
        ShowDialog("SelectServer",
                   UISelectServerInfo{.servers = {{.url = "https://test.kelmor.example/game/", .name = "[Test] "},
                                                  {.url = "http://10.0.0.7:18500/game/", .name = "[Bo's desk] "}}});
    };
    game.dialogs.Add<GameDialogLoginServerSelect>("LoginServerSelect", {.priority = 50}).sample = [] {
        GameUI::OpenDialog("LoginServerSelect", Object::Make("sample").Add<SampleGroups>());
    };
}

} // namespace kelmor
