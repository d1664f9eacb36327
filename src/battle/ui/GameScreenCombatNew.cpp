#include "battle/ui/GameScreenCombatNew.h"

#include "battle/Battle.h"
#include "battle/EnergyMgr.h"
#include "config/Configurations.h"
#include "core/Ask.h"
#include "engine/Numbers.h"
#include "platform/Sound.h"

#include <fmt/format.h>

namespace kelmor
{
namespace
{
const Setting<bool> k2XBattle{"2XBattleEnabled", false};
}

void GameScreenCombatNew::Describe(Type<Self>& type)
{
    type.Parts<&Self::commanderBarPlayer, &Self::energyGrid, &Self::labelTimer>();
    type.Button<&Self::buttonRetreat>(&Self::Retreat, "Retreat");
    type.Button<&Self::buttonAutoBattle>(&Self::ToggleAutoBattle, "CombatAuto");
    type.Button<&Self::timeScaleControl>(&Self::ToggleTimeScale);
    type.Text<&Self::buttonRetreat>("COMBAT/RETREAT");
    type.Text<&Self::buttonAutoBattle>("COMBAT/AUTO");
}

void GameScreenCombatNew::Attach(CombatMgr&) { Follow(EnergyMgr::onEnergyChanged(), &Self::ShowEnergy); }

void GameScreenCombatNew::Fill(CombatMgr& battle)
{
    const bool isReplay = Battle::Current().isReplay; // nobody decides anything
    commanderBarPlayer->GetObject().SetActive(!isReplay);
    energyGrid->GetObject().SetActive(!isReplay);
    if (!isReplay) commanderBarPlayer->Preload();
    energyGrid->SetTotal(EnergyMgr::MaxEnergy());
    ShowEnergy(EnergyMgr::Of(proto::TEAM_FRIEND).CurrentEnergy(), EnergyMgr::MaxEnergy());
    buttonRetreat->GetObject().SetActive(battle.CanRetreat());
    buttonAutoBattle->GetObject().SetActive(battle.CanAutoBattleMode() && !isReplay);
    timeScaleControl->GetObject().SetActive(k2XBattle && battle.Can2XBattle());
    ShowChoices();
}

void GameScreenCombatNew::Disabled() { ProviderScreen::Disabled(); }

void GameScreenCombatNew::Update()
{
    const CombatMgr* battle = GetProvider();
    const bool isLimited = battle && Battle::Current().timeLimit > 0;
    const int seconds = isLimited ? std::max(RoundUp(battle->PvpTimer()), 0) : -1;
    if (std::exchange(m_secondsShown, seconds) == seconds) return;
    labelTimer->SetText(isLimited ? fmt::format("{}:{:02}", seconds / 60, seconds % 60) : std::string());
}

void GameScreenCombatNew::ShowEnergy(float now, float most)
{
    const auto cells = static_cast<int>(now / UIEnergyGrid::ENERGY_DIVIDER);
    if (cells > std::exchange(m_energyCurrent, cells)) PlayUISound(now >= most ? "energy_full" : "energy_generated");
    energyGrid->SetCurrent(now);
    commanderBarPlayer->OnEnergyChanged(now);
}

void GameScreenCombatNew::ToggleAutoBattle()
{
    CombatMgr* battle = GetProvider();
    if (!battle) return;
    battle->SetAutoBattleMode(!battle->AutoBattleMode());
    ShowChoices();
}

void GameScreenCombatNew::ToggleTimeScale()
{
    CombatMgr* battle = GetProvider();
    if (!battle) return;
    battle->SetUse2XBattleMode(!battle->Use2XBattleMode());
    ShowChoices();
}

void GameScreenCombatNew::ShowChoices()
{
    const CombatMgr* battle = GetProvider();
    buttonAutoBattle->SetRole(battle && battle->AutoBattleMode() ? ButtonRole::Main : ButtonRole::Quiet);
    const bool isFast = battle && battle->Use2XBattleMode();
    timeScaleControl->SetRole(isFast ? ButtonRole::Main : ButtonRole::Quiet);
    timeScaleControl->SetText(isFast ? "2×" : "1×");
}

Process GameScreenCombatNew::Retreat()
{
    if (Battle::Current().isReplay || co_await Ask("COMBAT/RETREAT", "COMBAT/RETREAT_TEXT"))
        if (CombatMgr* battle = GetProvider()) battle->Retreat();
}

} // namespace kelmor
