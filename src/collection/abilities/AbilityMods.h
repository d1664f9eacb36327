#pragma once

#include "proto/ability.pb.h"

#include <string>
#include <string_view>
#include <vector>

// How an ability's numbers grow with its level and with the stats of its user. Rows of both sheets belong to a payload or
// behaviour by its name.
namespace kelmor
{

struct HeroStatsState;

// The stats of an ability's user on which its numbers depend. Implemented by ArmyStats.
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
// For a hero outside battles. Current health equals maximum health.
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
    // Buffs only count for the first of several modifiers. Throws if there is a modifier but `stats` is null.
    float GetTotalModValue(proto::AbilityStatModType type, const IAbilityStats* stats) const;
};

} // namespace kelmor
