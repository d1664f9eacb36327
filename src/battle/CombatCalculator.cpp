#include "battle/CombatCalculator.h"

#include "battle/ICombatObject.h"
#include "collection/abilities/AbilityData.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/Log.h"
#include "engine/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<float> kBonusDamage{"CombatBonusDamagePercent", 0};
const Setting<bool> kEnableResilience{"EnableResilience", false};
const Setting<float> kResilienceBase{"ResilienceBase", 400};
const Setting<float> kFlank{"CombatFlankBonusPercent", 0}, kTrueFlank{"CombatTrueDamageFlankBonusPercent", 0},
    kPreemptive{"CombatPreemptiveStrikeBonusPercent", 0}, kTruePreemptive{"CombatTrueDamagePreemptiveStrikeBonusPercent", 0};
const Setting<int> kShieldPenetrateLimit{"ShieldPenetrateLimit", 999999};
const Setting<bool> kCritLimit{"CritLimit", true};

float Share(float percent) { return std::clamp(percent / 100, 0.0f, 1.0f); }
int Part(float percent, int of) { return Truncate(percent / 100 * static_cast<float>(of)); }

float FlankPercent(FlankBonus bonus, bool isTrue)
{
    if (bonus == FLANK_BONUS_PREEMPTIVE_STRIKE) return isTrue ? kTruePreemptive : kPreemptive;
    if (bonus == FLANK_BONUS_FLANK) return isTrue ? kTrueFlank : kFlank;
    return 0;
}

// Resilience weakens what a critical hit has above one and a half.
float CriticalFactor(const ArmyStats& attacker, const ArmyStats& target)
{
    const float bonus = attacker.CriticalBonus();
    if (!kEnableResilience) return bonus;
    const float resilience = std::max(target.Resilience(), 0.0f), base = kResilienceBase;
    const float weakened = 1 - resilience / (base + resilience);
    return static_cast<float>((double{bonus} - 1.5) * double{weakened} + 1.5);
}

struct BuffSource
{
    AbilityBuffStat stat;
    float (*base)(const ArmyStats&); // the value to which percentages refer
};
template <HeroStatsEnum Stat>
float BaseInt(const ArmyStats& stats)
{
    return static_cast<float>(stats.Base().Int(Stat));
}
template <HeroStatsEnum Stat>
float BaseFloat(const ArmyStats& stats)
{
    return stats.Base().Float(Stat);
}
constexpr BuffSource kBuffSources[]{
    {ABU_PhysPwr, &BaseInt<HeroStatsEnum::PhysicalPower>},
    {ABU_PhysPen, &BaseInt<HeroStatsEnum::PhysicalPen>},
    {ABU_PhysDef, &BaseInt<HeroStatsEnum::PhysicalDef>},
    {ABU_MagPwr, &BaseInt<HeroStatsEnum::MagicalPower>},
    {ABU_MagPen, &BaseInt<HeroStatsEnum::MagicalPen>},
    {ABU_MagDef, &BaseInt<HeroStatsEnum::MagicalDef>},
    {ABU_MaxHp, [](const ArmyStats& stats) { return static_cast<float>(stats.MaxHpBase()); }},
    {ABU_Speed, &BaseFloat<HeroStatsEnum::Speed>},
    {ABU_EnergyGenRate, &BaseFloat<HeroStatsEnum::EnergyRate>},
    {ABU_CriticalChance, &BaseFloat<HeroStatsEnum::CriticalChance>},
    {ABU_CriticalBonus, &BaseFloat<HeroStatsEnum::CriticalBonus>},
    {ABU_BasicAttackDamage, &BaseFloat<HeroStatsEnum::BasicAttackDamage>},
    {ABU_BasicAttackCycleTime, &BaseFloat<HeroStatsEnum::BasicAttackCycleTime>},
    {ABU_DamageShield, [](const ArmyStats& stats) { return stats.DamageShield(); }},
    {ABU_LifeSteal, &BaseFloat<HeroStatsEnum::LifeSteal>},
    {ABU_CooldownReduction, &BaseFloat<HeroStatsEnum::CooldownReduction>},
    {ABU_Resilience, &BaseFloat<HeroStatsEnum::Resilience>},
    {ABU_DamageShieldUnpenetrate, [](const ArmyStats& stats) { return stats.DamageShieldUnpenetrate(); }},
};
} // namespace

