#include "core/Game.h"
#include "core/Nodes.h"
#include "net/Answers.h"
#include "player/Lock.h"
#include "social/mail/GameScreenMail.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/hud/HudButtons.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr Lock kOpen{.nodeSetting = "MailUnlock"};
}

const Feature mail = [](Game& game) {
    game.answers.On(MSG_MAIL_LIST_RSP, &MailMgr::HandleMailListRsp);
    game.answers.On(MSG_MAIL_OP_RSP, &MailMgr::HandleMailOpRsp);
    game.answers.On(MSG_GAME_DATA_UPDATE_NTY, &MailMgr::HandleDataUpdate);
    game.notices.Add("Mail", [] { return kOpen.IsOpen() && MailMgr::GetMailNotice(); }, "Menu");
    HudButtons::Of(HudButton::Mail) = {
        .press = [] { MailMgr::Instance().OpenMailbox(); }, .isShown = [] { return kOpen.IsOpen(); }, .notice = "Mail"};
    game.screens.Add<GameScreenMail>("Mail", {.prefab = "Game/screen_mail", .indoors = true, .place = "gate"});
    game.nodes.Add(ContextNodeType::Mail, {.passby = &MailMgr::Instance});
    game.dialogs.Add<GameDialogMailEdit>("MailEdit", {.prefab = "Game/dialog_mailedit"}).sample = [] {
        OpenMailEdit({.toUserId = "1", .receiverStr = "Pim", .subject = "To my dear aunt"});
    };
};

} // namespace kelmor
