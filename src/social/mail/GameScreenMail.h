#pragma once

#include "engine/ui/UIInput.h"
#include "engine/ui/UIRows.h"
#include "social/mail/MailMgr.h"
#include "ui/PromptDialogs.h"
#include "ui/ProviderView.h"
#include "ui/Shortcuts.h"
#include "ui/UIGameResourcePanel.h"
#include "ui/UIPortrait.h"
#include "ui/UISmallThing.h"
#include "ui/UITimeLeft.h"
#include "ui/UITranslateButton.h"
#include "ui/stage/UIStage.h"

namespace kelmor
{

inline Message<int> OnMailItemClick_{"OnMailItemClick"};
inline Message<int> OnClaimMail_{"OnClaimMail"};
inline Message<int> OnReply_{"OnReply"};
inline Message<int> OnDeleteMail_{"OnDeleteMail"};

// A letter in the list.
class UIMailListItem : public UIButton
{
    COMPONENT(UIMailListItem)
    Ref<UIPortrait> iconValue;
    Ref<UILabel> title, fromValue, sendTimeValue;
    Ref<UITimeLeft> leftTimeValue;
    Ref<UISprite> notice; // not read yet
    Ref<UIButton> collectBtn;
    bool Show(const UIMailItemInfo& mail);
    void SetChosen(bool isChosen);

private:
    void Tapped() override { SendUp(OnMailItemClick_, m_mailID); }
    void Collect() { SendUp(OnClaimMail_, m_mailID); }
    void Draw(Canvas& canvas, const Rect& area) const override;
    int m_mailID = 0;
    bool m_isChosen = false;
};

// The opened letter with its attachments.
class UIMailReadPanel : public Component
{
    COMPONENT(UIMailReadPanel)
    Ref<UILabel> title, sender;
    Ref<UITextPage> body;
    Rows<UISmallThing> rewardRoot;
    Ref<UIButton> btnClaim, btnDelete, btnReply, btnOpenLink, btnReplay;
    Ref<UITranslateButton> btnTranslate;
    void Show(const UIMailDetailInfo& mail);
    int MailId() const { return m_mail.mailID; }

protected:
    void Created() override;

private:
    void Claim() { SendUp(OnClaimMail_, m_mail.mailID); }
    void Reply() { SendUp(OnReply_, m_mail.mailID); }
    Process Delete();
    Process TranslateTitle();
    void Replay();
    void OpenLink();
    UIMailDetailInfo m_mail;
    Process m_translating;
};

// The mailbox: the list of letters, the opened letter, and a model of its sender.
class GameScreenMail : public ProviderScreen<IMailInfoProvider>
{
    COMPONENT(GameScreenMail)
    Rows<UIMailListItem> mailRoot;
    Ref<UIMailReadPanel> readPanel;
    Ref<UIStage> writer;
    Ref<UILabel> emptyRoot;
    Ref<UIGameResourcePanel> resPanel;
    Ref<UIButton> btnClose, btnClaimAll;

protected:
    void Created() override;
    void Disabled() override;
    void Attach(MailMgr& mails) override;
    void Fill(MailMgr& mails) override;

private:
    void Open(const int& mail);
    void Claim(const int& mail) { GetProvider()->ClaimMail(mail); }
    void Reply(const int& mail) { GetProvider()->Reply(mail); }
    void Delete(const int& mail) { GetProvider()->DeleteMail(mail); }
    Process ClaimAll();
    void HandleMailOperate(proto::MailOp operation, const proto::Mail& mail);
    void HandleMailSenderUpdate(int place);
    void TurnBack() { MailMgr::TurnBack(); }
    void ShowNobody();
    Pending m_claiming;
    std::ptrdiff_t m_emptied = 0; // the row of the letter that was open and has gone; the next one there is opened instead
};

// Writes a letter to another player.
class GameDialogMailEdit : public Dialog<UIMailEditInfo>
{
    COMPONENT(GameDialogMailEdit)
    Ref<UILabel> receiverValue, maxMessageTips;
    Ref<UIInput> subject, content;
    Ref<UIButton> btnSend, btnCancel;
    bool isAllianceNotice = false;
    bool OnClose() override;

protected:
    void Created() override;
    void Fill(const UIMailEditInfo& info) override;

private:
    void SendIt();
    void Leave() { Reply(false); }

    struct Draft
    {
        std::string subject, content; // an empty subject: unchanged
    };
    std::map<std::string, Draft> m_drafts; // letters that weren't sent, by the receiver's id; "": the alliance
};

} // namespace kelmor
