#pragma once

#include "proto/ability.pb.h"

#include <string>
#include <string_view>
#include <vector>

// What makes the numbers of an ability larger: its level, and the stats of whoever uses it. Both sheets connect a number of a
// payload or of a behaviour to a row by that one's name.
namespace kelmor
{

struct HeroStatsState;

// The stats of whoever uses an ability, as far as its numbers depend on them. ArmyStats answers.
class IAbilityStats
{
public:
    virtual float GetStatValue(proto::AbilityBaseStat stat) const = 0;
    virtual float GetStatValueNoBuffs(proto::AbilityBaseStat stat) const = 0;
    virtual float BasicAttackCycleTime() const = 0; // seconds
    virtual float StarFactor() const = 0;           // the unit's star modifier

protected:
    ~IAbilityStats() = default;
};
// Of a hero outside a battle: his health is both what he has and what he can have.
float GetAbilityStat(const HeroStatsState& stats, proto::AbilityBaseStat stat);

struct AbilityDataGrowthMod
{
    std::string BaseObjectName;
    proto::AbilityGrowthStat OutputStat{};
    float GrowthPerLevel = 0;
};

struct AbilityDataStatMod
{
    std::string BaseObjectName;
    proto::AbilityStatModType OutputType{};
    proto::AbilityBaseStat BaseStat{};
    float Multiplier = 0;

    static std::vector<const AbilityDataStatMod*> GetStatMods(std::string_view name);
};

struct AbilityGrowthModSet
{
    std::vector<const AbilityDataGrowthMod*> GrowthMods;

    void Load(std::string_view name);
    bool VerifyModsForPayload() const;
    bool VerifyModsForBehavior() const;
    float GetTotalGrowthValue(proto::AbilityGrowthStat stat, int level, proto::AbilityAffectedType affected = proto::ABAT_Level,
                              float starFactor = 1) const;
};

struct AbilityStatModSet
{
    std::vector<const AbilityDataStatMod*> StatMods;

    void Load(std::string_view name);
    bool VerifyModsForPayload() const;
    bool VerifyModsForBehavior() const;
    // Buffs count for the first of several modifiers only. Throws if there is one, but nobody's stats.
    float GetTotalModValue(proto::AbilityStatModType type, const IAbilityStats* stats) const;
};

} // namespace kelmor
