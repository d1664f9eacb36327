#pragma once

#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

// Whatever abilities have released and is not over yet.
//     const int id = AbilityManager::Make({.ability = &ability, .row = row, .Owner = army, .PrimaryTarget = target});
//     AbilityManager::Activate(id);                     once the ability executes; or Remove(id), if nothing comes of it
class AbilityManager
{
public:
    static int Make(AbilityPayload payload); // waits; what it lacks is filled in
    static void Activate(int id, proto::FlankBonus bonus = proto::FLANK_BONUS_NONE);
    static void Remove(int id);
    static AbilityPayload* GetPayload(int id);
    // Whom it will strike, as things stand, and those after it.
    static void GetPreCalculatedTargets(int id, Targets& targets);

    static void LogAttack(const ICombatObject& attacker, const ICombatObject& target);
    static bool HasPreviouslyHit(const ICombatObject& attacker, const ICombatObject& target);

    static int Count();
    static void Update();
    static void Reset();
};

} // namespace kelmor
