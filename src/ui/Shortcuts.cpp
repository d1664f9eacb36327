#include "ui/Shortcuts.h"

#include "net/Send.h"
#include "proto/alliance.pb.h"
#include "proto/player.pb.h"

namespace kelmor
{

void OpenMailEdit(UIMailEditInfo info, const std::string& context)
{
    if (!info.sendCallback) info.sendCallback = &SendAllianceMailMessage;
    ShowDialog("MailEdit", std::move(info), context);
}

void SendAllianceMailMessage(const UIMailEditInfo& mail)
{
    if (mail.ToGroup)
        Send<proto::MSG_ALLIANCE_GROUP_MAIL_REQ>({.title = mail.subject, .text = mail.content});
    else
        Send<proto::MSG_MAIL_SEND_REQ>({.toUserId = mail.toUserId, .title = mail.subject, .text = mail.content});
}

} // namespace kelmor
