#pragma once

// Not used yet: a hero's stats as rates. Screens show those of HeroStats.h.

#include "collection/Hero.h"
#include "collection/heroes/HeroStats.h"

namespace kelmor
{

// Also calculates a measure of strength from them. Divisions by 0 give 0.
class HeroDisplayStats
{
public:
    explicit HeroDisplayStats(const Hero& hero) : m_hero(&hero) {}

    float BasicAttackDPS() const { return DamagePerSecond(m_hero->stats); }
    float EnergyGenPerMin() const { return Over(60, Real(HeroStatsEnum::EnergyRate)); }

    float BasicAttackConvFactor() const
    {
        const float critical = Real(HeroStatsEnum::CriticalChance) / 100 * (Real(HeroStatsEnum::CriticalBonus) - 1);
        return (critical + 1 + Whole(HeroStatsEnum::PhysicalPen) / 500) * (BasicAttackDPS() * 30);
    }
    float PhysicalPwrConvFactor() const { return Power(HeroStatsEnum::PhysicalPower, HeroStatsEnum::PhysicalPen); }
    float MagicalPwrConvFactor() const { return Power(HeroStatsEnum::MagicalPower, HeroStatsEnum::MagicalPen); }
    float HealthConvFactor() const
    {
        const auto kept = [](float defence) { return defence / (defence + 500); };
        return (kept(Whole(HeroStatsEnum::PhysicalDef)) + 1 + kept(Whole(HeroStatsEnum::MagicalDef))) *
               Whole(HeroStatsEnum::Health);
    }
    float EnergyGenConvFactor() const { return Over(60, Real(HeroStatsEnum::EnergyRate)) / 100 + 1; }

    float StatsPower() const
    {
        return EnergyGenConvFactor() *
               (HealthConvFactor() + (BasicAttackConvFactor() + PhysicalPwrConvFactor() + MagicalPwrConvFactor()));
    }
    float AbilityPower() const
    {
        float power = 0;
        for (const HeroAbility& ability : m_hero->abilities)
            if (ability.slot >= proto::AS_Default && ability.slot <= proto::AS_Passive3)
                power += static_cast<float>(ability.level) * 100;
        return power;
    }
    float TotalPower() const { return StatsPower() + AbilityPower(); }

private:
    static float Over(float value, float by) { return by > 0 ? value / by : 0; }
    float Real(HeroStatsEnum stat) const { return m_hero->stats.Float(stat); }
    float Whole(HeroStatsEnum stat) const { return static_cast<float>(m_hero->stats.Int(stat)); }
    float Power(HeroStatsEnum power, HeroStatsEnum pen) const { return Whole(power) * 10 * (Whole(pen) / 500 + 1); }

    const Hero* m_hero;
};

} // namespace kelmor
