#pragma once

#include "assets/Effects.h"
#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

struct Flight;

// What one sees and hears of abilities. A guest: the rules go on the same without it. What happens to armies it learns from the
// battle's news, payloads tell it themselves.
class AbilityEffects
{
public:
    // Where they belong on him: at his chest, before him, in his hands.
    static std::vector<EffectHandle> PlayCast(const AbilityDataFXPack& look, Object& model);
    static void BreakOff(int caster);                         // nothing comes of his cast: nor does one see it any longer
    static void ShowExecution(const AbilityPayload& payload); // whatever has released it
    static void ShowFlight(const AbilityPayload& payload, Flight& flight, ICombatObject& initiator);
    static void ShowLanding(const AbilityPayload& payload, ICombatObject* target);
    // A soldier's arrow decides nothing; without a window there is none.
    static void ShowSoldierShot(const AbilityData& ability, const Vec3& from, ICombatObject& target);
    static void ShowArea(AbilityPayload& payload);   // once it strikes
    static void ShowInside(AbilityPayload& payload); // on everybody who stands in it
    static void MoveArea(const AbilityPayload& payload);
    static void EndArea(const AbilityPayload& payload);
};

} // namespace kelmor
