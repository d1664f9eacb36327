#include "battle/flow/DebugBattle.h"

#include "assets/ResourceMgr.h"
#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/army/ShootingTower.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/CreateArmy.h"
#include "battle/flow/DeployArea.h"
#include "core/LevelMgr.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Object.h"
#include "engine/Template.h"
#include "proto/Record.h"

#include <cstdlib>
#include <filesystem>
#include <vector>

namespace kelmor
{
using namespace proto;

void ArmyProxy::Describe(Type<Self>& type)
{
    type.Fields<&Self::heroId, &Self::team, &Self::heroLevel, &Self::heroColor, &Self::heroStar, &Self::activeAbilityLevel,
                &Self::passiveAbility1Level, &Self::passiveAbility2Level, &Self::passiveAbility3Level, &Self::noSoldiers,
                &Self::dummy>();
}

MemHero ArmyProxy::GetMemHero() const
{
    return {.id = heroId,
            .level = heroLevel,
            .colorRank = heroColor,
            .star = heroStar,
            .abilityLevels = {heroLevel, activeAbilityLevel, passiveAbility1Level, passiveAbility2Level, passiveAbility3Level}};
}

void ArmyProxy::Fire() const
{
    const DeployGridPosition cell = DeployArea::CellOf(team, GetObject().Position());
    const Army* army = CreateArmy({.hero = MakeHero(GetMemHero()),
                                   .id = CommandRunner::CreateHeroId(team),
                                   .team = team,
                                   .row = cell.y,
                                   .column = cell.x,
                                   .extras = {.hasSoldiers = !noSoldiers}});
    if (army) CombatObjMgr::GetAI(army->ICO_Id)->Dummy = dummy;
}

bool DebugFight::Exists(const std::string& name)
{
    return (s_find && s_find(name)) || ResourceMgr::GetAssetInfo("scene_" + name, "GameObject") ||
           FindTemplate("scenes/" + name);
}

void CombatMgr::StartDebugBattle(const std::string& scene)
{
    if (!IsIdle()) AbortCombat();
    const auto fight = DebugFight::s_find ? DebugFight::s_find(scene) : std::nullopt;
    m_entry = fight.value_or(MsgCombatInitRsp{.mode = BATTLE_MODE_CAMPAIGN, .scene = scene});
    Battle& battle = Battle::Enter();
    battle.isDebug = true;
    battle.mode = &ModeOf(m_entry.mode);
    battle.scene = m_entry.scene;
    battle.realm = m_entry.realmId;
    EnterField();
}

void CombatMgr::EnterDebug(StateName)
{
    constexpr float kSeconds = 3; // before the battle begins
    m_progress = 1;
    m_sm->WaitTime = kSeconds;
    OnFieldSeen();
}

void CombatMgr::UpdateDebug()
{
    const Object* scene = LevelMgr::Instance().Current();
    for (const ArmyProxy* army : scene ? scene->GetAllBelow<ArmyProxy>() : std::vector<ArmyProxy*>()) army->Fire();
    Battle& battle = Battle::Current();
    const BattleModeFeature::Functions& mode = BattleModeFeature::Of(battle.mode->mode);
    if (!battle.realm.empty()) {
        battle.playerHeroes.clear();
        for (const MemHero& hero : m_entry.playerHeroes) battle.playerHeroes.push_back({.memHero = hero});
        battle.enemyHeroes = mode.enemies ? mode.enemies(battle) : std::vector<BattleHero>();
        for (BattleHero& hero : battle.enemyHeroes) Install(hero, TEAM_ENEMY);
        for (BattleHero& hero : battle.playerHeroes) Install(hero, TEAM_FRIEND);
        battle.rules = mode.rules ? mode.rules(battle) : nullptr;
    }
    using Tower = kelmor::ShootingTower; // kelmor::proto has a type of the same name
    for (Tower* tower : scene ? scene->GetAllBelow<Tower>() : std::vector<Tower*>()) tower->Join();
    m_sm->Transition(kBattle);
}

void CombatMgr::RestartDebug()
{
    CombatObjMgr::Clear();
    m_sm->Transition(kDebug);
}

void CombatMgr::HandleDebugReplay()
{
    const char* home = std::getenv("HOME");
    const std::filesystem::path folder = std::filesystem::path(home ? home : ".") / "Documents" / "Brimfall Combat Streams";
    const auto bytes = ReadFile((folder / "BattleStream.dat").string());
    if (!bytes) return LogError("No stream filename exists, replay not possible.");
    auto log = proto::TryRead<MsgCombatCommandSet>(*bytes);
    if (!log) return LogError("Corrupted reply file, unable to play.");
    HandleLoadReplay({.replayData = std::move(*log)});
}

} // namespace kelmor
