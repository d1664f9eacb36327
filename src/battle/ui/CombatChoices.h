#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// What the player may choose while he places his armies, and while they fight: that they use their abilities by themselves,
// and how fast all of it goes.
class CombatChoicesScreen : public ProviderScreen<CombatMgr>
{
    COMPONENT(CombatChoicesScreen)
    Ref<UIButton> buttonAutoBattle, timeScaleControl;

protected:
    void ShowChoices();

private:
    void ToggleAutoBattle();
    void ToggleTimeScale();
};

} // namespace kelmor
