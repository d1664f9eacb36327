#pragma once

#include "assets/Effects.h"
#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

struct Flight;

// Shows the effects and plays the sounds of abilities. The rules don't depend on it. It reacts to the battle's news and to
// calls from payloads.
class AbilityEffects
{
public:
    // Plays them at the chest, in front of the model or at its hands.
    static std::vector<EffectHandle> PlayCast(const AbilityDataFXPack& look, Object& model);
    static void ShowCast(const AbilityData& ability, const ICombatObject& caster);
    static void BreakOff(int caster);                                           // removes the effects of a cancelled cast
    static void ShowHit(std::string_view effect, const ICombatObject& fighter); // at the chest
    static void ShowExecution(const AbilityPayload& payload);                   // for any source
    static void ShowFlight(const AbilityPayload& payload, Flight& flight, ICombatObject& initiator);
    static void ShowLanding(const AbilityPayload& payload, ICombatObject* target);
    // An archer's arrow decides nothing; without a window there is none.
    static void ShowSoldierShot(const AbilityData& ability, const Vec3& from, ICombatObject& target);
    static void ShowArea(AbilityPayload& payload);   // once it strikes
    static void ShowInside(AbilityPayload& payload); // on all fighters inside
    static void MoveArea(AbilityPayload& payload);   // each frame
    static void EndArea(const AbilityPayload& payload);
    static void ShowMissed(); // the buffs that armies received while the battle was catching up; called each frame
};

} // namespace kelmor
