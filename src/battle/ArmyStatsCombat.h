#pragma once

#include "proto/ability.pb.h"
#include "proto/shared.pb.h"

namespace kelmor
{

class ICombatObject;
struct AbilityData;
struct AbilityDataBehavior;

// An amount of damage or healing from the calculator, with its origin.
struct CombatTransaction
{
    ICombatObject* attacker = nullptr;
    ICombatObject* target = nullptr;
    ICombatObject* initiator = nullptr;       // the fighter that passed the damage on, otherwise the attacker
    const AbilityData* abilityData = nullptr; // none: reflected
    const AbilityDataBehavior* behaviorData = nullptr;
    proto::AbilityDamageType damageType{};
    int damage = 0;
    int damageShield = 0; // points of shields that it used up
    bool isCrit = false;
};

// Statistics of a fighter in this battle.
class ArmyStatsCombat
{
public:
    float DamageMagicalGivenNormal = 0, DamagePhysicalGivenNormal = 0, DamageTrueGivenNormal = 0; // by basic attacks
    float DamageMagicalGivenActive = 0, DamagePhysicalGivenActive = 0, DamageTrueGivenActive = 0; // by everything else
    float DamageMagicalTakenNormal = 0, DamagePhysicalTakenNormal = 0, DamageTrueTakenNormal = 0;
    float DamageMagicalTakenActive = 0, DamagePhysicalTakenActive = 0, DamageTrueTakenActive = 0;
    float HealTotalGiven = 0, HealTotalTaken = 0; // what was missing, no more
    int AttacksMade = 0, CritAttacksMade = 0, AttacksTaken = 0;
    float EnergyGenerated = 0;

    float DamageTotalGivenNormalAbility() const
    {
        return DamageMagicalGivenNormal + DamagePhysicalGivenNormal + DamageTrueGivenNormal;
    }
    float DamageTotalGivenActiveAbility() const
    {
        return DamageMagicalGivenActive + DamagePhysicalGivenActive + DamageTrueGivenActive;
    }
    float DamageTotalGiven() const { return DamageTotalGivenNormalAbility() + DamageTotalGivenActiveAbility(); }
    float DamageTotalGivenMagical() const { return DamageMagicalGivenNormal + DamageMagicalGivenActive; }
    float DamageTotalGivenPhysical() const { return DamageTotalGiven() - DamageTotalGivenMagical(); } // ignoring armour, too
    float DamageTotalTakenNormalAbility() const
    {
        return DamageMagicalTakenNormal + DamagePhysicalTakenNormal + DamageTrueTakenNormal;
    }
    float DamageTotalTakenActiveAbility() const
    {
        return DamageMagicalTakenActive + DamagePhysicalTakenActive + DamageTrueTakenActive;
    }
    float DamageTotalTaken() const { return DamageTotalTakenNormalAbility() + DamageTotalTakenActiveAbility(); }

    // Before the hit points change: healing counts as far as some are missing.
    void RegisterGiven(const CombatTransaction& transaction);
    void RegisterTaken(const CombatTransaction& transaction);
    void Reset() { *this = {}; }
    proto::TVCombatStats ForTv() const;
};

} // namespace kelmor
