#pragma once

#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "engine/ui/UIScrollView.h"
#include "ui/Dialog.h"
#include "ui/Prompts.h"
#include "ui/UIPortrait.h"

// The common dialogs that ask the player. To open them, include ui/Prompts.h.
namespace kelmor
{

// A text of any length that can be scrolled.
class UITextPage : public UIScrollView
{
    PLAIN_COMPONENT(UITextPage)
    void Show(const std::string& text);
    Box ContentBounds() const override;
    float WantedHeight() const override { return ContentBounds().Height(); }

protected:
    void Created() override;

private:
    void Fit();
    UILabel& Label() const;
};

class GameDialogMessage : public Dialog<UIMessageInfo>
{
    COMPONENT(GameDialogMessage)
    Ref<UIPortrait> speaker;
    Ref<UILabel> labelTitle, labelContent;
    Ref<UIButton> buttonConfirm, buttonClose;
    void OnBackKey() override { CloseButton(); }

protected:
    void Fill(const UIMessageInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void CloseButton() { Reply(!Info().canClose); }
};

// For texts of any length.
class GameDialogMessageLarge : public Dialog<UIMessageInfo>
{
    COMPONENT(GameDialogMessageLarge)
    Ref<UILabel> labelTitle;
    Ref<UITextPage> page;
    Ref<UIButton> buttonConfirm;
    void OnBackKey() override { Confirm(); }

protected:
    void Fill(const UIMessageInfo& info) override;

private:
    void Confirm() { Reply(true); }
};

class GameDialogPrompt : public Dialog<UIPromptInfo>
{
    COMPONENT(GameDialogPrompt)
    Ref<UIPortrait> speaker;
    Ref<UILabel> labelTitle, labelContent;
    Ref<UIButton> buttonNo, buttonConfirm;
    void OnBackKey() override { Reply(CallbackDetail::BackEscape); }

protected:
    void Fill(const UIPromptInfo& info) override;

private:
    void Confirm() { Reply(CallbackDetail::Yes); }
    void No() { Reply(CallbackDetail::No); }
};

class GameDialogNotification : public Dialog<UINotificationsInfo>
{
    COMPONENT(GameDialogNotification)
    Ref<UILabel> labelTitle, labelContent1, labelContent2;
    Ref<UIButton> buttonCancel, buttonConfirm, buttonClose;

protected:
    void Fill(const UINotificationsInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void Refuse() { Reply(false); }
};

} // namespace kelmor