int CombatCalculator::GetPenetration(const ICombatObject& attacker, AbilityDamageType type)
{
    if (IsPhysicalDamage(type)) return attacker.ICO_Stats.PhysicalPen();
    return IsMagicalDamage(type) ? attacker.ICO_Stats.MagicalPen() : 0;
}

int CombatCalculator::GetDefense(const ICombatObject& defender, AbilityDamageType type)
{
    if (IsPhysicalDamage(type)) return defender.ICO_Stats.PhysicalDef();
    return IsMagicalDamage(type) ? defender.ICO_Stats.MagicalDef() : 0;
}

float CombatCalculator::GetDamageReduction(float defense, float penetration)
{
    const float left = std::max(defense - penetration, 0.0f);
    return std::clamp(1 - left / (left + 500) - GetBonusDamageReduction(defense, penetration), 0.0f, 1.0f);
}

float CombatCalculator::GetBonusDamageReduction(float defense, float penetration)
{
    const float left = defense - penetration, bonus = Share(kBonusDamage);
    return left >= 0 ? bonus / (std::abs(left / 100) + 1) : bonus * (1 - std::abs(left) / (std::abs(left) + 300));
}

CombatCalculator::Damage CombatCalculator::CalculateDamage(const Blow& blow)
{
    if (!blow.behavior.IsDamageType()) return {};
    const AbilityDamageType type = blow.behavior.DamageType;
    const bool isTrue = IsTrueDamage(type);
    ArmyStats &attacker = blow.attacker.ICO_Stats, &target = blow.target.ICO_Stats;
    const auto penetration = static_cast<float>(GetPenetration(blow.attacker, type));
    const auto passing = [&](const ICombatObject* defender) {
        return defender ? GetDamageReduction(static_cast<float>(GetDefense(*defender, type)), penetration) : 1;
    };
    const float targetFactor = isTrue ? 1 : passing(&blow.target);
    const float transitFactor = passing(blow.passedOnBy), firstTargetFactor = passing(blow.firstTarget);

    float base = blow.ability.IsBasicAttack() && !blow.isProc ? attacker.BasicAttackDamage()
                                                              : blow.behavior.GetAddValue(blow.level, &attacker, 1);
    if (!(base > 0)) base = 1;
    const bool isCrit = blow.critIfAllowed && blow.behavior.AllowCrit;
    const float critBonus = isCrit ? CriticalFactor(attacker, target) : 1;
    int damage = Truncate(targetFactor * base * transitFactor * firstTargetFactor * critBonus);
    damage += Part(FlankPercent(blow.flankBonus, isTrue), damage);
    damage = std::max(damage, 1);

    // A shield lets through what penetrates it, and loses nothing for that; the second kind lets nothing through.
    int absorbed = 0, shieldAbsorbed = 0;
    const int shield = Truncate(target.DamageShield()), firm = Truncate(target.DamageShieldUnpenetrate());
    if (shield < kShieldPenetrateLimit && firm < kShieldPenetrateLimit) {
        const float passes = attacker.DamagePenetrate();
        const auto met = static_cast<float>(std::min(shield, damage));
        const int taken = Truncate((1 - passes) * met);
        damage = std::max(damage - shield, 0) + Truncate(passes * met);
        if (taken >= 1) {
            absorbed += taken;
            target.RemoveDamageShield(taken);
        }
        shieldAbsorbed = std::min(firm, damage);
        absorbed += shieldAbsorbed;
        if (shieldAbsorbed >= 1) {
            damage = std::max(damage - firm, 0);
            target.RemoveDamageShieldUnpenetrate(shieldAbsorbed);
        }
    } else {
        absorbed = shieldAbsorbed = std::min(shield, damage);
        if (shield >= 1) {
            damage = std::max(damage - shield, 0);
            target.RemoveDamageShield(shieldAbsorbed);
        }
    }
    if (blow.isFirstHit && attacker.HasFirstHitDamageBonus()) damage += Part(attacker.FirstHitDamageBonus(), damage);

    const CombatTransaction transaction{.attacker = &blow.attacker,
                                        .target = &blow.target,
                                        .initiator = blow.passedOnBy ? blow.passedOnBy : &blow.attacker,
                                        .abilityData = &blow.ability,
                                        .behaviorData = &blow.behavior,
                                        .damageType = type,
                                        .damage = damage,
                                        .damageShield = shieldAbsorbed,
                                        .isCrit = isCrit};
    blow.attacker.ICO_CombatStats.RegisterGiven(transaction);
    blow.target.ICO_CombatStats.RegisterTaken(transaction);
    return {damage, absorbed};
}

