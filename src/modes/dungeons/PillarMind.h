#pragma once

#include "battle/ai/minds/AISMBAse.h"

namespace kelmor
{

// A pillar that guards a lord: it hides until he is badly hurt, shields him so that nobody can reach him, and heals him until
// it falls. When he is whole again, it hides. Without him it only stands there to be destroyed.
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
    void LetLordFight(bool isAttacked) const; // or nobody finds him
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
