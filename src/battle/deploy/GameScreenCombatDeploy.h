#pragma once

#include "battle/flow/CombatMgr.h"
#include "engine/ui/UIButton.h"
#include "ui/ProviderView.h"

namespace kelmor
{

// Before the fight: the armies stand, the player begins.
class GameScreenCombatDeploy : public ProviderScreen<CombatMgr>
{
    COMPONENT(GameScreenCombatDeploy)
    Ref<UIButton> buttonStart, buttonBack;

protected:
    void Fill(CombatMgr& battle) override;

private:
    void Start();
    void GoBack();
};

} // namespace kelmor
