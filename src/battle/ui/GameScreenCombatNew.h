#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UIPictures.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The screen in battle.
class GameScreenCombatNew : public ProviderScreen<CombatMgr>
{
    COMPONENT(GameScreenCombatNew)
    Ref<UILabel> labelTimer;
    Ref<UIProgress> energyBar;
    Ref<UIButton> buttonRetreat;

protected:
    void Attach(CombatMgr& battle) override;
    void Fill(CombatMgr& battle) override;
    void Update() override;

private:
    Process Retreat();
    void ShowEnergy(float now, float most);
    int m_secondsShown = -1;
};

} // namespace kelmor
