#pragma once

#include "core/Ask.h"
#include "core/ITask.h"
#include "engine/Process.h"
#include "engine/ui/UIPictures.h"
#include "ui/Dialog.h"

// What tells the player to wait.
namespace kelmor
{

// One colour over the whole screen, which lets no touch through.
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

// Fades the whole screen out and in again, and keeps the player's fingers off meanwhile.
//     co_await GameUI::Front<ScreenBlock>()->Block(0.2f);
// Each answers true when it is done, false when something else was asked for in the meantime.
class ScreenBlock : public Component
{
    PLAIN_COMPONENT(ScreenBlock)

    Outcome<bool> Block(float fadeInTime);                    // and stays so
    Outcome<bool> UnBlock(float delay, float fadeOutTime);    // from full cover
    Outcome<bool> Pulse(float fadeInTime, float fadeOutTime); // there and back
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

// Turns while something goes on.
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
    Text text; // empty: the dialog's own words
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
// Opens and closes it as the connection says.
void ShowConnecting(bool wanted, const Text& text);

// How far something is that goes on beside the game. Goes a moment after its end.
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
