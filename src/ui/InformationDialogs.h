#pragma once

#include "ui/PromptDialogs.h"

// The common dialogs that only show information. To open them, include ui/Prompts.h.
namespace kelmor
{

class GameDialogRule : public Dialog<UIRuleInfo>
{
    COMPONENT(GameDialogRule)
    Ref<UILabel> labelTitle;
    Ref<UITextPage> page;
    Ref<UIButton> buttonClose, buttonConfirm, buttonQAUrl;

protected:
    void Fill(const UIRuleInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void OpenQAUrl();
};

class GameDialogCityNoticeInfo : public Dialog<UICityNoticeInfo>
{
    COMPONENT(GameDialogCityNoticeInfo)
    static constexpr double DISPLAY_TIME = 2; // shortest time in real seconds, during which taps are ignored
    Ref<UILabel> noticeTitle, noticeContent;
    Ref<UISprite> noticeIcon;
    void OnBackKey() override { Tap(); }

protected:
    void Created() override;
    void Fill(const UICityNoticeInfo& info) override;

private:
    Process Expire(double seconds);
    void Tap();
    double m_closableAt = 0;
    Process m_expiry;
};

// Plays a video on the whole screen. Ends after a second if the device can't play it.
class GameDialogCinematic : public Dialog<UICinematicInfo>
{
    PLAIN_COMPONENT(GameDialogCinematic)
    void OnBackKey() override {}

protected:
    void Created() override;
    void Fill(const UICinematicInfo& info) override { Play(); }

private:
    Process Play();
};

class DialogMoreTips : public Component, public IGameDialog
{
    COMPONENT(DialogMoreTips)
    Ref<UILabel> labelTitle;
    Ref<UITextPage> page;
    Ref<UIButton> buttonConfirm;
    void OnOpen(const Passby&) override;
};

// Covers the screen with one colour while another screen is loaded.
class GameDialogSolidColor : public Component, public IGameDialog
{
    PLAIN_COMPONENT(GameDialogSolidColor)
    void OnOpen(const Passby&) override {}
    void OnBackKey() override {}

protected:
    void Created() override;
};

} // namespace kelmor
