#pragma once

#include "battle/flow/CombatMgr.h"
#include "battle/ui/UICombatCommanderBar.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The screen in battle: the player's heroes below, the middle free.
class GameScreenCombatNew : public ProviderScreen<CombatMgr>
{
    COMPONENT(GameScreenCombatNew)
    Ref<UICombatCommanderBar> commanderBarPlayer;
    Ref<UIEnergyGrid> energyGrid;
    Ref<UILabel> labelTimer;
    Ref<UIButton> buttonRetreat, buttonAutoBattle, timeScaleControl;

protected:
    void Attach(CombatMgr& battle) override;
    void Fill(CombatMgr& battle) override;
    void Update() override;
    void Disabled() override;

private:
    Process Retreat();
    void ToggleAutoBattle();
    void ToggleTimeScale();
    void ShowChoices();
    void ShowEnergy(float now, float most);
    int m_secondsShown = -1, m_energyCurrent = 0;
};

} // namespace kelmor
