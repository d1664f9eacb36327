#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatTimebase.h"
#include "battle/CommandRunner.h"
#include "battle/EnergyMgr.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/flow/BattleMgr.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/CombatStates.h"
#include "battle/flow/FieldCamera.h"
#include "battle/flow/ReplayTimes.h"
#include "battle/flow/Replays.h"
#include "battle/show/BattleSounds.h"
#include "core/GameCore.h"
#include "engine/Find.h"
#include "engine/Guard.h"
#include "engine/Log.h"
#include "net/Send.h"
#include "player/Player.h"
#include "ui/Seen.h"

#include <algorithm>

// A stored battle, watched again: its log decides what happens.
namespace kelmor
{
using namespace proto;

namespace
{
// The leader of a side. The log doesn't name the leader, but only leaders have this ability.
std::string LeaderOf(const std::vector<BattleHero>& heroes, const MsgCombatCommandSet& log)
{
    for (const MsgCombatCommand& command : log.commands) {
        const CombatCommandArmyAbility* ability = command.body->Find(CombatCommandBody::cmdArmyAbility);
        if (!ability || ability->abilitySlot != AS_TeamCmd) continue;
        const auto* leader = FindIn(heroes, command.header->armyId, &BattleHero::heroId);
        if (leader) return leader->memHero->id;
    }
    return {};
}
} // namespace

Process CombatMgr::RequestCombatReplay(std::int64_t battleId, ReplayMode mode, std::shared_ptr<const UIReplayInfo> info,
                                       bool leadsBack)
{
    if (std::exchange(m_awaitsReplay, true)) co_return; // a second tap
    const Guard over = [this] { m_awaitsReplay = false; };
    const Sight before;
    const Answer answer = co_await Send<MSG_COMBAT_REPLAY_REQ>({.battleId = battleId, .replayMode = mode});
    if (!answer) co_return;
    if (!before.IsSeen()) co_return Log("The player has gone on before the replay of battle {} came", battleId);
    const MsgCombatReplayRsp& replay = answer.Get<MSG_COMBAT_REPLAY_RSP>();
    const MsgCombatCommandSetHeader& header = *replay.replayData->header;
    if (!header.battleId.Has() || !header.mode.Has() || !header.scene.Has())
        co_return LogError("Received Invalid Replay Response message from the server.");
    if (replay.replayMode != RM_HistoryReplay && replay.replayMode != RM_InstantReplay)
        co_return LogError("Mismatched BattleId in ReplayInfo and CombatReplayRsp.  Replay not started.");
    HandleLoadReplay(replay, {.info = std::move(info), .leadsBack = leadsBack});
}

void CombatMgr::HandleLoadReplay(const MsgCombatReplayRsp& replay) { HandleLoadReplay(replay, {}); }
void CombatMgr::HandleLoadReplay(const MsgCombatReplayRsp& replay, const CombatReplay& shown)
{
    CombatReplay watched = shown;
    watched.mode = replay.replayMode;
    watched.descId = replay.descId;
    if (replay.ownerName.Has()) {
        watched.owner.name = replay.ownerName;
        watched.owner.icon = replay.ownerPortrait;
        watched.owner.iconFrame = replay.ownerPortraitFrame;
    } else {
        watched.owner.name = Me().Name();
        watched.owner.icon = Me().Portrait();
        watched.owner.iconFrame = Me().PortraitFrame();
    }
    if (!watched.info && replay.pvpBattleHistory.Has())
        watched.info = std::make_shared<UIReplayInfo>(replay.ownerId.Get(), *replay.pvpBattleHistory);
    if ((!watched.info || !watched.info->shareCallback) && CombatReplay::s_sharing)
        if (auto share = CombatReplay::s_sharing(replay, watched.owner.name)) {
            const auto own = std::make_shared<UIReplayInfo>(watched.info ? *watched.info : UIReplayInfo());
            own->shareCallback = std::move(share);
            watched.info = own;
        }
    if (!LoadReplay(*replay.replayData, std::move(watched), replay.realmId))
        LogWarning("Battle {} can't be watched", replay.battleId);
}

bool CombatMgr::LoadReplay(const MsgCombatCommandSet& log, CombatReplay watched, const std::string& realm)
{
    if (!IsIdle()) {
        LogError("CombatMgr.HandleLoadReplay:  State is not idle ({})", m_sm->GetDisplayText());
        return false;
    }
    if (!log.header.Has()) return false;
    m_entry = {};
    Battle& battle = Battle::Enter();
    battle.isReplay = true;
    CommandRunner::LoadStreamData(log);
    const MsgCombatCommandSetHeader& header = CommandRunner::CombatInitData();
    battle.id = header.battleId;
    battle.mode = &ModeOf(header.mode);
    battle.scene = header.scene;
    battle.opponent = header.opponentUserId;
    battle.realm = realm;
    if (battle.mode->isBoss) battle.campaign = watched.descId; // the log doesn't say which boss it was
    battle.replay = std::make_shared<CombatReplay>(std::move(watched));
    battle.playerHeroes = header.playerHeroes;
    battle.enemyHeroes = header.enemyHeroes;
    m_entry.playerCmdHeroId = LeaderOf(battle.playerHeroes, log);
    m_entry.opponentCmdHeroId = LeaderOf(battle.enemyHeroes, log);
    EnterField();
    return true;
}

// The leader of a side can only be found in the commands, but the leader's army needs the information when it is created.
bool CombatMgr::LoadReplayCommands(const MsgCombatCommandSet& log)
{
    const Battle& battle = Battle::Current();
    const bool isMeant = battle.isReplay && battle.id == log.header->battleId && CommandRunner::CommandCount() == 0;
    if (!isMeant || IsIdle() || LeaderOf(battle.playerHeroes, log) != m_entry.playerCmdHeroId ||
        LeaderOf(battle.enemyHeroes, log) != m_entry.opponentCmdHeroId)
        return false;
    CommandRunner::LoadStreamData(log);
    return true;
}

void CombatMgr::EnterStartReplay(StateName)
{
    if (Battle::Current().replay->screen.empty()) GameUI::SwitchWhenIdle("CombatNew", *this, "dialog_replay_btn_replay");
    m_sm->WaitTime = ReplayTimes::Get().start;
    OnReplayOpening(true);
    if (IFieldCamera::s_current) IFieldCamera::s_current->BeginDeploy(IFieldCamera::Walk::Attack, [] {}, [] {});
}
// First the camera flies over the field, then the fight begins.
void CombatMgr::BeginReplay()
{
    const auto mayBegin = Battle::Current().replay->mayBegin;
    if (m_sm->IsState(kHold)) {
        if (!mayBegin || mayBegin()) m_sm->Transition(kStartReplay);
        return;
    }
    if (IFieldCamera::s_current) IFieldCamera::s_current->EndDeploy();
    m_sm->Transition(kReplay);
}

void CombatMgr::EnterReplay(StateName)
{
    OnReplayOpening(false);
    BattleWork::BeginAll();
    BattleMgr::Begin();
    EnergyMgr::ResetBoth();
    SpellAbilityBot::Bring(CommandRunner::CombatInitData());
    CommandRunner::InitializeTime();
    CommandRunner::StartReplay();
    BattleSounds::Enable(true);
    GameCore::PreventSleep();
}
void CombatMgr::UpdateReplay()
{
    PauseIfAway();
    BattleMgr::Watch();
    if (CommandRunner::IsReplayDone()) m_sm->Transition(kReplayEnd);
}

void CombatMgr::ExitReplay(StateName)
{
    m_isAway = false;
    BattleSounds::Disable();
    GameCore::RestoreSleep();
}

// Shows the winners as after a fight, if it was fought to the end.
void CombatMgr::EnterReplayEnd(StateName)
{
    m_sm->WaitTime = ReplayTimes::Get().end;
    const bool friendsLive = Battlefield::HasEnemies(TEAM_ENEMY), enemiesLive = Battlefield::HasEnemies(TEAM_FRIEND);
    if (friendsLive == enemiesLive) return;
    CombatTimebase::LastBlow();
    if (IFieldCamera::s_current) IFieldCamera::s_current->ShowWinners(friendsLive ? TEAM_FRIEND : TEAM_ENEMY);
}
void CombatMgr::UpdateReplayEnd()
{
    m_sm->Transition(kIdle);
    const bool isHeard = onCombatFinish.HasHandlers(); // the handlers decide what follows
    onCombatFinish();
    if (!isHeard) Leave();
}

} // namespace kelmor
