#include "social/mail/MailMgr.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/items/Received.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "core/Nodes.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/RealLater.h"
#include "engine/Text.h"
#include "player/PlayerMgr.h"
#include "social/mail/MailText.h"
#include "ui/GameUI.h"
#include "ui/Notices.h"
#include "ui/Seen.h"
#include "ui/Shortcuts.h"

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<std::string> kPlayerMark{"ReplaceString", "[PLAYER]"}, kHeroStone{"WildCardHeroStone", ""};
const Setting<bool> kReplays{"DailyChallengeReplayInMail", true};

std::optional<GameAdmin> OfficeOf(std::string_view sender)
{
    const auto number = Parse<std::int64_t>(sender); // the whole number: players' ids may be longer than 32 bits
    if (!number) return {};
    for (const EnumEntry& entry : EnumEntries<GameAdmin>())
        if (entry.value == *number) return static_cast<GameAdmin>(*number);
    return {};
}

// Letters from players are shown unchanged.
bool IsFromPlayer(const Mail& mail) { return Parse<std::int64_t>(std::string_view(mail.senderId)) && !OfficeOf(mail.senderId); }

std::string SubjectOf(const Mail& mail) { return mail.subject.Get().empty() ? mail.title : mail.subject; }
std::string ContentOf(const Mail& mail) { return mail.content.Get().empty() ? mail.text : mail.content; }

Text TextOf(const Mail& mail, const std::string& text)
{
    return IsFromPlayer(mail) ? Text::Plain(text) : Text::Ready(LocalizeMail(text));
}

// A hero that the player has obtained since the letter was written is replaced by stones.
Outcome<bool> ShowClaimed(const std::vector<GameThingInfo>& attachments)
{
    std::vector<GameThingInfo> received;
    for (const GameThingInfo& attachment : attachments) {
        const HeroDef* hero = attachment.thing == GameHero ? HeroMgr::GetDef(attachment.key) : nullptr;
        const bool isThere = hero && Me().Get<HeroMgr>().Find(hero->id);
        received.push_back(isThere ? GameThingInfo{.thing = GameItem,
                                                   .count = HeroMgr::GetStarToWildcard(hero->defaultStarRating),
                                                   .key = kHeroStone.Get()}
                                   : attachment);
    }
    ReceivedThings::TriggerChestReceived(received);
    return ShowGains({.things = ThingsOf(received), .title = "MAIL/CLAIM_TITLE", .desc = "MAIL/CLAIM_CONTENT"});
}
} // namespace

void MailMgr::Created() { On(PlayerMgr::onNameCacheUpdated, &Self::NamesCame); }

// ---- the list

Process MailMgr::OpenMailbox()
{
    const Sight before;
    const Answer answer = co_await m_list.Join<MSG_MAIL_LIST_REQ>();
    co_await Until([&before] { return !before.IsBehindNotice(); });
    if (answer && before.IsSeen()) SwitchIn(ContextNodeType::Mail);
}

void MailMgr::HandleMailListRsp(MsgMailListRsp& answer) { Instance().ReloadMails(std::move(answer.mails)); }

void MailMgr::ReloadMails(std::vector<Mail> mails)
{
    m_newMailReceive = false;
    m_mails = std::move(mails);
    m_items.clear();
    for (const Mail& mail : m_mails) m_items.push_back(ItemOf(mail));
    Notices::Touch("Mail");
    OnMailUpdate();
    DropExpired();
}

// The server neither hands out nor deletes letters whose time is up.
void MailMgr::DropExpired()
{
    Cancel(&Self::DropExpired);
    if (m_deeds.IsBusy()) return RealLater(*this, 1, &Self::DropExpired); // the answer may bring a letter's attachments
    std::vector<int> expired;
    double next = 0;
    for (const UIMailItemInfo& item : m_items)
        if (item.remainTime.HasPassed())
            expired.push_back(item.mailID);
        else if (item.remainTime && (next <= 0 || item.remainTime.Remaining() < next))
            next = item.remainTime.Remaining();
    for (const int id : expired) Remove(id);
    if (next > 0) RealLater(*this, next, &Self::DropExpired);
}

void MailMgr::RefreshMailItem()
{
    m_newMailReceive = false;
    Notices::Touch("Mail");
}

UIMailItemInfo MailMgr::ItemOf(const Mail& mail) const
{
    UIMailItemInfo item{.mailID = mail.mailId,
                        .mailIcon = mail.icon,
                        .frameIcon = mail.frameIcon,
                        .read = mail.readed,
                        .senderId = mail.senderId,
                        .title = TextOf(mail, SubjectOf(mail)),
                        .dateStr = KUtility::DateTimeToMinute(KUtility::MsToUserLocalTime(mail.sendTime)),
                        .hasAttachment = !mail.attachments.empty()};
    if (mail.expireTime != 0) item.remainTime = Deadline::At(mail.expireTime / 1000);
    if (item.mailIcon.empty()) item.mailIcon = "icon_mail";
    if (!mail.sender.Get().empty()) {
        item.sender = !IsFromPlayer(mail) && Localisation::Find(mail.sender) ? Text(mail.sender) : Text::Plain(mail.sender);
    } else if (const auto office = OfficeOf(mail.senderId)) {
        item.sender = EnumName(*office);
    } else if (!IsFromPlayer(mail)) {
        item.sender = EnumName(GAMEADMIN_SYSTEM);
    } else {
        const std::string name = PlayerMgr::Instance().GetNameById(mail.senderId);
        item.isNameKnown = !name.empty();
        item.sender = Text::Plain(item.isNameKnown ? name : "User" + item.senderId);
    }
    return item;
}

