#pragma once

#include "ui/PromptDialogs.h"

// How the common dialogs that only tell something look. Who tells it doesn't need this.
namespace kelmor
{

class GameDialogRule : public Dialog<UIRuleInfo>
{
    COMPONENT(GameDialogRule)
    Ref<UILabel> labelTitle;
    Ref<UITextPage> page;
    Ref<UIButton> buttonClose, buttonConfirm, buttonQAUrl;

protected:
    void Enabled() override;
    void Disabled() override;
    void Fill(const UIRuleInfo& info) override;

private:
    void Confirm() { Reply(true); }
    void OpenQAUrl();
};

class GameDialogCityNoticeInfo : public Dialog<UICityNoticeInfo>
{
    COMPONENT(GameDialogCityNoticeInfo)
    static constexpr double DISPLAY_TIME = 2; // real seconds that it stays, whatever is tapped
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

// A movie over the whole screen. Where there is no player for it, it is over after a second.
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

// A cover of one colour, while the screen changes behind it.
class GameDialogSolidColor : public Component, public IGameDialog
{
    PLAIN_COMPONENT(GameDialogSolidColor)
    void OnOpen(const Passby&) override {}
    void OnBackKey() override {}

protected:
    void Created() override;
};

} // namespace kelmor
