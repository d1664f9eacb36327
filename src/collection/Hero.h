#pragma once

#include "proto/ability.pb.h"
#include "proto/collection.pb.h"

#include <array>
#include <string>
#include <vector>

// A hero with all stats and abilities, as battles use it.
//     hero.info.level                                  the server's record
//     hero.stats.Int(HeroStatsEnum::Health)            at this level, with runes and ranks
namespace kelmor
{

// The order is the numbering of the stats in sheets and messages.
enum class HeroStatsEnum
{
    HealthGrowth,
    PhysicalPowerGrowth,
    MagicalPowerGrowth,
    PhysicalDefGrowth,
    MagicalDefrGrowth,
    MagicalPenGrowth,
    PhysicalPenGrowth,
    LifeStealGrowth,
    Health,
    PhysicalDef,
    PhysicalPower,
    PhysicalPen,
    MagicalDef,
    MagicalPower,
    MagicalPen,
    AttackRange,
    EnergyRate, // each second
    Speed,
    CriticalChance, // percent
    CriticalBonus,  // factor
    BasicAttackDamage,
    BasicAttackDamageGrowth,
    BasicAttackCycleTime, // seconds
    LifeSteal,
    CooldownReduction,
    Resilience,
    ResilienceGrowth
};
inline constexpr std::size_t kHeroStats = 27;

struct HeroStatsState
{
    struct SetElement
    {
        int valueInt = 0;
        float valueFloat = 0;
        bool operator==(const SetElement&) const = default;
    };
    std::array<SetElement, kHeroStats> stats{};

    int Int(HeroStatsEnum stat) const { return stats[static_cast<std::size_t>(stat)].valueInt; }
    float Float(HeroStatsEnum stat) const { return stats[static_cast<std::size_t>(stat)].valueFloat; }
    void Set(HeroStatsEnum stat, int value) { stats[static_cast<std::size_t>(stat)].valueInt = value; }
    void Set(HeroStatsEnum stat, float value) { stats[static_cast<std::size_t>(stat)].valueFloat = value; }
    bool operator==(const HeroStatsState&) const = default;
};

struct HeroAbility
{
    proto::AbilitySlot slot{};
    std::string name;
    int level = 1;
};

struct Hero
{
    proto::MemHero info;
    HeroStatsState stats;        // with all bonuses
    HeroStatsState statsNoBonus; // without runes and the bonuses of high ranks; percentages refer to these values
    float starModifier = 1;      // factor for the growth of abilities with these stars
    std::string race, profession;
    std::vector<HeroAbility> abilities; // including those of race, profession and troop
    bool isFree = false;                // lent for a battle

    // Call after changing the record. Updates everything that depends on it, and the power unless it was set as well.
    void Settle(const Hero* before = nullptr);

    std::string_view Id() const { return info.id; }
    bool IsReady() const { return info.state == proto::HERO_STATE_READY; }
    int SkinSlot() const { return info.skinSlot; }
};

// Calculates stats and abilities from the server's record.
Hero MakeHero(proto::MemHero info);

} // namespace kelmor
