#pragma once

#include "battle/ai/minds/AISMBAse.h"

namespace kelmor
{

// The AI of a pillar that guards a lord. It is hidden until the lord is badly hurt. Then it shields and heals the lord until it
// is destroyed or the lord has recovered. Without a lord it can only be destroyed.
class RealmPillarSM : public AISMBAse
{
public:
    RealmPillarSM() { SMName = "Realm Pillar SM"; }
    void Initialize(ArmyAI& ai) override;
    void BeginCombat() override;
    void EndCombat() override;
    void TriggerActive() override;
    void TriggerVictory() override;
    void TriggerDeath() override { m_triggerDeath = true; }

    void SetTarget(ArmyAI& lord);
    float CombatBeginWaitTime = 0; // seconds
    bool PillarActive = false;     // it is its turn

private:
    bool IsFreed() const { return !m_lord || !m_lord->MyArmy || !m_lord->MyArmy->IsAlive(); }
    float LordsHealth() const;                // 0 to 1
    void LetLordFight(bool isAttacked) const; // otherwise the lord can't be targeted
    void WaitToBegin();
    void Begin();
    void Hide();
    void BeHidden();
    void ShowUp();
    void BeShown();
    void BeginHeal();
    void Heal();
    void EndHeal();
    void FireActive();
    void BeginActive();
    void BeActive();
    void EndActive();
    void BeIdle();
    void BeginDeath();

    Ref<ArmyAI> m_lord;
    bool m_triggerDeath = false;
};

} // namespace kelmor
