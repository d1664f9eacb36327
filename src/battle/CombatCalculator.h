#pragma once

#include "proto/battle_log.pb.h"

namespace kelmor
{

class ICombatObject;
struct AbilityData;
struct AbilityDataBehavior;

// The formulas of battles. Calculate in single precision and keep the order of operations. Whole numbers are truncated.
//     const Blow blow{.attacker = attacker, .target = *this, .ability = ability, .behavior = behavior, .level = 3};
//     const auto [damage, absorbed] = CombatCalculator::CalculateDamage(blow);
class CombatCalculator
{
public:
    struct Blow
    {
        ICombatObject& attacker;
        ICombatObject& target;
        const AbilityData& ability;
        const AbilityDataBehavior& behavior;
        int level = 1;
        ICombatObject* passedOnBy = nullptr;  // whose armour also reduces the damage
        ICombatObject* firstTarget = nullptr; // likewise, the first target hit
        bool critIfAllowed = false;
        bool isProc = false; // released by an effect, not by the attack itself
        bool isFirstHit = false;
        proto::FlankBonus flankBonus = proto::FLANK_BONUS_NONE;
    };
    struct Damage
    {
        int damage = 0;
        int absorbed = 0; // by shields
    };
    static Damage CalculateDamage(const Blow& blow); // uses up the target's shields
    static int CalculateHeal(const Blow& blow);
    static int CalculateLifeSteal(ICombatObject& attacker, const AbilityData& ability, int damage);
    static int CalculateReflectionDamage(ICombatObject& attacker, ICombatObject& target, int damage,
                                         proto::AbilityDamageType type);
    // What to register for a buff on the target.
    static float CalculateBuff(const Blow& blow);

    static int GetPenetration(const ICombatObject& attacker, proto::AbilityDamageType type);
    static int GetDefense(const ICombatObject& defender, proto::AbilityDamageType type);
    static float GetDamageReduction(float defense, float penetration); // the share that passes
    static float GetBonusDamageReduction(float defense, float penetration);

    static constexpr bool IsPhysicalDamage(proto::AbilityDamageType type)
    {
        return type == proto::ADT_Physical || type == proto::ADT_PhysPenetrate;
    }
    static constexpr bool IsMagicalDamage(proto::AbilityDamageType type)
    {
        return type == proto::ADT_Magical || type == proto::ADT_MagPenetrate;
    }
    static constexpr bool IsTrueDamage(proto::AbilityDamageType type) { return type == proto::ADT_True; }
    static constexpr bool IsHeal(proto::AbilityDamageType type) { return type == proto::ADT_Heal; }
};

} // namespace kelmor
