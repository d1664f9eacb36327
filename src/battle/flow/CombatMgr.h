#pragma once

#include "battle/Post.h"
#include "battle/flow/CombatTracker.h"
#include "config/SimpleStateMachine.h"
#include "core/Ask.h"
#include "core/GameModes.h"
#include "core/ITask.h"
#include "proto/battle.pb.h"
#include "proto/error_code.pb.h"

#include <optional>

namespace kelmor
{

struct BattleWay;
struct CombatNews;

// Runs one battle at a time, from the server's answer to the report. Battle holds its data, commands are posted to change it.
// Each phase has a file of its own:
//     Entry         Load Scene State                    loads the battlefield after the server's answer
//     Installation  Install Battle State                creates the armies, a few in each frame
//     Deploying     Deploy State                        the player places the armies
//     Defence       Deploy State                        the player places the armies of a defence; no fight follows
//     Fighting      Start Battle State, Battle State    until the mode's rules end the fight
//     Ending        End Battle State, Battle Report     reports the result to the server
//     Result                                            rewards and report
//     Leaving                                           a battle that is aborted, and the way back
//     Replay        Start Replay, Replay, Replay End    plays a stored battle
//     DebugBattle   Debug State                         a scene that brings its own armies
class CombatMgr : public Singleton<CombatMgr>, public IClientState, public ITask, public Post
{
    PLAIN_COMPONENT(CombatMgr)

    static constexpr const char* CAMPAIGN_DROP_MANA_FX = "fx_default_mana_acquisition";

    // While the armies of another one come, it waits; the latest counts.
    void HandleLoadBattle(proto::MsgCombatInitRsp& battle);
    // The player's own armies come to the field before the server is asked. Its answer to a plan of this mode only adds the
    // enemy, and the fight begins. Leaving the field ends it.
    void EnterAhead(proto::MsgCombatInitRsp own);
    void HandleCombatResult(proto::MsgCombatEndRsp* result, proto::ErrorCode error);
    const struct BattleModeRow* ReportedMode() const { return m_reported.mode; } // of the battle whose result was sent last
    static void ConsolidateRewards(proto::MsgCombatEndRsp& result);              // gold, food and mana: one entry for each

    // Asks the server for the log of a battle and shows it. Nothing happens during another one.
    // leadsBack: afterwards the player returns to the present screen, not to where such a battle leads.
    Process RequestCombatReplay(std::int64_t battleId, proto::ReplayMode mode,
                                std::shared_ptr<const struct UIReplayInfo> info = {}, bool leadsBack = false);
    // `watched` holds the data from the list in which the replay was chosen, and display options.
    void HandleLoadReplay(const proto::MsgCombatReplayRsp& replay, const struct CombatReplay& watched);
    void HandleLoadReplay(const proto::MsgCombatReplayRsp& replay);
    // For callers that have the log itself. False: it is empty, or another battle is running.
    bool LoadReplay(const proto::MsgCombatCommandSet& log, struct CombatReplay watched, const std::string& realm = {});
    // The commands of a guided replay that was loaded with the log's header only. False: it has to be loaded anew.
    bool LoadReplayCommands(const proto::MsgCombatCommandSet& log);

    // For developers: a scene that brings its own armies, or the log in the documents folder.
    void StartDebugBattle(const std::string& scene);
    void RestartDebug();
    void HandleDebugReplay();

    bool IsIdle() const;
    bool IsInDeploy() const;
    bool IsInCombat() const;
    bool IsEnding() const;
    void FinishDeploy(); // the player's "start"
    void AbortDeploy();
    // Changes a hero's awakening for this battle only. The cell stays the same.
    void ChangeAwakening(std::string_view heroId, const std::string& type);

    // Opens the editor of a defence, with the armies as they were saved. Changes take effect when they are saved.
    void DeployDefender(proto::BattleMode kind, const std::string& place);
    // Exchanges armies; the others keep their cells.
    void ReDeploy(const struct TeamBaseInfo& team, const std::string& towerUid);
    Task<bool> SaveDefenderCfg(bool isTest = false); // isTest: only for a test fight; false: the server refused
    // For a defence with a time limit, when the player looks at another app: the time may be up before the return. The player
    // can still discard the changes.
    Process SaveDefendersInTime();
    Process DiscardDefenders();                   // brings the defence from before back if that has saved another one
    bool AreDefendersChanged();                   // something would be lost without saving
    const proto::DefenderInfo& Defenders() const; // the defence being placed or tested, otherwise that of the arena

    bool CanRetreat() const;
    bool NotRetreatConfirm() const; // whether the player can leave without a question, because nothing is lost
    void Retreat();
    // Out of it, at any time. Each way out is one of these: to where the battle leads, or there.
    void Leave();
    void Leave(BattleWay way);
    void AbortCombat();     // the player stays on the present screen
    float PvpTimer() const; // seconds left; below 0: none
    bool IsTimeOut() const;

