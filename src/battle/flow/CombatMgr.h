#pragma once

#include "battle/Post.h"
#include "battle/flow/CombatTracker.h"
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

struct BattleWay;
struct CombatNews;

// Leads one battle at a time from the server's word to its report. What is known of it stands in Battle, what happens in it is
// posted; here are its phases, each with a file of its own:
//     Entry         Load Scene State                    the answer is in: the field is loaded
//     Installation  Install Battle State                the armies come, a few in each frame
//     Deploying     Deploy State                        the player places them
//     Defence       Deploy State                        or those who defend him: then nobody fights
//     Fighting      Start Battle State, Battle State    until the mode's rule says that it is over
//     Ending        End Battle State, Battle Report     the server hears of it
//     Result                                            what it brought, and the report
//     Leaving                                           whatever ends a battle before that, and the way back
//     Replay        Start Replay, Replay, Replay End    a stored battle, watched again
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
    static void ConsolidateRewards(proto::MsgCombatEndRsp& result); // gold, food and mana: one entry for each

    // Asks the server for the log of a battle and shows it. Nothing happens during another one.
    Process RequestCombatReplay(std::int64_t battleId, proto::ReplayMode mode,
                                std::shared_ptr<const struct UIReplayInfo> info = {});
    // With what the list that it was chosen from knows of it, and how it is shown.
    void HandleLoadReplay(const proto::MsgCombatReplayRsp& replay, const struct CombatReplay& watched);
    void HandleLoadReplay(const proto::MsgCombatReplayRsp& replay);
    // Whoever has the log itself. False: it is empty, or another battle is on.
    bool LoadReplay(const proto::MsgCombatCommandSet& log, struct CombatReplay watched, const std::string& realm = {});
    // What happens in a led one that was loaded by its log's header alone. False: it has to be loaded anew.
    bool LoadReplayCommands(const proto::MsgCombatCommandSet& log);

    // For whoever tries out scenes: one that brings its own armies, or the log that lies in his documents.
    void StartDebugBattle(const std::string& scene);
    void RestartDebug();
    void HandleDebugReplay();

    bool IsIdle() const;
    bool IsInDeploy() const;
    bool IsInCombat() const;
    bool IsEnding() const;
    void FinishDeploy(); // the player's "start"
    void AbortDeploy();
    // One of his awakenings instead of another, for this battle alone. He stands where he stood.
    void ChangeAwakening(std::string_view heroId, const std::string& type);

    // Who defends the player, as he left them. They stand on a field of their own; what he changes there counts once it is
    // saved.
    void DeployDefender(proto::BattleMode kind, const std::string& place);
    void ReDeploy(const struct TeamBaseInfo& team, const std::string& towerUid); // others come, the rest stay where they are
    Task<bool> SaveDefenderCfg(bool isTest = false);                             // only to try them out; false: refused
    bool AreDefendersChanged();                                                  // something would be lost without saving
    const proto::DefenderInfo& Defenders() const;                                // on their field; else the arena's

    bool CanRetreat() const;
    bool NotRetreatConfirm() const; // nothing is lost by it
    void Retreat();
    // Out of it, at any time. Each way out is one of these: to where the battle leads, or there.
    void Leave();
    void Leave(BattleWay way);
    void AbortCombat();     // stays where he is
    float PvpTimer() const; // seconds left; below 0: none
    bool IsTimeOut() const;

    // The player's choices, kept for each mode while the game runs. Before the fight they are for the one that comes.
    bool AutoBattleMode() const;
    void SetAutoBattleMode(bool isAuto);
    bool CanAutoBattleMode() const;
    bool Use2XBattleMode() const;
    void SetUse2XBattleMode(bool isFast);
    bool Can2XBattle() const;

    const proto::MsgCombatEndRsp& Result() const { return m_result; }
    std::pair<int, int> PlayerLevels() const { return m_levels; } // before and after the last result
    void ShowReport(proto::MsgCombatEndRsp result);

    // Close-ups of the player's own are as short as the enemy's: always in a replay, else if he wants it.
    static bool UseEnemyAnimationCamera();

    // Whoever shows a battle hangs on here; nothing depends on it.
    inline static Event<> OnFieldSeen;     // the scene is there
    inline static Event<bool> OnDeploying; // it begins, it ends
    inline static Event<Army&> OnArmySeen; // a new one, if it has a body

    Event<> onCombatReady;
    Event<> onCombatPause;
    Event<> onCombatFinish;               // of a replay: its armies still stand
    Event<float, float> onProgressUpdate; // what is left of the bosses: the part, and their hit points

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

    Ref<SimpleStateMachine> m_sm;
    float m_progress = 1;
    int m_awaitedBundles = 0;
    bool m_sceneLoaded = false, m_sceneFailed = false;
    float m_timeOutAt = 0; // of the battle's clock
    float m_watchdog = 0;
    double m_combatStartTime = 0; // real seconds
    CombatTracker m_combatTracker;
    struct Choices
    {
        bool isAuto = false, isFast = false;
    };
    Choices ChoicesNow() const;
    std::map<proto::BattleMode, Choices> m_choices;
    bool m_auto = false, m_2XBattleMode = false;
    proto::MsgCombatInitRsp m_entry;                      // as the server described it; empty for a replay
    std::optional<proto::MsgCombatInitRsp> m_nextInitRsp; // waits
    // Who will defend a place, from the moment in which he begins to change it until he saves it or goes. It outlives the
    // fight in which he tries them out.
    struct Draft
    {
        proto::BattleMode mode{};
        std::string place;
        proto::DefenderInfo defenders;
        std::optional<std::string> before; // as they stood when he came, in bytes
        bool isTried = false;
    };
    std::optional<Draft> m_draft;
    bool m_awaitsReplay = false;
    struct Reported // the battle whose end the server has been told
    {
        std::int64_t id = 0;
        const struct BattleModeRow* mode = nullptr;
    };
    Reported m_reported;
    proto::MsgCombatEndRsp m_result;
    std::pair<int, int> m_levels{0, 0};
};

} // namespace kelmor
