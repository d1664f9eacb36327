#include "battle/deploy/GameScreenCombatDeploy.h"

#include "engine/Localisation.h"

namespace kelmor
{

void GameScreenCombatDeploy::Describe(Type<Self>& type)
{
    type.Button<&Self::buttonStart>(&Self::Start, "StartBattle");
    type.Button<&Self::buttonBack>(&Self::GoBack, "DeployBack");
    type.Text<&Self::buttonStart>("COMBAT/START");
    type.Text<&Self::buttonBack>("COMBAT/BACK");
}

void GameScreenCombatDeploy::Fill(CombatMgr&)
{
    buttonStart->SetRole(ButtonRole::Main);
    buttonBack->SetRole(ButtonRole::Quiet);
}

void GameScreenCombatDeploy::Start()
{
    if (CombatMgr* battle = GetProvider()) battle->FinishDeploy();
}
void GameScreenCombatDeploy::GoBack()
{
    if (CombatMgr* battle = GetProvider()) battle->AbortDeploy();
}

} // namespace kelmor
