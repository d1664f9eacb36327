#include "server/Mail.h"

#include "server/Handler.h"
#include "server/Time.h"

// Letters: whoever owes a player something writes one.
namespace kelmor::practice
{

namespace
{

constexpr std::int64_t kKept = 30 * 86'400'000LL; // ms

std::vector<Mail>& MailsOf(Player& player)
{
    auto& mails = player.Change<MSG_MAIL_LIST_RSP>().mails;
    std::erase_if(mails, [](const Mail& mail) { return mail.expireTime <= NowMilliseconds(); });
    return mails;
}

void TellOfMail(Player& player)
{
    const auto& mails = player.Get<MSG_MAIL_LIST_RSP>().mails;
    if (std::ranges::any_of(mails, [](const Mail& mail) { return !mail.readed; }))
        player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.newMail = true}});
}
const AtEntry shine{&TellOfMail};

const Handler<MSG_MAIL_LIST_REQ> list = [](Player& player) { player.Send<MSG_MAIL_LIST_RSP>({.mails = MailsOf(player)}); };

const Handler<MSG_MAIL_OP_REQ> act = [](Player& player, const MsgMailOpReq& request) {
    auto& mails = MailsOf(player);
    const auto mail = std::ranges::find(mails, request.mailId, &Mail::mailId);
    if (mail == mails.end()) return player.Refuse(SYSTEM);
    if (request.op == MAIL_READ) {
        mail->readed = true;
        return void(player.Send<MSG_MAIL_OP_RSP>({.mailId = request.mailId, .op = MAIL_READ}));
    }
    const std::vector<GameThingInfo> things = mail->attachments;
    mails.erase(mail);
    player.Give(things);
    player.Send<MSG_MAIL_OP_RSP>({.mailId = request.mailId, .op = MAIL_DELETE});
};

} // namespace

void Post(Player& player, Mail mail)
{
    auto& mails = MailsOf(player);
    // Never a number that was there before: a client may still hold the letter that bore it.
    mail.mailId = std::max(Now(), mails.empty() ? 0 : mails.back().mailId + 1);
    mail.sendTime = NowMilliseconds();
    if (!mail.expireTime.Has()) mail.expireTime = mail.sendTime + kKept;
    mails.push_back(std::move(mail));
    player.Send<MSG_GAME_DATA_UPDATE_NTY>({.data = GameDataSync{.newMail = true}});
}

} // namespace kelmor::practice