void MailMgr::NamesCame(const std::vector<IdNameMapping>& people)
{
    for (const IdNameMapping& person : people)
        for (UIMailItemInfo& item : m_items) {
            if (item.isNameKnown || item.senderId != person.userId) continue;
            item.sender = Text::Plain(person.userName);
            item.isNameKnown = true;
            OnMailSenderUpdate(static_cast<int>(&item - m_items.data()));
        }
}

void MailMgr::HandleDataUpdate(const MsgGameDataUpdateNty& news)
{
    if (!news.data->newMail) return;
    Instance().m_newMailReceive = true;
    Notices::Touch("Mail");
    if (GameUI::CurrentScreen() == "Mail") Instance().m_list.Join<MSG_MAIL_LIST_REQ>(); // shows the new letter at once
}

bool MailMgr::HasNewMail() const
{
    return std::ranges::any_of(m_mails, [](const Mail& mail) { return !mail.readed; });
}
bool MailMgr::GetMailNotice() { return Exists() && (Instance().m_newMailReceive || Instance().HasNewMail()); }
bool MailMgr::HasAttachmentToClaim() const
{
    return std::ranges::any_of(m_mails, [](const Mail& mail) { return !mail.attachments.empty(); });
}

// ---- one of them

Mail* MailMgr::FindMail(int id) { return FindIn(m_mails, id, &Mail::mailId); }

std::optional<UIMailDetailInfo> MailMgr::GetMailDetail(int id)
{
    Mail* mail = FindMail(id);
    if (!mail) return {};
    UIMailItemInfo& item = m_items[static_cast<std::size_t>(mail - m_mails.data())];
    if (!mail->readed) {
        mail->readed = item.read = true;
        OnMailOperate(MAIL_READ, *mail);
        m_newMailReceive = false;
        Notices::Touch("Mail");
        Send<MSG_MAIL_OP_REQ>({.mailId = id, .op = MAIL_READ});
    }
    UIMailDetailInfo detail{.mailID = id,
                            .title = item.title,
                            .sender = item.sender,
                            .icon = item.mailIcon,
                            .link = mail->link,
                            .replyable = IsFromPlayer(*mail),
                            .replayable = kReplays && mail->replayBattleId != 0,
                            .replayBattleId = mail->replayBattleId,
                            .rewards = ThingsOf(mail->attachments),
                            .bZendeskLink = mail->zendeskLink};
    if (detail.replyable) {
        detail.body = Text::Plain(ContentOf(*mail));
    } else {
        detail.body = Text::Ready(ReplaceAll(LocalizeMail(ContentOf(*mail)), *kPlayerMark, Me().Name()));
    }
    return detail;
}

Outcome<Answer> MailMgr::ClaimMail(int mail)
{
    return FindMail(mail) ? m_deeds.Join<MSG_MAIL_OP_REQ>({.mailId = mail, .op = MAIL_CLAIM}) : Outcome<Answer>(Answer());
}
Outcome<Answer> MailMgr::DeleteMail(int mail)
{
    return FindMail(mail) ? m_deeds.Join<MSG_MAIL_OP_REQ>({.mailId = mail, .op = MAIL_DELETE}) : Outcome<Answer>(Answer());
}

void MailMgr::HandleMailOpRsp(const MsgMailOpRsp& answer)
{
    if (answer.op == MAIL_DELETE) Instance().HandleDeleteMailRsp(answer.mailId);
}

void MailMgr::HandleDeleteMailRsp(int id)
{
    m_newMailReceive = false;
    const auto mail = Remove(id);
    if (mail && !mail->attachments.empty()) m_gains = ShowClaimed(mail->attachments);
}

std::optional<Mail> MailMgr::Remove(int id)
{
    const Mail* found = FindMail(id);
    if (!found) return {};
    const auto place = found - m_mails.data();
    Mail mail = std::move(m_mails[static_cast<std::size_t>(place)]);
    m_mails.erase(m_mails.begin() + place);
    m_items.erase(m_items.begin() + place);
    Notices::Touch("Mail");
    OnMailOperate(MAIL_DELETE, mail);
    return mail;
}

bool MailMgr::Reply(int id)
{
    const Mail* mail = FindMail(id);
    if (!mail) return false;
    const UIMailItemInfo& item = m_items[static_cast<std::size_t>(mail - m_mails.data())];
    OpenMailEdit({.toUserId = item.senderId, .receiverStr = item.sender.Shown(), .subject = SubjectOf(*mail)}, "MailReply");
    return true;
}

void MailMgr::TurnBack() { SwitchOut(); }

} // namespace kelmor
