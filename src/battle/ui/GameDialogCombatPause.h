#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// Pauses the battle. The player can continue, or give up after a confirmation.
class GameDialogCombatPause : public ProviderDialog<CombatMgr>
{
    COMPONENT(GameDialogCombatPause)
    static constexpr const char* DIALOG_NAME = "CombatPause";
    Ref<UIButton> buttonResume, buttonRetreat, buttonConfirm, buttonContinue;
    // labelTime: until the end of the fight, if that comes in spite of the pause; otherwise why the player can't retreat
    Ref<UILabel> title, content, labelTime;
    Ref<UISurface> panelConfirm;

protected:
    void Fill(CombatMgr& battle) override;
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    void Retreat();
    void Confirm();
    void Resume() { Close(); }
    void Ask(bool isAsked);
};

} // namespace kelmor
