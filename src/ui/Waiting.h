#pragma once

#include "core/Ask.h"
#include "core/ITask.h"
#include "engine/Process.h"
#include "engine/ui/UIPictures.h"
#include "net/Send.h"
#include "ui/Dialog.h"

// Displays that ask the player to wait.
namespace kelmor
{

// Covers the whole screen with one colour and blocks touches.
class UICover : public UIWidget
{
    PLAIN_COMPONENT(UICover)
    UICover() { SetTouchable(true); }

protected:
    void Enabled() override;

private:
    void Fit();
    void Draw(Canvas& canvas, const Rect& area) const override;
};

// Fades the whole screen out and in, and blocks touches meanwhile.
//     co_await GameUI::Front<ScreenBlock>()->Block(0.2f);
// The result is true at the end, or false if another fade was started meanwhile.
class ScreenBlock : public Component
{
    PLAIN_COMPONENT(ScreenBlock)

    Outcome<bool> Block(float fadeInTime);                    // stays covered
    Outcome<bool> UnBlock(float delay, float fadeOutTime);    // starts fully covered
    Outcome<bool> Pulse(float fadeInTime, float fadeOutTime); // out and in
    bool IsBlocking() const { return m_isWanted; }

protected:
    void Created() override;

private:
    Outcome<bool> Begin(bool isWanted);
    Process Fade(float from, float to, float delay, float seconds, bool ends);
    Process FadeThereAndBack(float there, float back);
    void Show(float alpha);

    Ref<UICover> m_cover;
    Process m_fade;
    Resolver<bool> m_done;
    float m_alpha = 0;
    bool m_isWanted = false;
};

// Takes all touches until the answer has come. Nothing is seen of it for a second, and the back key works; then the dialog
// "Connecting" is shown. For purchases and other requests after which the same button has another price or meaning: until the
// answer, the page still shows the old one.
//     co_await Covered(m_buying.Call<MSG_STORE_BUY_REQ>({.id = ware}));
Outcome<Answer> Covered(Outcome<Answer> answer);

// A rotating wheel for work in progress.
class UISpinner : public UIWidget
{
    PLAIN_COMPONENT(UISpinner)
    UISpinner() { SetSize({96, 96}); }

protected:
    void Update() override;

private:
    void Draw(Canvas& canvas, const Rect& area) const override;
};

struct UIConnectingInfo
{
    Text text; // empty: the dialog's default text
};
class GameDialogConnecting : public Dialog<UIConnectingInfo>
{
    COMPONENT(GameDialogConnecting)
    Ref<UISpinner> spinner;
    Ref<UILabel> labelInfo;
    void OnBackKey() override {}

protected:
    void Fill(const UIConnectingInfo& info) override;
};
// Opens or closes the connection dialog.
void ShowConnecting(bool wanted, const Text& text);

// Shows the progress of work in the background. Hides shortly after the end.
//     GameUI::Front<GamePanelBackgroundTask>()->SetTask(ResourceMgr::Instance());
class GamePanelBackgroundTask : public Component
{
    COMPONENT(GamePanelBackgroundTask)
    float hideDelay = 1; // real seconds

    template <class Task>
    void SetTask(Task& task)
    {
        Begin(Ref<ITask>(task));
    }
    const Ref<UILabel>& Label() const { return m_label; }

private:
    void Begin(const Ref<ITask>& task);
    Process Follow(Ref<ITask> task);
    Ref<UILabel> m_label;
    Process m_running;
};

} // namespace kelmor
