#include "collection/abilities/AbilityMods.h"

#include "collection/Hero.h"
#include "config/SheetTable.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
SheetTable<AbilityDataGrowthMod> s_growth{"AbilityGrowth",
                                          [](Columns<AbilityDataGrowthMod>& column) {
                                              column("Connect To Object", &AbilityDataGrowthMod::BaseObjectName).Key().Needed();
                                              column("Output Stat", &AbilityDataGrowthMod::OutputStat);
                                              column("Growth Per Level", &AbilityDataGrowthMod::GrowthPerLevel);
                                          },
                                          {.repeated = Repeated::Collect}};
SheetTable<AbilityDataStatMod> s_stats{"AbilityStatMods",
                                       [](Columns<AbilityDataStatMod>& column) {
                                           column("Connect To Object", &AbilityDataStatMod::BaseObjectName).Key().Needed();
                                           column("Output Type", &AbilityDataStatMod::OutputType);
                                           column("Input Stat", &AbilityDataStatMod::BaseStat);
                                           column("Multiplier", &AbilityDataStatMod::Multiplier);
                                       },
                                       {.repeated = Repeated::Collect}};

constexpr bool IsOfPayload(proto::AbilityGrowthStat stat)
{
    return stat >= proto::AGS_TargetLength && stat <= proto::AGS_TickTime;
}
constexpr bool IsOfBehavior(proto::AbilityGrowthStat stat)
{
    return stat >= proto::AGS_AddValue && stat <= proto::AGS_BuffDuration;
}
constexpr bool IsOfPayload(proto::AbilityStatModType type)
{
    return type == proto::ASM_PayloadPersistTime || type == proto::ASM_PayloadTickTime;
}
constexpr bool IsOfBehavior(proto::AbilityStatModType type) { return type != proto::ASM_Invalid && !IsOfPayload(type); }
} // namespace

std::vector<const AbilityDataStatMod*> AbilityDataStatMod::GetStatMods(std::string_view name) { return s_stats.FindAll(name); }

void AbilityGrowthModSet::Load(std::string_view name) { GrowthMods = s_growth.FindAll(name); }
void AbilityStatModSet::Load(std::string_view name) { StatMods = s_stats.FindAll(name); }

bool AbilityGrowthModSet::VerifyModsForPayload() const
{
    return std::ranges::all_of(GrowthMods, [](const auto* mod) { return IsOfPayload(mod->OutputStat); });
}
bool AbilityGrowthModSet::VerifyModsForBehavior() const
{
    return std::ranges::all_of(GrowthMods, [](const auto* mod) { return IsOfBehavior(mod->OutputStat); });
}
bool AbilityStatModSet::VerifyModsForPayload() const
{
    return std::ranges::all_of(StatMods, [](const auto* mod) { return IsOfPayload(mod->OutputType); });
}
bool AbilityStatModSet::VerifyModsForBehavior() const
{
    return std::ranges::all_of(StatMods, [](const auto* mod) { return IsOfBehavior(mod->OutputType); });
}

float AbilityGrowthModSet::GetTotalGrowthValue(proto::AbilityGrowthStat stat, int level, proto::AbilityAffectedType affected,
                                               float starFactor) const
{
    float growth = 0;
    for (const AbilityDataGrowthMod* mod : GrowthMods)
        if (mod->OutputStat == stat) growth += mod->GrowthPerLevel;
    if (affected != proto::ABAT_StarRating) growth *= static_cast<float>(level);
    return affected == proto::ABAT_Level ? growth : growth * starFactor;
}

float AbilityStatModSet::GetTotalModValue(proto::AbilityStatModType type, const IAbilityStats* stats) const
{
    float total = 0;
    bool isFirst = true;
    for (const AbilityDataStatMod* mod : StatMods) {
        if (mod->OutputType != type) continue;
        if (!stats) throw std::invalid_argument(mod->BaseObjectName + " depends on an army's stats, and there are none");
        total += (isFirst ? stats->GetStatValue(mod->BaseStat) : stats->GetStatValueNoBuffs(mod->BaseStat)) * mod->Multiplier;
        isFirst = false;
    }
    return total;
}

float GetAbilityStat(const HeroStatsState& stats, AbilityBaseStat stat)
{
    const auto whole = [&](HeroStatsEnum of) { return static_cast<float>(stats.Int(of)); };
    switch (stat) {
    case ABS_PhysPwr:
        return whole(HeroStatsEnum::PhysicalPower);
    case ABS_PhysPen:
        return whole(HeroStatsEnum::PhysicalPen);
    case ABS_PhysDef:
        return whole(HeroStatsEnum::PhysicalDef);
    case ABS_MagPwr:
        return whole(HeroStatsEnum::MagicalPower);
    case ABS_MagPen:
        return whole(HeroStatsEnum::MagicalPen);
    case ABS_MagDef:
        return whole(HeroStatsEnum::MagicalDef);
    case ABS_Hp:
    case ABS_MaxHp:
        return whole(HeroStatsEnum::Health);
    case ABS_AttackDamage:
        return stats.Float(HeroStatsEnum::BasicAttackDamage);
    case ABS_CritChance:
        return stats.Float(HeroStatsEnum::CriticalChance);
    case ABS_CritBonus:
        return stats.Float(HeroStatsEnum::CriticalBonus);
    case ABS_LifeSteal:
        return stats.Float(HeroStatsEnum::LifeSteal);
    case ABS_EnergyGenRate:
        return stats.Float(HeroStatsEnum::EnergyRate);
    case ABS_Resilience:
        return stats.Float(HeroStatsEnum::Resilience);
    default:
        return 0;
    }
}

} // namespace kelmor
