#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// The options before and during a fight: automatic use of abilities, and the speed.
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
