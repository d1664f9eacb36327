#pragma once

#include "battle/ai/ways/TargetInfo.h"
#include "battle/army/Army.h"

#include <memory>

namespace kelmor
{

// What an army wants: it looks, decides and posts commands. It never changes anything itself.
//     mind.BeginCombat();
//     if (const auto& pair = mind.CurrentTarget) Post::MoveToPoint(mind.MyArmy->ICO_Id, pair->Target->Position());
class ArmyAI : public Component
{
    PLAIN_COMPONENT(ArmyAI)

    Ref<Army> MyArmy;
    std::shared_ptr<const TargetInfo> CurrentTarget; // whom he attacks; a new record whenever that changes

    void BeginCombat();
    void EndCombat() { m_isRunning = false; }
    bool IsRunning() const { return m_isRunning; } // until he has fallen, won or gone
    static void UpdateAll();

    // What the battle asks of him.
    void TriggerActiveAbility() { m_wantsActiveAbility = true; }
    void Victory();
    void Retreat();
    void ManualSetTarget(const Army& target);
    void ManualClearTarget();

    Vec3 Position() const { return MyArmy->Position(); }
    bool IsRanged() const { return MyArmy->ICO_IsRanged(); }
    bool IsFlankEnabled() const { return MyArmy->IsFlankEnabled(); }
    bool HasHP() const { return MyArmy->ICO_Stats.CurrentHp() > 0; }
    bool DeployedOnBattleField() const; // others wait beside it
    bool IsMine() const;                // stands, and strikes nobody

    // The way to the enemy at the beginning, before anybody chooses freely.
    bool MarchPhase() const { return m_marchPhase && !IgnoresMarch; }
    void SetMarchPhase(bool isMarching) { m_marchPhase = isMarching; }
    void FindDeployLeader(); // whom he follows: the nearest friend ahead of him in his row
    Ref<ArmyAI> DeployLeader;

    bool IgnoresMarch = false;
    bool MarchInPlace = false;      // he waits until somebody comes
    bool AmbushLock = false;        // whoever attacks him draws him into no duel
    bool HasEngagedEnemy = false;   // he has struck
    bool DisableTargeting = false;  // nobody may choose him
    bool DisableSearch = false;     // nobody chooses for him
    bool DisableSearchStun = false; // not while he is stunned
    bool HideIndicators = false;    // whom he will attack isn't shown
    bool InDeploy = false;
    bool InFindPath = false;
    bool Dummy = false; // only stands there

private:
    void Think(float seconds);
    void UpdateTarget();
    bool m_isRunning = false, m_marchPhase = false, m_wantsActiveAbility = false;
    float m_wayLeft = 0; // seconds until a new way is looked for
};

} // namespace kelmor
