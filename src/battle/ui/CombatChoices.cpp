#include "battle/ui/CombatChoices.h"

namespace kelmor
{

void CombatChoicesScreen::Describe(Type<Self>& type)
{
    type.Button<&Self::buttonAutoBattle>(&Self::ToggleAutoBattle);
    type.Button<&Self::timeScaleControl>(&Self::ToggleTimeScale);
    type.Text<&Self::buttonAutoBattle>("COMBAT/AUTO");
}

void CombatChoicesScreen::ToggleAutoBattle()
{
    if (CombatMgr* battle = GetProvider()) battle->SetAutoBattleMode(!battle->AutoBattleMode());
    ShowChoices();
}

void CombatChoicesScreen::ToggleTimeScale()
{
    if (CombatMgr* battle = GetProvider()) battle->SetUse2XBattleMode(!battle->Use2XBattleMode());
    ShowChoices();
}

void CombatChoicesScreen::ShowChoices()
{
    const CombatMgr* battle = GetProvider();
    buttonAutoBattle->SetRole(battle && battle->AutoBattleMode() ? ButtonRole::Chosen : ButtonRole::Quiet);
    const bool isFast = battle && battle->Use2XBattleMode();
    timeScaleControl->SetRole(isFast ? ButtonRole::Chosen : ButtonRole::Quiet);
    timeScaleControl->SetText(isFast ? "2×" : "1×");
}

} // namespace kelmor