    // The player's choices, stored for each mode. Before a fight they apply to the coming one.
    bool AutoBattleMode() const;
    void SetAutoBattleMode(bool isAuto);
    bool CanAutoBattleMode() const;
    bool Use2XBattleMode() const;
    void SetUse2XBattleMode(bool isFast);
    bool Can2XBattle() const;

    const proto::MsgCombatEndRsp& Result() const { return m_result; }
    std::pair<int, int> PlayerLevels() const { return m_levels; } // before and after the last result
    void ShowReport(proto::MsgCombatEndRsp result, const char* context = "screen_combat_replayend"); // for analytics

    // Whether close-ups of the player's heroes are as short as those of enemies: always in replays, otherwise an option.
    static bool UseEnemyAnimationCamera();

    // For parts that only show the battle; the battle's course doesn't depend on them.
    inline static Event<> OnFieldSeen;     // the scene has been loaded
    inline static Event<bool> OnDeploying; // true: deploying begins, false: it ends
    inline static Event<Army&> OnArmySeen; // a new army that has a model

    Event<> onCombatReady;
    Event<> onCombatPause;
    Event<> onCombatFinish;               // end of a replay; its armies still exist
    Event<float, float> onProgressUpdate; // remaining health of the bosses: share and hit points

    void OnEnterState() override {}
    void OnExitState() override {}
    SnapShotMode Sound() const override;
    bool TaskHasProgress() const override;
    float TaskProgress() const override { return m_progress; }
    std::string TaskDescription() const override;

protected:
    void Created() override;
    void AppPaused() override;
    void AppResumed() override;

private:
    // Entry
    bool IsInstalling() const;
    bool HandleWaittingTask(); // false: no battle has come meanwhile
    void EnterField();
    void Load(proto::MsgCombatInitRsp entry);
    void Join(proto::MsgCombatInitRsp& answer);
    static std::string GetCombatBattleName(); // for analytics
    void LoadScene(StateName);
    void OnLevelLoaded(bool failed);
    void WaitForScene();
    // Installation
    Process InstallBattleProcess(bool joins);
    Process HoldBundle(std::string bundle);
    void Install(proto::BattleHero& hero, proto::Team team);
    // Deploying
    void EnterDeploy(StateName);
    void EnterWalkIn(StateName);
    // Defence
    void PlaceDefenders();
    void NoteTheirCells();
    void NoteDefendersBefore();
    // Fighting
    void EnterStartBattle(StateName);
    Process AskToStart();
    void EnterBattle(StateName);
    void UpdateBattle();
    void ExitBattle(StateName);
    void BeginCombat();
    proto::MsgCombatCommandSetHeader CreateBattleData() const;
    void OnNews(const CombatNews& news);
    void HandleCampaignUnitDied(int armyId);
    // Ending
    void EnterEndBattle(StateName);
    void UpdateEndBattle();
    void EnterBattleReport(StateName);
    void SendServerResults();
    Process TellServer(proto::MsgCombatEndReq report);
    void EnterIdle(StateName);
    void ExitIdle(StateName);
    // Replay
    void EnterStartReplay(StateName);
    void BeginReplay();
    void EnterReplay(StateName);
    void UpdateReplay();
    void ExitReplay(StateName);
    void EnterReplayEnd(StateName);
    void UpdateReplayEnd();
    // Debug battles
    void EnterDebug(StateName);
    void UpdateDebug();
    // Leaving
    void GiveUp(const Text& why); // the battle can't go on: says so and leads back

    bool CanPause() const;
    void PauseIfAway();

    Ref<SimpleStateMachine> m_sm;
    float m_progress = 1;
    int m_awaitedBundles = 0;
    bool m_sceneLoaded = false, m_sceneFailed = false;
    float m_timeOutAt = 0; // of the battle's clock
    float m_watchdog = 0;
    double m_combatStartTime = 0; // real seconds
    bool m_isAway = false;        // the game is in the background, or the pause for the player's return is still to come
    CombatTracker m_combatTracker;
    struct Choices
    {
        bool isAuto = false, isFast = false;
    };
    static Choices ChoicesNow();
    static void Choose(Choices choices);
    bool m_auto = false, m_2XBattleMode = false;
    proto::MsgCombatInitRsp m_entry;                      // as the server described it; empty for a replay
    std::optional<proto::MsgCombatInitRsp> m_nextInitRsp; // waits
    // A defence while it is edited, until it is saved or the editor is left. It is kept during a test fight.
    struct Draft
    {
        proto::BattleMode mode{};
        std::string place;
        proto::DefenderInfo defenders;
        std::optional<std::string> before; // serialized state at the beginning, to detect changes
        bool isTried = false, isSavedInTime = false;
    };
    std::optional<Draft> m_draft;
    bool m_awaitsReplay = false;
    struct Reported // the battle whose result has been sent to the server
    {
        std::int64_t id = 0;
        const struct BattleModeRow* mode = nullptr;
    };
    Reported m_reported;
    proto::MsgCombatEndRsp m_result;
    std::pair<int, int> m_levels{0, 0};
};

} // namespace kelmor
