#include "battle/ArmyStatsCombat.h"

#include "battle/CombatCalculator.h"
#include "battle/ICombatObject.h"
#include "collection/abilities/AbilityData.h"

#include <algorithm>

namespace kelmor
{
namespace
{
using Field = float ArmyStatsCombat::*;
using Fields = Field[2][3]; // by basic attacks or not; magical, physical, true
constexpr Fields kGiven{{&ArmyStatsCombat::DamageMagicalGivenActive, &ArmyStatsCombat::DamagePhysicalGivenActive,
                         &ArmyStatsCombat::DamageTrueGivenActive},
                        {&ArmyStatsCombat::DamageMagicalGivenNormal, &ArmyStatsCombat::DamagePhysicalGivenNormal,
                         &ArmyStatsCombat::DamageTrueGivenNormal}};
constexpr Fields kTaken{{&ArmyStatsCombat::DamageMagicalTakenActive, &ArmyStatsCombat::DamagePhysicalTakenActive,
                         &ArmyStatsCombat::DamageTrueTakenActive},
                        {&ArmyStatsCombat::DamageMagicalTakenNormal, &ArmyStatsCombat::DamagePhysicalTakenNormal,
                         &ArmyStatsCombat::DamageTrueTakenNormal}};

Field FieldOf(const Fields& fields, const CombatTransaction& transaction)
{
    const auto& kinds = fields[transaction.abilityData && transaction.abilityData->IsBasicAttack()];
    if (CombatCalculator::IsMagicalDamage(transaction.damageType)) return kinds[0];
    if (CombatCalculator::IsPhysicalDamage(transaction.damageType)) return kinds[1];
    return CombatCalculator::IsTrueDamage(transaction.damageType) ? kinds[2] : nullptr;
}

// The amount of healing, including what an attacker gains from its own hits.
float Healed(const CombatTransaction& transaction)
{
    const ArmyStats &target = transaction.target->ICO_Stats, &attacker = transaction.attacker->ICO_Stats;
    const auto missing = static_cast<float>(target.MaxHp() - target.CurrentHp()),
               amount = static_cast<float>(transaction.damage);
    float healed = 0;
    if (CombatCalculator::IsHeal(transaction.damageType)) healed = std::min(amount, missing);
    if (const float share = attacker.LifeSteal(); share > 0 && attacker.CurrentHp() < attacker.MaxHp())
        healed += std::min(amount * share / 100, missing);
    return std::max(healed, 0.0f);
}
} // namespace

void ArmyStatsCombat::RegisterGiven(const CombatTransaction& transaction)
{
    ++AttacksMade;
    CritAttacksMade += transaction.isCrit;
    const Field field = FieldOf(kGiven, transaction);
    if (field && transaction.target->ICO_Team != transaction.attacker->ICO_Team)
        this->*field += static_cast<float>(transaction.damage + transaction.damageShield);
    HealTotalGiven += Healed(transaction);
}

void ArmyStatsCombat::RegisterTaken(const CombatTransaction& transaction)
{
    ++AttacksTaken;
    if (const Field field = FieldOf(kTaken, transaction))
        this->*field += static_cast<float>(transaction.damage + transaction.damageShield);
    HealTotalTaken += Healed(transaction);
}

proto::TVCombatStats ArmyStatsCombat::ForTv() const
{
    return {.damageTotalGiven = DamageTotalGiven(),
            .damageTotalTaken = DamageTotalTaken(),
            .healTotalGiven = HealTotalGiven,
            .healTotalTaken = HealTotalTaken,
            .energyGenerated = EnergyGenerated};
}

} // namespace kelmor
