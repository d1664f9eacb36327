#include "social/mail/GameScreenMail.h"

#include "core/GameCore.h"
#include "core/OpenPage.h"
#include "engine/Find.h"
#include "engine/Unseen.h"
#include "engine/Web.h"
#include "engine/draw/Canvas.h"
#include "engine/draw/Markup.h"
#include "engine/draw/Theme.h"
#include "platform/Translation.h"
#include "social/chat/ChatReplays.h"
#include "ui/TextInput.h"
#include "ui/UIUtility.h"

namespace kelmor
{
using namespace proto;

namespace
{
constexpr int kInLine = 5;                                   // gifts
constexpr Rect kLetter{0, 270, 0, 474};                      // from the text's upper edge to the buttons
constexpr const char* kQuickClaim = "icon_realms_01_reward"; // letters with this picture are taken from the list

// "portrait_jorun" is Jorun, in person.
std::string ModelOfPortrait(std::string_view portrait)
{
    constexpr std::string_view kStart = "portrait_";
    if (!portrait.starts_with(kStart) || portrait.size() == kStart.size()) return {};
    std::string name(portrait.substr(kStart.size()));
    name.front() = static_cast<char>(std::toupper(static_cast<unsigned char>(name.front())));
    return "RIG_HC101_" + name;
}
} // namespace

// ---- in the list

void UIMailListItem::Describe(Type<Self>& type)
{
    type.Parts<&Self::iconValue, &Self::title, &Self::fromValue, &Self::sendTimeValue, &Self::leftTimeValue, &Self::notice>();
    type.Button<&Self::collectBtn>(&Self::Collect);
    type.Text<&Self::collectBtn>("MAIL/CLAIM");
}

bool UIMailListItem::Show(const UIMailItemInfo& mail)
{
    m_mailID = mail.mailID;
    SetName("Mail_" + mail.Key());
    iconValue->Show(mail.mailIcon, mail.frameIcon);
    title->SetText(mail.title);
    fromValue->SetText(mail.sender);
    sendTimeValue->SetText(mail.dateStr);
    leftTimeValue->Show(mail.remainTime);
    notice->GetObject().SetActive(!mail.read);
    collectBtn->GetObject().SetActive(mail.mailIcon == kQuickClaim && mail.hasAttachment);
    return true;
}

void UIMailListItem::SetChosen(bool isChosen)
{
    m_isChosen = isChosen;
    Changed();
}

void UIMailListItem::Draw(Canvas& canvas, const Rect& area) const
{
    theme::PaintSurface(canvas, theme::Surface::Card, area);
    if (m_isChosen) canvas.Outline(Shape::Box(area.Grown(-2), theme::kRadius), theme::kGold, 4);
}

// ---- read

void UIMailReadPanel::Describe(Type<Self>& type)
{
    type.Parts<&Self::title, &Self::sender, &Self::body, &Self::rewardRoot, &Self::btnTranslate>();
    type.Button<&Self::btnClaim>(&Self::Claim, "MailClaim");
    type.Text<&Self::btnClaim>("MAIL/CLAIM");
    type.Button<&Self::btnDelete>(&Self::Delete);
    type.Text<&Self::btnDelete>("MAIL/DELETE");
    type.Button<&Self::btnReply>(&Self::Reply, "MailReply");
    type.Text<&Self::btnReply>("MAIL/REPLY");
    type.Button<&Self::btnOpenLink>(&Self::OpenLink);
    type.Text<&Self::btnOpenLink>("MAIL/OPEN_LINK");
    type.Button<&Self::btnReplay>(&Self::Replay);
    type.Text<&Self::btnReplay>("MAIL/WATCH");
}

void UIMailReadPanel::Created() { rewardRoot->centered = true; }

void UIMailReadPanel::Show(const UIMailDetailInfo& mail)
{
    m_mail = mail;
    const bool hasRewards = !mail.rewards.empty();
    const int lines = std::min((static_cast<int>(mail.rewards.size()) + kInLine - 1) / kInLine, 2);
    title->SetText(mail.title);
    sender->SetText(mail.sender);
    const float height = 116 * static_cast<float>(lines);
    body->GetObject().Parent()->SetLocalPosition({0, kLetter.y - (kLetter.height - height) / 2, 0});
    body->SetRoom({620, kLetter.height - height}); // attachments reduce the room for the text
    const std::string written = UIUtility::GetLocal(mail.body);
    body->Show(written);
    m_translating.Stop();
    btnTranslate->Offer(mail.link.empty() ? written : std::string(), [this, written](const std::string& words) {
        body->Show(words);
        title->SetText(m_mail.title);
        m_translating.Stop();
        if (words != written) m_translating = TranslateTitle();
    });
    rewardRoot->GetObject().Parent()->SetLocalPosition({0, kLetter.y - kLetter.height + height / 2, 0});
    rewardRoot->SetRoom({640, height});
    rewardRoot.Show(mail.rewards);
    const auto show = [](const Ref<UIButton>& button, bool isShown) { button->GetObject().SetActive(isShown); };
    show(btnClaim, hasRewards);
    show(btnDelete, !hasRewards); // letters with rewards can't be deleted
    show(btnReply, mail.replyable);
    show(btnOpenLink, !mail.link.empty());
    show(btnReplay, mail.replayable);
}

Process UIMailReadPanel::TranslateTitle()
{
    const std::string words = co_await Translate(m_mail.title.Key());
    if (!words.empty()) title->SetText(Text::Plain(words));
}

Process UIMailReadPanel::Delete()
{
    const int mail = m_mail.mailID;
    if (co_await Ask("MAIL/DELETE_TITLE", "MAIL/DELETE_CONTENT", {.redYes = true})) SendUp(OnDeleteMail_, mail);
}

void UIMailReadPanel::Replay() { AskToWatch(m_mail.replayBattleId); }

void UIMailReadPanel::OpenLink()
{
    OpenPage(m_mail.bZendeskLink ? GameCore::GenerateZendeskUrl("replyUrl", EscapeValue(m_mail.link)) : m_mail.link);
}

// ---- the screen

void GameScreenMail::Describe(Type<Self>& type)
{
    type.Parts<&Self::mailRoot, &Self::readPanel, &Self::writer>();
    type.Text<&Self::emptyRoot>("MAIL/EMPTY");
    type.Part<&Self::resPanel>(ShowsResources({GameFoodCurrency, GameGoldCurrency, GameGemCurrency}));
    type.Button<&Self::btnClaimAll>(&Self::ClaimAll, "MailClaimAll");
    type.Text<&Self::btnClaimAll>("MAIL/CLAIM_ALL");
    type.Button<&Self::btnClose>(&Self::TurnBack, "mail_close");
    type.On(OnMailItemClick_, &Self::Open);
    type.On(OnClaimMail_, &Self::Claim);
    type.On(OnReply_, &Self::Reply);
    type.On(OnDeleteMail_, &Self::Delete);
}

void GameScreenMail::Created()
{
    btnClose->TakeBackKey();
    mailRoot->SetRoom({620, 790});
    mailRoot->perLine = 1;
}

void GameScreenMail::Attach(MailMgr& mails)
{
    ShowNobody();
    mailRoot->ScrollTo(0); // new letters stand first
    Follow(mails.OnMailUpdate, &Self::Changed);
    Follow(mails.OnMailOperate, &Self::HandleMailOperate);
    Follow(mails.OnMailSenderUpdate, &Self::HandleMailSenderUpdate);
}

void GameScreenMail::Disabled()
{
    if (MailMgr* mails = GetProvider()) mails->RefreshMailItem();
    ProviderScreen::Disabled();
}

void GameScreenMail::Fill(MailMgr& mails)
{
    const auto& all = mails.GetMailList();
    mailRoot.Show({all.rbegin(), all.rend()}, {.keepPlace = true}); // the latest first
    emptyRoot->GetObject().SetActive(all.empty());
    btnClaimAll->GetObject().SetActive(all.size() > 1 && mails.HasAttachmentToClaim());
    const auto row = std::min(std::exchange(m_emptied, 0), std::ssize(all) - 1);
    if (const int letter = std::exchange(mails.letterToOpen, 0))
        Open(letter);
    else if (!all.empty() && !readPanel->GetObject().IsActiveSelf() && !m_claiming.IsBusy())
        Open(all.rbegin()[row].mailID);
}

void GameScreenMail::ShowNobody()
{
    mailRoot->Choose({});
    readPanel->GetObject().SetActive(false);
    writer->GetObject().SetActive(false);
}

void GameScreenMail::Open(const int& id)
{
    const auto mail = GetProvider()->GetMailDetail(id);
    if (!mail) return;
    mailRoot->Choose(std::to_string(id));
    readPanel->Show(*mail);
    readPanel->GetObject().SetActive(true);
    const std::string model = ModelOfPortrait(mail->icon);
    writer->GetObject().SetActive(!model.empty());
    if (!model.empty()) writer->Show({.name = model, .greets = true});
}

void GameScreenMail::HandleMailOperate(MailOp operation, const Mail& mail)
{
    const auto& rows = mailRoot->Records();
    const auto row = std::ranges::find(rows, mail.mailId, &UIMailItemInfo::mailID);
    if (operation == MAIL_DELETE) {
        if (readPanel->MailId() == mail.mailId) {
            m_emptied = row - rows.begin();
            ShowNobody();
        }
        return Changed();
    }
    if (row == rows.end()) return;
    UIMailItemInfo read = *row;
    read.read = true;
    mailRoot->Replace(static_cast<int>(row - rows.begin()), std::move(read));
}

// Updates a single row, so that the list doesn't scroll.
void GameScreenMail::HandleMailSenderUpdate(int place)
{
    const UIMailItemInfo& item = GetProvider()->GetMailList()[static_cast<std::size_t>(place)];
    const auto& rows = mailRoot->Records();
    const auto row = std::ranges::find(rows, item.mailID, &UIMailItemInfo::mailID);
    if (row != rows.end()) mailRoot->Replace(static_cast<int>(row - rows.begin()), item);
}

// Claims one letter after another, each when the player has seen the previous rewards. Skips letters that the server refuses.
Process GameScreenMail::ClaimAll()
{
    const auto turn = m_claiming.Take();
    if (!turn) co_return;
    std::set<int> refused;
    while (MailMgr* mails = GetProvider()) {
        const auto next = std::ranges::find_if(
            mails->GetMails(), [&](const Mail& mail) { return !mail.attachments.empty() && !refused.contains(mail.mailId); });
        if (next == mails->GetMails().end() || !IsActive()) co_return;
        const int id = next->mailId;
        const bool isClaimed(co_await mails->ClaimMail(id));
        const auto& left = mails->GetMails(); // a claimed letter is no longer among them
        if (!isClaimed || Contains(left, id, &Mail::mailId)) refused.insert(id);
        co_await mails->Gains();
    }
}

// ---- writing one

void GameDialogMailEdit::Describe(Type<Self>& type)
{
    type.Parts<&Self::receiverValue, &Self::subject, &Self::content, &Self::maxMessageTips>();
    type.Button<&Self::btnSend>(&Self::SendIt);
    type.Text<&Self::btnSend>("MAIL/SEND");
    type.Button<&Self::btnCancel>(&Self::Leave);
    type.Text<&Self::btnCancel>("CANCEL");
    type.Fields<&Self::isAllianceNotice>();
}

void GameDialogMailEdit::Created()
{
    const int most = isAllianceNotice ? 128 : MAX_MAIL_TEXT_LENGTH;
    subject->validator = content->validator = &CharacterValidator::OnInputValidateCommon;
    subject->limit = MAX_MAIL_TITLE_LENGTH;
    content->limit = static_cast<std::size_t>(most);
    content->hasLines = true;
    subject->hint = Text("MAIL/SUBJECT_HINT").Shown();
    content->hint = Text("CHAT_HINT").Shown();
    maxMessageTips->SetText(Text("INPUT/MAX_CHAR_TIPS", {std::to_string(most)}));
}

void GameDialogMailEdit::Fill(const UIMailEditInfo& info)
{
    receiverValue->SetText(UIUtility::GetLocal("ALLIANCE/TO_COLON") + " " + info.receiverStr);
    const Draft& draft = m_drafts[info.toUserId];
    subject->SetSilently(draft.subject.empty() ? info.subject : draft.subject);
    content->SetSilently(draft.content);
}

bool GameDialogMailEdit::OnClose()
{
    const std::string& given = Info().subject;
    m_drafts[Info().toUserId] = {subject->Value() == given ? "" : subject->Value(), content->Value()};
    return Dialog::OnClose();
}

void GameDialogMailEdit::SendIt()
{
    UIMailEditInfo mail = Info();
    mail.subject = TrimUnseen(StripMarkup(subject->Value()));
    mail.content = TrimUnseen(StripMarkup(content->Value()));
    if (mail.subject.empty()) return Toast("ERROR/MAIL_TITLE_INVALID", MessageType::Warning);
    if (mail.content.empty()) return Toast("ERROR/MAIL_TEXT_INVALID", MessageType::Warning);
    if (mail.sendCallback) mail.sendCallback(mail);
    subject->SetSilently(Info().subject); // leaves no draft
    content->SetSilently({});
    Reply(true);
}

} // namespace kelmor
