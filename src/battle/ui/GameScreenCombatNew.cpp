#include "battle/ui/GameScreenCombatNew.h"

#include "battle/Battle.h"
#include "battle/EnergyMgr.h"
#include "core/Ask.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"

#include <fmt/format.h>

namespace kelmor
{

void GameScreenCombatNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::labelTimer, &Self::energyBar>();
    type.Button<&Self::buttonRetreat>(&Self::Retreat, "Retreat");
    type.Text<&Self::buttonRetreat>("COMBAT/RETREAT");
}

void GameScreenCombatNew::Attach(CombatMgr&) { Follow(EnergyMgr::onEnergyChanged(), &Self::ShowEnergy); }

void GameScreenCombatNew::Fill(CombatMgr& battle)
{
    buttonRetreat->SetRole(ButtonRole::Quiet);
    buttonRetreat->GetObject().SetActive(battle.CanRetreat());
}

void GameScreenCombatNew::Update()
{
    const CombatMgr* battle = GetProvider();
    const bool isLimited = battle && Battle::Current().timeLimit > 0;
    const int seconds = isLimited ? std::max(RoundUp(battle->PvpTimer()), 0) : -1;
    if (std::exchange(m_secondsShown, seconds) == seconds) return;
    labelTimer->SetText(isLimited ? fmt::format("{}:{:02}", seconds / 60, seconds % 60) : std::string());
}

void GameScreenCombatNew::ShowEnergy(float now, float most) { energyBar->SetSilently(most > 0 ? now / most : 0); }

Process GameScreenCombatNew::Retreat()
{
    if (co_await Ask("COMBAT/RETREAT", "COMBAT/RETREAT_TEXT"))
        if (CombatMgr* battle = GetProvider()) battle->Retreat();
}

} // namespace kelmor
