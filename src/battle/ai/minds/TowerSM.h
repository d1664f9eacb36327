#pragma once

#include "battle/ai/minds/AISMBAse.h"
#include "battle/ai/minds/AiStates.h"

#include <memory>

namespace kelmor
{

// A tower attacks the nearest enemy in range.
class TowerSM final : public AISMBAse
{
public:
    TowerSM() { SMName = "Tower SM"; }
    void Initialize(ArmyAI& ai) override;
    void BeginCombat() override;
    void EndCombat() override;
    void TriggerActive() override;
    void TriggerVictory() override { m_triggerVictory = true; }
    void TriggerDeath() override { m_triggerDeath = true; }

private:
    struct States
    {
        DefaultAbilityState defaultAbility;
        ActiveAbilityState activeAbility;
        StunState stun;
        DeathState death;
        VictoryState victory;
    };
    void UpdateIdle();
    void UpdateTarget();
    bool IsInRange(const ArmyAI& enemy) const;

    std::unique_ptr<States> m_states;
    float m_attackRange = 0;
    bool m_triggerDeath = false, m_triggerVictory = false, m_triggerActiveAbility = false;
};

} // namespace kelmor
