#pragma once

#include "battle/Post.h"
#include "config/SimpleStateMachine.h"
#include "core/Ask.h"
#include "core/GameModes.h"
#include "core/ITask.h"
#include "proto/battle.pb.h"
#include "proto/error_code.pb.h"

#include <map>
#include <optional>

namespace kelmor
{

class Army;
struct Hero;

// Leads one battle at a time from the server's word to its report. What is known of it stands in Battle, what happens in it is
// posted; here are its phases, each with a file of its own:
//     Entry       Load Scene State                      the answer is in: the field is loaded
//     Installation Install Battle State                 the armies come, a few in each frame
//     Deploying   Deploy State                          the player places them
//     Fighting    Start Battle State, Battle State      until the mode's rule says that it is over
//     Ending      End Battle State, Battle Report       the server hears of it, the report shows
//     Leaving     whatever ends a battle before that
class CombatMgr : public Singleton<CombatMgr>, public IClientState, public ITask, public Post
{
    PLAIN_COMPONENT(CombatMgr)

    void HandleLoadBattle(proto::MsgCombatInitRsp& battle);
    void HandleCombatResult(proto::MsgCombatEndRsp* result, proto::ErrorCode error);

    bool IsIdle() const;
    bool IsInDeploy() const;
    bool IsInCombat() const;
    bool IsEnding() const;
    void FinishDeploy(); // the player's "start"
    void AbortDeploy();

    bool CanRetreat() const;
    void Retreat();
    void Leave(); // out of the battle, to where its mode's way back leads
    void AbortCombat();
    float PvpTimer() const; // seconds left; below 0: none
    bool IsTimeOut() const;

    // The player's choices, kept for each mode while the game runs.
    bool AutoBattleMode() const { return m_auto; }
    void SetAutoBattleMode(bool isAuto);
    bool CanAutoBattleMode() const;

    const proto::MsgCombatEndRsp& Result() const { return m_result; }

    Event<> onCombatReady;
    Event<> onCombatPause;

    void OnEnterState() override {}
    void OnExitState() override {}
    SnapShotMode Sound() const override { return SnapShotMode::Combat_Normal; }
    bool TaskHasProgress() const override;
    float TaskProgress() const override { return m_progress; }
    std::string TaskDescription() const override;

protected:
    void Created() override;
    void AppPaused() override;

private:
    // Entry
    void LoadScene(StateName);
    void OnLevelLoaded(bool failed);
    void WaitForScene();
    // Installation
    Process InstallBattleProcess();
    // Deploying
    void EnterDeploy(StateName);
    // Fighting
    void EnterStartBattle(StateName);
    Process AskToStart();
    void EnterBattle(StateName);
    void UpdateBattle();
    void ExitBattle(StateName);
    void BeginCombat();
    proto::MsgCombatCommandSetHeader CreateBattleData() const;
    // Ending
    void EnterEndBattle(StateName);
    void UpdateEndBattle();
    void EnterBattleReport(StateName);
    void SendServerResults();
    void ShowReport();
    void EnterIdle(StateName);

    void GiveUp(const Text& why); // the battle can't go on: says so and leads back

    Ref<SimpleStateMachine> m_sm;
    float m_progress = 1;
    bool m_sceneLoaded = false, m_sceneFailed = false;
    float m_timeOutAt = 0; // of the battle's clock
    float m_watchdog = 0;
    float m_combatTime = 0;
    bool m_auto = false;
    std::map<proto::BattleMode, bool> m_autos;
    proto::MsgCombatInitRsp m_entry;
    proto::MsgCombatEndRsp m_result;
};

} // namespace kelmor
