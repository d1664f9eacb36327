#pragma once

#include "battle/ui/UICombatSide.h"
#include "engine/Process.h"
#include "engine/ui/UIButton.h"
#include "ui/UICenteredRow.h"

namespace kelmor
{

// The bar of a replay, in place of the heroes' cards: both players, and buttons for the replay in a pause and at the end.
class UIReplayBar : public Component
{
    COMPONENT(UIReplayBar)
    Ref<UICombatSide> attacker, defender;
    Ref<UISurface> replayPauseRoot;
    Ref<UICenteredRow> replayBtnsRoot;
    Ref<UIButton> btnResume, btnReplay, btnStats, btnShare, btnRevenge, btnLeave;

    void Begin();
    void Pause(); // stops the clock until the player continues or leaves
    void Finish();

private:
    void Open();
    void Resume();
    void Replay();
    Process ShowStats();
    void Share();
    void Revenge();
    void Leave();
    bool m_isFinished = false;
};

} // namespace kelmor
