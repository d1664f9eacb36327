#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "battle/army/Army.h"

#include <memory>
#include <string>
#include <string_view>

namespace kelmor
{

class AISMBAse;
class BehaviorTree;

// Added to an army's range when it checks for targets, and once more for the active ability.
inline constexpr float kMoveRangeTolerance = 1, kActiveRangeTolerance = 1;

// The AI of an army. It decides and posts commands, but changes nothing itself. The decisions are defined by a behaviour tree
// (data/resources/trees), whose tasks and conditions are in minds/. Towers use a state machine instead.
//     mind.Initialize("trees/Army AI", army);
//     mind.BeginCombat();
class ArmyAI : public Component
{
    PLAIN_COMPONENT(ArmyAI)

    void Initialize(std::string_view tree, Army& army);
    void Initialize(std::shared_ptr<AISMBAse> machine, Army& army);
    Ref<Army> MyArmy;
    std::shared_ptr<const TargetInfo> CurrentTarget; // the current target; a new record whenever it changes

    void BeginCombat();
    void EndCombat();
    bool IsRunning() const { return m_isRunning; } // until the army has died, won or retreated
    static void UpdateAll();

    // Orders from the battle.
    void TriggerActiveAbility();
    void Victory();
    void Retreat();
    void KillArmy();
    void ManualSetTarget(const Army& target);
    void ManualClearTarget();

    // How it has ended.
    void CommandDied();
    void CommandVictory();
    void HasRetreat() { m_isRunning = false; }

    Vec3 Position() const { return MyArmy->Position(); }
    bool IsRanged() const { return MyArmy->IsRanged(); }
    bool IsFlankEnabled() const { return MyArmy->IsFlankEnabled(); }
    bool HasHP() const { return MyArmy->ICO_Stats.CurrentHp() > 0; }
    bool IsTargetInReach() const;       // for the active ability
    bool IsOnBattleField() const;       // its current position
    bool DeployedOnBattleField() const; // its initial position; reinforcements wait beside the field

    // The march towards the enemy at the beginning, before armies choose targets freely.
    bool MarchPhase() const { return m_marchPhase && !IgnoresMarch; }
    void SetMarchPhase(bool isMarching) { m_marchPhase = isMarching; }
    void FindDeployLeader(); // the army to follow: the nearest friend ahead in the same row
    Ref<ArmyAI> DeployLeader;

    // A short pause after an active ability.
    void StartInterlude();
    bool IsInterlude() const { return m_interlude > 0; }

    bool IgnoresMarch = false;
    bool MarchInPlace = false;      // waits for enemies to come
    bool AmbushLock = false;        // doesn't turn to its attackers
    bool HasEngagedEnemy = false;   // has attacked
    bool DisableSearch = false;     // no automatic search for targets
    bool DisableSearchStun = false; // likewise, while stunned
    bool HideIndicators = false;    // doesn't show its target before the fight
    bool Dummy = false;             // does nothing

    // If the army stays idle although it could attack, first its target is dropped and then the behaviour tree restarted.
    void EnableWatchdog();
    void DisableWatchdog() { m_watchdogEnabled = false; }

protected:
    void Destroyed() override;

private:
    void Think();
    void UpdateTarget();
    void UpdateActiveAbility();
    void RunWatchdog();
    void RunTargetWatcher();
    BehaviorTree* Tree() const;

    bool m_isRunning = false, m_marchPhase = false;
    std::string m_tree; // its path
    std::shared_ptr<AISMBAse> MyAISM;
    float m_interlude = 0; // seconds
    bool m_watchdogEnabled = false, m_hasLostTarget = false;
    float m_stuck = 0, m_aimless = 0; // seconds
};

} // namespace kelmor
