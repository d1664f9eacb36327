#pragma once

#include "battle/army/Army.h"

namespace kelmor
{

// What an army wants: it looks, decides and posts commands. It never changes anything itself.
class ArmyAI : public Component
{
    PLAIN_COMPONENT(ArmyAI)

    Ref<Army> MyArmy;
    bool IsRunning() const { return m_isRunning; }
    void BeginCombat()
    {
        m_isRunning = true;
        MyArmy->FirePassiveAbilities();
    }
    void EndCombat() { m_isRunning = false; }
    void Victory();
    void Retreat();
    void TriggerActiveAbility() { m_wantsActiveAbility = true; }

    // Whom he would choose as things stand: who faces him in his row, else in the one next to it; of these the nearest.
    static ICombatObject* FirstTarget(const Army& army);
    void Think(); // once a frame

private:
    bool m_isRunning = false, m_wantsActiveAbility = false, m_hasFought = false;
    float m_wayLeft = 0; // seconds until a new way is looked for
};

} // namespace kelmor
