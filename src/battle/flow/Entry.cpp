#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/NextFight.h"
#include "battle/Plan.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/DeployArea.h"
#include "battle/flow/FieldCamera.h"
#include "battle/flow/Replays.h"
#include "core/Ask.h"
#include "core/BattleProgressContextLock.h"
#include "core/LevelMgr.h"
#include "core/Nodes.h"
#include "engine/Localisation.h"
#include "engine/Log.h"
#include "player/Player.h"
#include "ui/GameUI.h"

#include <algorithm>
#include <cctype>

// The start of a battle: from the server's answer until the battlefield is loaded.
namespace kelmor
{
using namespace proto;

namespace
{
// Accepts only a name, never a path, because it comes from the server or from another player's log.
bool IsSceneName(std::string_view scene)
{
    constexpr std::string_view kOthers = "_-/@ ";
    return !scene.empty() && std::ranges::all_of(scene, [=](char letter) {
        return std::isalnum(static_cast<unsigned char>(letter)) || kOthers.find(letter) != std::string_view::npos;
    });
}

bool IsAgainstOneself(const Battle& battle)
{
    const bool isPvp = battle.mode->mode == BATTLE_MODE_SIEGE || battle.mode->mode == BATTLE_MODE_CITY_SIEGE;
    return isPvp && !battle.opponent.empty() && battle.opponent == Me().UserId();
}
} // namespace

void CombatMgr::HandleLoadBattle(MsgCombatInitRsp& answer)
{
    BattleProgressContextLock::SetLock(false);
    if (HasLeftSinceHeAsked(answer.mode)) return Log("Nobody waits for battle {} any more", answer.battleId); // it cost nothing
    if (IsInstalling()) {
        m_nextInitRsp = std::move(answer);
        return;
    }
    if (Battle::Current().isAhead && IsInDeploy() && Battle::Current().mode->mode == answer.mode) return Join(answer);
    if (!IsIdle()) AbortCombat();
    Load(std::move(answer));
}

void CombatMgr::EnterAhead(MsgCombatInitRsp own)
{
    if (!IsIdle()) AbortCombat();
    Load(std::move(own));
    Battle::Current().isAhead = true;
}

// The server has found an opponent: the enemy's armies are added to the field, and the fight begins.
void CombatMgr::Join(MsgCombatInitRsp& answer)
{
    Battle& battle = Battle::Current();
    battle.isAhead = false;
    battle.id = answer.battleId;
    battle.opponent = answer.opponentUserId;
    battle.shareDescId = answer.shareDescId;
    battle.enemyHeroes = answer.configuredHeros;
    battle.plan = AskedPlan(answer.mode);
    m_entry.opponentCmdHeroId = answer.opponentCmdHeroId;
    m_entry.state = answer.state;
    DeployArea::Save();
    OnDeploying(false);
    GameUI::SwitchScreen("Empty", true);
    if (IFieldCamera::s_current) IFieldCamera::s_current->EndDeploy();
    m_sm->Transition(kInstall);
    InstallBattleProcess(true);
}

void CombatMgr::Load(MsgCombatInitRsp entry)
{
    m_entry = std::move(entry);
    Battle& battle = Battle::Enter();
    battle.id = m_entry.battleId;
    battle.mode = &ModeOf(m_entry.mode);
    battle.scene = m_entry.scene;
    battle.opponent = m_entry.opponentUserId;
    battle.campaign = m_entry.campaignName;
    battle.realm = m_entry.realmId;
    battle.challenge = m_entry.challengeId;
    battle.awakening = m_entry.awakeningId;
    battle.shareDescId = m_entry.shareDescId;
    battle.isTest = IsAgainstOneself(battle);
    battle.isTestOfAll = m_entry.isPvpTest;
    for (MemHero hero : m_entry.playerHeroes) {
        NextFight::Awaken(m_entry.mode, hero);
        battle.playerHeroes.push_back({.memHero = std::move(hero)});
    }
    battle.enemyHeroes = m_entry.configuredHeros;
    const auto enemies = BattleModeFeature::Of(m_entry.mode).enemies;
    const bool haveNoPlace = std::ranges::none_of(battle.enemyHeroes, [](const BattleHero& hero) { return hero.row.Has(); });
    if (haveNoPlace && enemies) battle.enemyHeroes = enemies(battle);
    battle.plan = AskedPlan(m_entry.mode);
    EnterField();
}

bool CombatMgr::HandleWaittingTask()
{
    if (!m_nextInitRsp) return false;
    MsgCombatInitRsp next = *std::exchange(m_nextInitRsp, {});
    HandleLoadBattle(next);
    return true;
}

void CombatMgr::EnterField()
{
    m_result = {};
    const Battle& battle = Battle::Current();
    const bool isLed = battle.replay && !battle.replay->screen.empty(); // it plays in the current place
    const ContextNodeType here = ClientContext::Instance().GetStackTopType();
    const bool isInPlace = here == ContextNodeType::Battle ||                             // after another battle
                           (battle.isDefence && here == ContextNodeType::DefendDeploy) || // where defences are placed
                           isLed;
    if (!isInPlace) SwitchIn(ContextNodeType::Battle, {key::IgnoreIdle = true});
    const GameMode mode = isLed ? GAMEMODE_TV : battle.isReplay ? GAMEMODE_REPLAY : GAMEMODE_BATTLE;
    // The place may have just been entered. It then waits for the battle's level, which is also that of the replay.
    GameModes& modes = GameModes::Instance();
    if (GameModes::Current() != mode) modes.ChangeGameMode(mode, isLed ? Callback<>() : modes.OnChangedCallback());
    m_sm->Transition(kLoadScene);
}

void CombatMgr::LoadScene(StateName)
{
    m_progress = 0;
    m_sceneLoaded = m_sceneFailed = false;
    CombatObjMgr::Clear();
    const Battle& battle = Battle::Current();
    Log("CombatMgr - Load Scene: {}", battle.scene);
    if (!IsSceneName(battle.scene)) return OnLevelLoaded(true);
    LevelMgr::Instance().LoadWorld(
        GameModes::Current(), battle.scene,
        {.onLoaded = {*this, &CombatMgr::OnLevelLoaded},
         .localizedName = battle.isDefence ? Localisation::Get("COMBAT/DEFEND_DEPLOY") : BattleModeFeature::TitleOf(battle),
         .postLoadTask = *this,
         .showLoadingScreen = !battle.replay || battle.replay->screen.empty()});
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
    if (Battle::Current().isDebug) return m_sm->Transition(kDebug);
    m_sm->Transition(kInstall);
    InstallBattleProcess(false);
}

} // namespace kelmor
