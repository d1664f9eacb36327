#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "core/Ask.h"
#include "core/BattleProgressContextLock.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Log.h"

// From the server's word to the field.
namespace kelmor
{
using namespace proto;

void CombatMgr::HandleLoadBattle(MsgCombatInitRsp& answer)
{
    BattleProgressContextLock::SetLock(false);
    if (!IsIdle()) AbortCombat();
    m_entry = std::move(answer);
    Battle& battle = Battle::Enter();
    battle.id = m_entry.battleId;
    battle.mode = &ModeOf(m_entry.mode);
    battle.scene = m_entry.scene;
    battle.opponent = m_entry.opponentUserId;
    battle.campaign = m_entry.campaignName;
    for (const MemHero& hero : m_entry.playerHeroes) battle.playerHeroes.push_back({.memHero = hero});
    battle.enemyHeroes = m_entry.configuredHeros;
    m_result = {};
    SwitchIn(ContextNodeType::Battle);
    m_sm->Transition(kLoadScene);
}

void CombatMgr::LoadScene(StateName)
{
    m_progress = 0;
    m_sceneLoaded = m_sceneFailed = false;
    CombatObjMgr::Clear();
    const std::string& scene = Battle::Current().scene;
    Log("CombatMgr - Load Scene: {}", scene);
    LevelMgr::Instance().LoadWorld(scene, {.onLoaded = {*this, &CombatMgr::OnLevelLoaded}, .postLoadTask = *this});
}

void CombatMgr::OnLevelLoaded(bool failed)
{
    if (failed) LogError("CombatMgr - error loading scene: {}", Battle::Current().scene);
    m_sceneLoaded = true;
    m_sceneFailed = failed;
}

void CombatMgr::WaitForScene()
{
    if (!m_sceneLoaded) return;
    if (m_sceneFailed) return GiveUp("ERROR/SYSTEM");
    m_sm->Transition(kInstall);
    InstallBattleProcess();
}

} // namespace kelmor
