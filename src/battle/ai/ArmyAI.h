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

// Added to an army's range when it looks whom it can strike, and once more for its active ability.
inline constexpr float kMoveRangeTolerance = 1, kActiveRangeTolerance = 1;

// What an army wants: it looks, decides and posts commands. It never changes anything itself. How it decides stands in a tree
// (data/resources/trees), whose tasks and conditions are in minds/; towers have a mind of states instead.
//     mind.Initialize("trees/Army AI", army);
//     mind.BeginCombat();
class ArmyAI : public Component
{
    PLAIN_COMPONENT(ArmyAI)

    void Initialize(std::string_view tree, Army& army);
    void Initialize(std::shared_ptr<AISMBAse> machine, Army& army);
    Ref<Army> MyArmy;
    std::shared_ptr<const TargetInfo> CurrentTarget; // whom he attacks; a new record whenever that changes

    void BeginCombat();
    void EndCombat();
    bool IsRunning() const { return m_isRunning; } // until he has fallen, won or gone
    static void UpdateAll();

    // What the battle asks of him.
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
    bool IsTargetInReach() const;       // of his active ability
    bool IsOnBattleField() const;       // where he stands
    bool DeployedOnBattleField() const; // where he was placed; others wait beside it

    // The way to the enemy at the beginning, before anybody chooses freely.
    bool MarchPhase() const { return m_marchPhase && !IgnoresMarch; }
    void SetMarchPhase(bool isMarching) { m_marchPhase = isMarching; }
    void FindDeployLeader(); // whom he follows: the nearest friend ahead of him in his row
    Ref<ArmyAI> DeployLeader;

    // After an active ability he takes a breath.
    void StartInterlude();
    bool IsInterlude() const { return m_interlude > 0; }

    bool IgnoresMarch = false;
    bool MarchInPlace = false;      // he waits until somebody comes
    bool AmbushLock = false;        // whoever attacks him draws him into no duel
    bool HasEngagedEnemy = false;   // he has struck
    bool DisableSearch = false;     // nobody chooses for him
    bool DisableSearchStun = false; // not while he is stunned
    bool HideIndicators = false;    // whom he will attack isn't shown
    bool Dummy = false;             // only stands there

    // Whoever stands idle although he could strike first loses his target, and then his tree begins anew.
    void EnableWatchdog();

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