int CombatCalculator::CalculateHeal(const Blow& blow)
{
    if (!blow.behavior.IsDamageType()) return 0;
    float value = 0;
    if (blow.ability.IsBasicAttack() && !blow.isProc)
        LogError("Attempt to heal with a basic attack.  This configuration is not allowed.");
    else
        value = blow.behavior.GetAddValue(blow.level, &blow.attacker.ICO_Stats, blow.attacker.ICO_TroopTacitParam());
    const int heal = Truncate(value * (1 - Share(blow.target.ICO_Stats.MortalWound())));
    const CombatTransaction transaction{.attacker = &blow.attacker,
                                        .target = &blow.target,
                                        .initiator = &blow.attacker,
                                        .abilityData = &blow.ability,
                                        .behaviorData = &blow.behavior,
                                        .damageType = blow.behavior.DamageType,
                                        .damage = heal};
    blow.attacker.ICO_CombatStats.RegisterGiven(transaction);
    if (blow.target.ICO_Id != blow.attacker.ICO_Id) blow.target.ICO_CombatStats.RegisterTaken(transaction);
    return heal;
}

int CombatCalculator::CalculateLifeSteal(ICombatObject& attacker, const AbilityData& ability, int damage)
{
    const ArmyStats& stats = attacker.ICO_Stats;
    if (!ability.IsBasicAttack() || !(stats.LifeSteal() > 0)) return 0;
    return Truncate(stats.LifeSteal() / 100 * static_cast<float>(damage) * (1 - Share(stats.MortalWound())));
}

int CombatCalculator::CalculateReflectionDamage(ICombatObject& attacker, ICombatObject& target, int reflected,
                                                AbilityDamageType type)
{
    const float passing =
        GetDamageReduction(static_cast<float>(GetDefense(target, type)), static_cast<float>(GetPenetration(attacker, type)));
    const int damage = Truncate(passing * static_cast<float>(reflected));
    const CombatTransaction transaction{
        .attacker = &attacker, .target = &target, .initiator = &attacker, .damageType = type, .damage = damage};
    attacker.ICO_CombatStats.RegisterGiven(transaction);
    target.ICO_CombatStats.RegisterTaken(transaction);
    return damage;
}

float CombatCalculator::CalculateBuff(const Blow& blow)
{
    const AbilityDataBehavior& behavior = blow.behavior;
    if (!behavior.IsBuffType()) return 0;
    const ArmyStats &attacker = blow.attacker.ICO_Stats, &target = blow.target.ICO_Stats;
    const float percent = behavior.GetBuffPercentAddValue(blow.level, &attacker);
    if (behavior.BuffStat == ABU_BasicAttackCycleTime) return std::max(percent, -100.0f) / 100 + 1; // a factor
    const auto* source = FindIn(kBuffSources, behavior.BuffStat, &BuffSource::stat);
    const float base = source ? source->base(target) : 0;
    const float value = behavior.GetAddValue(blow.level, &attacker, blow.attacker.ICO_TroopTacitParam()) + base * percent / 100;
    if (behavior.BuffStat == ABU_CriticalBonus && kCritLimit)
        if (const float now = target.CriticalBonus(); value + now < 1 && now > 0) return 1 - now;
    return value;
}

} // namespace kelmor
