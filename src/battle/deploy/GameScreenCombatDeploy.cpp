#include "battle/deploy/GameScreenCombatDeploy.h"

#include "engine/Localisation.h"

namespace kelmor
{

void GameScreenCombatDeploy::Describe(Type<Self>& type)
{
    type.Button<&Self::buttonStart>(&Self::Start, "StartBattle");
    type.Button<&Self::buttonBack>(&Self::GoBack, "DeployBack");
}

void GameScreenCombatDeploy::Fill(CombatMgr&)
{
    buttonStart->SetText(Localisation::Get("COMBAT/START"));
    buttonStart->SetRole(ButtonRole::Main);
    buttonBack->SetText(Localisation::Get("COMBAT/BACK"));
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
