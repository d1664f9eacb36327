#pragma once

#include "config/Deadline.h"
#include "core/Ask.h"
#include "engine/Singleton.h"
#include "net/Pending.h"
#include "proto/player.pb.h"
#include "ui/Things.h"

namespace kelmor
{

// A letter in the list.
struct UIMailItemInfo
{
    int mailID = 0;
    std::string mailIcon, frameIcon;
    bool read = false;
    Text sender;
    std::string senderId;
    bool isNameKnown = true; // false: requested
    Text title;
    std::string dateStr;
    Deadline remainTime;
    bool hasAttachment = false;
    std::string Key() const { return std::to_string(mailID); }
};

// An opened letter.
struct UIMailDetailInfo
{
    int mailID = 0;
    Text title, sender, body;
    std::string icon;
    std::string link;
    bool replyable = false, replayable = false;
    std::int64_t replayBattleId = 0;
    std::vector<Thing> rewards;
    bool bZendeskLink = false;
};

// The player's letters, as the server last sent them.
//     MailMgr::Instance().OpenMailbox();       asks for them, and opens the screen if the player is still there
class MailMgr : public Singleton<MailMgr>
{
    PLAIN_COMPONENT(MailMgr)
public:
    Process OpenMailbox();
    void ReloadMails(std::vector<proto::Mail> mails);
    static void HandleMailListRsp(proto::MsgMailListRsp& answer);
    static void HandleMailOpRsp(const proto::MsgMailOpRsp& answer);
    static void HandleDataUpdate(const proto::MsgGameDataUpdateNty& news);

    const std::vector<UIMailItemInfo>& GetMailList() const { return m_items; } // from old to new
    const std::vector<proto::Mail>& GetMails() const { return m_mails; }
    bool HasAttachmentToClaim() const;
    bool HasNewMail() const;
    static bool GetMailNotice();

    std::optional<UIMailDetailInfo> GetMailDetail(int mail); // marks the letter as read
    Outcome<Answer> ClaimMail(int mail);
    Outcome<Answer> DeleteMail(int mail);
    const Outcome<bool>& Gains() const { return m_gains; } // ends when the player has seen the last attachment
    bool Reply(int mail);
    static void TurnBack();
    void RefreshMailItem(); // clears the notice about new letters
    int letterToOpen = 0;   // id of the letter that the screen opens with, once

    Event<> OnMailUpdate;                                   // the list has changed
    Event<int> OnMailSenderUpdate;                          // the sender's name of the letter at this index has arrived
    Event<proto::MailOp, const proto::Mail&> OnMailOperate; // read or removed

protected:
    void Created() override;

private:
    proto::Mail* FindMail(int id);
    UIMailItemInfo ItemOf(const proto::Mail& mail) const;
    void HandleDeleteMailRsp(int id);
    std::optional<proto::Mail> Remove(int id);
    void DropExpired();
    void NamesCame(const std::vector<proto::IdNameMapping>& people);

    std::vector<proto::Mail> m_mails;
    std::vector<UIMailItemInfo> m_items;
    bool m_newMailReceive = false;
    Outcome<bool> m_gains;
    Pending m_list, m_deeds;
};
using IMailInfoProvider = MailMgr;

} // namespace kelmor
