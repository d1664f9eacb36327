#include "ui/PromptDialogs.h"

#include "config/Configurations.h"
#include "ui/UIUtility.h"

namespace kelmor
{
namespace
{
const Setting<std::string> kSpeaker{"DialogSpeaker", ""};

Text Words(const Text& text, const char* otherwise) { return text.IsEmpty() ? otherwise : text; }
// Shows the portrait of the speaking character in dialogs, if the setting names one.
void ShowSpeaker(UIPortrait& portrait)
{
    portrait.GetObject().SetActive(!kSpeaker->empty());
    portrait.Show(kSpeaker);
}
void ShowTitle(UILabel& label, const Text& title) { label.SetText(Words(title, "MESSAGE")); }
} // namespace

// ---- page

UILabel& UITextPage::Label() const
{
    Object* object = GetObject().Child("text");
    if (!object) {
        object = &Object::Make("text", &GetObject());
        object->Add<UILabel>().SetOverflow(Overflow::GrowHeight);
    }
    return *object->Get<UILabel>();
}

void UITextPage::Created()
{
    UIScrollView::Created();
    On(Frame().onClipMove, &Self::Fit);
    Fit();
}

void UITextPage::Show(const std::string& text)
{
    Label().SetText(text);
    Fit();
    ResetPosition();
}

void UITextPage::Fit()
{
    UILabel& label = Label();
    if (Frame().IsClipping()) label.SetSize({Frame().BaseClip().Width(), label.Height()});
    label.GetObject().SetLocalPosition({0, -label.Height() / 2, 0});
    BoundsChanged();
}

Box UITextPage::ContentBounds() const
{
    const UILabel& label = Label();
    return {-label.Width() / 2, -label.Height(), label.Width() / 2, 0};
}

// ---- message

void GameDialogMessage::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::speaker, &Self::labelContent>();
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
    type.Button<&Self::buttonClose>(&Self::CloseButton);
}

void GameDialogMessage::Fill(const UIMessageInfo& info)
{
    ShowTitle(*labelTitle, info.title);
    ShowSpeaker(*speaker);
    labelContent->SetText(info.content);
    buttonConfirm->SetText(Words(info.confirmText, "CONFIRM"));
    buttonConfirm->GetObject().SetActive(info.showCloseButton);
    buttonClose->GetObject().SetActive(info.canClose || !info.showCloseButton); // else it would be the same as "confirm"
}

void GameDialogMessageLarge::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::page>();
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
}

void GameDialogMessageLarge::Fill(const UIMessageInfo& info)
{
    ShowTitle(*labelTitle, info.title);
    page->Show(UIUtility::GetLocal(info.content));
    buttonConfirm->SetText(Words(info.confirmText, "CONFIRM"));
}

// ---- prompt

void GameDialogPrompt::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::speaker, &Self::labelContent>();
    type.Button<&Self::buttonNo>(&Self::No);
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
}

void GameDialogPrompt::Fill(const UIPromptInfo& info)
{
    ShowTitle(*labelTitle, info.title);
    ShowSpeaker(*speaker);
    labelContent->SetText(info.content);
    buttonConfirm->SetText(Words(info.confirmText, "YES"));
    buttonConfirm->SetRole(info.useRedConfirm ? ButtonRole::Danger : ButtonRole::Main);
    buttonNo->SetText(Words(info.noText, "NO"));
    buttonNo->SetRole(info.useGrayCancel ? ButtonRole::Quiet : ButtonRole::Usual);
}

// ---- notification

void GameDialogNotification::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTitle, &Self::labelContent1, &Self::labelContent2>();
    type.Button<&Self::buttonCancel>(&Self::Refuse);
    type.Button<&Self::buttonConfirm>(&Self::Confirm);
    type.Button<&Self::buttonClose>(&Self::Refuse);
}

void GameDialogNotification::Fill(const UINotificationsInfo& info)
{
    labelTitle->SetText(info.title.IsEmpty() ? Text::Ready("Notification") : info.title);
    labelContent1->SetText(info.content1);
    labelContent2->SetText(info.content2);
    buttonConfirm->SetText(Words(info.confirmText, "CONFIRM"));
    buttonCancel->SetText(Words(info.cancelText, "CONFIRM"));
}

} // namespace kelmor
