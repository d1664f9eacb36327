#pragma once

#include "proto/ability.pb.h"
#include "proto/collection.pb.h"

#include <array>
#include <string>
#include <vector>

// What a battle starts from.
//     hero.info.level                                  the record as the server knows it
//     hero.stats.Int(HeroStatsEnum::Health)            what he can at this level, with his runes and ranks
namespace kelmor
{

// In the order in which the stats are numbered.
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
    HeroStatsState stats;        // with everything
    HeroStatsState statsNoBonus; // without runes and above a certain rank: what percentages are taken of
    float starModifier = 1;      // how much faster abilities grow with these stars
    std::string race, profession;
    std::vector<HeroAbility> abilities; // all that he brings along: his own, his people's, his craft's, his troop's
    bool isFree = false;                // lent for a battle

    // After the record was changed: all that follows from it. A power that nobody has set anew is worked out.
    void Settle(const Hero* before = nullptr);

    std::string_view Id() const { return info.id; }
    bool IsReady() const { return info.state == proto::HERO_STATE_READY; }
    int SkinSlot() const { return info.skinSlot; }
};

// As he fights. What the server knows of him is enough for that.
Hero MakeHero(proto::MemHero info);

} // namespace kelmor
