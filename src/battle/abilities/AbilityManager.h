#pragma once

#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

// Owns all payloads that haven't ended yet.
//     const int id = AbilityManager::Make({.ability = &ability, .row = row, .Owner = army, .PrimaryTarget = target});
//     AbilityManager::Activate(id);                     when the ability executes; or Remove(id), if it is cancelled
class AbilityManager
{
public:
    static int Make(AbilityPayload payload); // waits; what it lacks is filled in
    static void Activate(int id, proto::FlankBonus bonus = proto::FLANK_BONUS_NONE);
    static void Remove(int id);
    static AbilityPayload* GetPayload(int id);
    // The targets it would currently hit, including those of chained payloads.
    static void GetPreCalculatedTargets(int id, Targets& targets);

    static void LogAttack(const ICombatObject& attacker, const ICombatObject& target);
    static bool HasPreviouslyHit(const ICombatObject& attacker, const ICombatObject& target);

    static int Count();
    static void Update();
    static void Reset();
};

} // namespace kelmor
