#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/NextFight.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/DeployArea.h"
#include "battle/flow/FieldCamera.h"
#include "core/Lessons.h"
#include "engine/Find.h"
#include "ui/GameUI.h"

// The player can place the friendly armies before the fight.
namespace kelmor
{
using namespace proto;

// First the camera flies over the field. If the player has started or left the fight meanwhile, nothing more happens.
void CombatMgr::EnterDeploy(StateName)
{
    Lessons::Trigger(TutorialEventTrigger::FlyoverEnter);
    if (!IsInDeploy()) return; // a lesson may begin the fight at once
    const auto open = [this] {
        if (!IsInDeploy()) return;
        NoteDefendersBefore(); // a hasty player changes them before the camera arrives
        GameUI::SwitchWhenIdle(Battle::Current().isDefence ? "DefenderDeploy" : Battle::Current().mode->deployScreen, *this,
                               "begin");
        Lessons::Trigger(TutorialEventTrigger::DeployEnter);
    };
    const auto begin = [this] {
        if (IsInDeploy()) OnDeploying(true);
    };
    const Battle& battle = Battle::Current();
    const auto walk = battle.isDefence                             ? IFieldCamera::Walk::Defence
                      : battle.mode->mode == BATTLE_MODE_AUTOCHESS ? IFieldCamera::Walk::Chess
                                                                   : IFieldCamera::Walk::Attack;
    if (IFieldCamera::s_current && IFieldCamera::s_current->BeginDeploy(walk, open, begin))
        return GameUI::SwitchWhenIdle("Empty");
    open();
    begin();
}

// The fight begins without deploying, while the camera is still flying over the field.
void CombatMgr::EnterWalkIn(StateName)
{
    Lessons::Trigger(TutorialEventTrigger::FlyoverEnter);
    const auto begin = [this] {
        if (m_sm->IsState(kWalkIn)) m_sm->Transition(kBattle);
    };
    const auto arrive = [] {
        if (IFieldCamera::s_current) IFieldCamera::s_current->EndDeploy();
    };
    if (IFieldCamera::s_current && IFieldCamera::s_current->BeginDeploy(IFieldCamera::Walk::Tutorial, begin, arrive))
        return GameUI::SwitchWhenIdle("Empty");
    begin();
}

void CombatMgr::ChangeAwakening(std::string_view heroId, const std::string& type)
{
    auto& heroes = Battle::Current().playerHeroes;
    auto* hero = FindIn(heroes, [=](const BattleHero& one) { return one.memHero->id == heroId; });
    if (!IsInDeploy() || !hero) return;
    DeployArea::Save();
    OnDeploying(false);
    CombatObjMgr::Remove(hero->heroId);
    NextFight::KeepAwakening(Battle::Current().mode->mode, *hero->memHero, type);
    hero->memHero.Make().awakening.Make().selected = type;
    Install(*hero, TEAM_FRIEND);
    OnDeploying(true);
}

void CombatMgr::FinishDeploy()
{
    if (!IsInDeploy() || Battle::Current().isDefence) return;
    OnDeploying(false);
    GameUI::SwitchScreen("Empty", true); // nothing can be decided any more, whenever the server answers
    if (IFieldCamera::s_current) IFieldCamera::s_current->EndDeploy();
    DeployArea::Save();
    m_sm->Transition(kStartBattle);
}

} // namespace kelmor
