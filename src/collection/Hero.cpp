#include "collection/Hero.h"

namespace kelmor
{

Hero MakeHero(const proto::MemHero& info)
{
    Hero hero{.info = info};
    const auto level = static_cast<float>(info.level);
    hero.stats.Set(HeroStatsEnum::Health, static_cast<int>(1000 + 100 * level));
    hero.stats.Set(HeroStatsEnum::BasicAttackDamage, 30 + 4 * level);
    hero.stats.Set(HeroStatsEnum::BasicAttackCycleTime, 2.0f);
    hero.stats.Set(HeroStatsEnum::Speed, 3.6f);
    hero.stats.Set(HeroStatsEnum::EnergyRate, 0.5f);
    hero.stats.Set(HeroStatsEnum::CriticalChance, 5.0f);
    hero.stats.Set(HeroStatsEnum::CriticalBonus, 1.5f);
    hero.statsNoBonus = hero.stats;
    return hero;
}

} // namespace kelmor
