#include "collection/abilities/AbilityData.h"

#include "config/Configurations.h"
#include "config/SheetTable.h"
#include "engine/Find.h"

#include <algorithm>

namespace kelmor
{

// Cells that name a row of another ability sheet.
static std::string ReadCell(std::string_view name, const AbilityDataBehavior*& row)
{
    if (!name.empty()) row = &AbilityDataBehavior::GetAbilityDataBehavior(name);
    return {};
}
static std::string ReadCell(std::string_view name, const AbilityDataPayload*& row)
{
    if (!name.empty()) row = &AbilityDataPayload::GetAbilityDataPayload(name);
    return {};
}
static std::string ReadCell(std::string_view name, const AbilityDataPayloadFXPack*& row)
{
    if (!name.empty()) row = &AbilityDataPayloadFXPack::GetAbilityDataPayloadFXPack(name);
    return {};
}
static std::string ReadCell(std::string_view name, const AbilityDataFXPack*& row)
{
    if (!name.empty()) row = &AbilityDataFXPack::GetAbilityDataFXPack(name);
    return {};
}

namespace
{
const Setting<bool> kProcTriggerGrows{"EnableProcTriggerParamGrowth", true};
const Setting<bool> kBuffTriggerGrows{"EnableBuffTriggerParamGrowth", true};

void DropRepeatedLocations(AbilityDataPayload& payload)
{
    std::vector<proto::AbilityDeployTargetLoc> locations;
    for (const auto location : payload.DeployTargetLocations) {
        if (location == proto::ADTL_Invalid) continue;
        if (!Contains(locations, location))
            locations.push_back(location);
        else
            LogError("Duplicate deploy location specified in payload {}.  Ignoring duplicate.", payload.Name);
    }
    payload.DeployTargetLocations = std::move(locations);
}

// A cell may hold any number. Kinds that the game doesn't know become the first one, which does nothing.
template <class Kind>
void CheckKind(Kind& kind, Kind last, std::string_view what, const std::string& row)
{
    if (kind > Kind{} && kind <= last) return;
    LogError("{} {} in {}", what, EnumName(kind), row);
    kind = {};
}

SheetTable<AbilityDataBehavior> s_behaviors{
    "AbilityBehaviors",
    [](Columns<AbilityDataBehavior>& column) {
        using Row = AbilityDataBehavior;
        column("Name", &Row::Name).Key();
        column("Force Include in Presentation", &Row::ForceIncludeInPresentation);
        column("Allow Crit", &Row::AllowCrit);
        column("Transit Damage Mitigation", &Row::TransitDamageMitigation);
        column("Behavior Type", &Row::Type);
        column.Flag("Allow Cleanse/Purge", &Row::AllowCleanseOrPurge);
        column("Damage Type", &Row::DamageType);
        column("Add Value", &Row::AddValue);
        column("Buff Percent Add Value", &Row::PercentAddValue);
        column("Buff Stat", &Row::BuffStat);
        column.Flag("Buff Stackable?", &Row::IsStackable);
        column("Buff Duration", &Row::BuffDuration);
        column("Buff Trigger", &Row::BuffTrigger);
        column("Buff Trigger Action", &Row::BuffTriggerAction);
        column("Buff Trigger Param", &Row::BuffTriggerParamString);
        column->BuffTriggerParamFloat = Parse<float>(column->BuffTriggerParamString).value_or(0);
        column("Payload Action", &Row::PayloadAction);
        column("Proc Trigger", &Row::ProcTrigger);
        column("Proc Trigger Param", &Row::ProcTriggerParam);
        column("Retriggerable?", &Row::ProcRetriggerable);
        column("Affected", &Row::Affected);
        column("Proc Payload", &Row::ProcPayloadName);
        column("AffectedByDamageScale?", &Row::AffectedByDamageScale);
        column("Buff FX Name", &Row::BuffFxName);
        CheckKind(column->Type, proto::APBT_PurgeOne, "Unable to create Ability Behavior of type", column->Name);
        for (proto::AbilityBuffTriggerType* trigger : {&column->BuffTrigger, &column->ProcTrigger})
            CheckKind(*trigger, proto::ABTT_DebuffAmountLessThan, "Attempt to create buff trigger with invalid type",
                      column->Name);

        column->StatMods.Load(column->Name);
        column->GrowthMods.Load(column->Name);
        if (!column->StatMods.VerifyModsForBehavior())
            LogError("Ability Behavior {}: Attempt to load Stat Mods with invalid Output Type.", column->Name);
        if (!column->GrowthMods.VerifyModsForBehavior())
            LogError("Ability Behavior {}: Attempt to load Growth Mods with invalid Stat type.", column->Name);
    },
    {.repeated = Repeated::Refuse}};

SheetTable<AbilityDataPayload> s_payloads{
    "AbilityPayloads",
    [](Columns<AbilityDataPayload>& column) {
        using Row = AbilityDataPayload;
        column("Name", &Row::Name).Key();
        column("Destroy on Owner Death", &Row::DestroyOnOwnerDeath);
        column("Chained Payload", &Row::ChainedPayloadName);
        column("FX Pack", &Row::FXPack);
        column("Face Target", &Row::FaceTarget);
        column("Target Shape", &Row::TargetShape);
        column("Target Offset", &Row::TargetOffset);
        column("Target Length", &Row::TargetLength);
        column("Target Width", &Row::TargetWidth);
        column("Target Radius", &Row::TargetRadius);
        column("Wave Speed", &Row::WaveSpeed);
        column("Radius Target Point", &Row::RadiusTargetPoint);
        column("Target Type", &Row::TargetType);
        column("Max Targets", &Row::MaxTargets);
        column("First Target Mitigation", &Row::FirstTargetMitigation);
        column.Numbered(1, 4, "Deploy Target Loc {}", &Row::DeployTargetLocations, EmptyCells::LeftOut);
        DropRepeatedLocations(*column);
        column("Payload Delivery", &Row::Delivery);
        column("Projectile Launch Angle", &Row::ProjectileLaunchAngle);
        column("Projectile Speed", &Row::ProjectileSpeed);
        column("Payload Type", &Row::Type);
        column("Payload Persist Time", &Row::PersistTime);
        column("Tick Time", &Row::TickTime);
        column("Skip First Tick", &Row::SkipFirstTick);
        column("Death Behavior", &Row::DeathBehavior);
        column.Numbered(1, ToGap, "Behavior{}", &Row::Behaviors, EmptyCells::LeftOut);
        CheckKind(column->TargetShape, proto::ATS_Supporter, "Unable to create Ability Payload Targeter of type", column->Name);
        CheckKind(column->Delivery, proto::APD_HomingProjectile, "Unable to create Ability Delivery of type", column->Name);
        CheckKind(column->Type, proto::APT_PersistentAura, "Unable to create Ability Payload of type", column->Name);

        column->StatMods.Load(column->Name);
        column->GrowthMods.Load(column->Name);
        if (!column->StatMods.VerifyModsForPayload())
            LogError("Ability Payload {}: Attempt to load Stat Mods with invalid Output Type.", column->Name);
        if (!column->GrowthMods.VerifyModsForPayload())
            LogError("Ability Payload {}: Attempt to load Growth Mods with invalid Stat Type.", column->Name);
    },
    {.repeated = Repeated::Refuse}};

SheetTable<AbilityData> s_abilities{"Abilities",
                                    [](Columns<AbilityData>& column) {
                                        using Row = AbilityData;
                                        column("Name", &Row::Name).Key();
                                        const auto key = [&](const char* heading) {
                                            return ToUpper(column.Get<std::string>(heading));
                                        };
                                        column->DisplayName = key("LocTagName");
                                        column->Description = key("LocTagDescription");
                                        column->Detail = key("LocTagDetail");
                                        column->Stats1 = key("LocTagStats1");
                                        column->Stats2 = key("LocTagStats2");
                                        column->Stats3 = key("LocTagStats3");
                                        column->DeployActivateText = key("LocTagDeployActivate");
                                        column->DeployDeactivateText = key("LocTagDeployDeactivate");
                                        column("Icon", &Row::Icon);
                                        column("Simple Icon", &Row::SimpleIcon);
                                        column("Tactic Point", &Row::TacticPoint);
                                        column("Has Presentation?", &Row::HasPresentation);
                                        column("Enable Fast Presentation", &Row::EnablePresentationSpeedup);
                                        column("FXPack", &Row::FXPack);
                                        column("Upgradeable?", &Row::IsUpgradeable);
                                        column.Flag("Requires Target?", &Row::RequiresTarget);
                                        column("Energy Cost", &Row::EnergyCost);
                                        column("Health Cost (%)", &Row::HealthCostPercent);
                                        column("Cooldown", &Row::Cooldown);
                                        column("Behavior Type", &Row::BehaviorType);
                                        column.Numbered(1, ToGap, "Payload{}", &Row::Payloads, EmptyCells::LeftOut);
                                    },
                                    {.repeated = Repeated::Refuse}};
Session<TextMap<AbilityData>> s_variants; // by "name@pack"

// A hero's skin can change an ability's effects.
const AbilityData* FindVariant(std::string_view name)
{
    const auto known = s_variants->find(name);
    if (known != s_variants->end()) return &known->second;
    const std::size_t mark = name.find('@');
    const AbilityData* row = mark == name.npos ? nullptr : s_abilities.Find(name.substr(0, mark));
    if (!row) return nullptr;
    AbilityData variant = *row;
    variant.Name = name;
    variant.FXPack = &AbilityDataFXPack::GetAbilityDataFXPack(name.substr(mark + 1));
    return &s_variants->emplace(name, std::move(variant)).first->second;
}
} // namespace

// Behaviours.

const AbilityDataBehavior& AbilityDataBehavior::GetAbilityDataBehavior(std::string_view name)
{
    static const AbilityDataBehavior none{.Name = "Invalid Behavior"};
    if (const AbilityDataBehavior* row = s_behaviors.Find(name)) return *row;
    LogError("AbilityDataBehavior: Unable to find ability behavior '{}'.", name);
    return none;
}

float AbilityDataBehavior::Growth(proto::AbilityGrowthStat stat, int level, const IAbilityStats* stats) const
{
    return GrowthMods.GetTotalGrowthValue(stat, level, Affected, stats ? stats->StarFactor() : 1);
}

float AbilityDataBehavior::GetAddValue(int level, const IAbilityStats* stats, float troopFactor) const
{
    const float modifiers = IsBuffType()     ? StatMods.GetTotalModValue(proto::ASM_BuffStat, stats)
                            : IsDamageType() ? StatMods.GetTotalModValue(proto::ASM_BaseDamage, stats)
                                             : 0;
    return (modifiers + (AddValue + Growth(proto::AGS_AddValue, level, stats))) * troopFactor;
}
float AbilityDataBehavior::GetBuffPercentAddValue(int level, const IAbilityStats* stats) const
{
    return PercentAddValue + Growth(proto::AGS_BuffPercentAddValue, level, stats) +
           StatMods.GetTotalModValue(proto::ASM_BuffPercentAddValue, stats);
}
float AbilityDataBehavior::GetBuffDuration(int level, const IAbilityStats* stats) const
{
    return BuffDuration + Growth(proto::AGS_BuffDuration, level, stats) +
           StatMods.GetTotalModValue(proto::ASM_BuffDuration, stats);
}
float AbilityDataBehavior::GetProcTriggerParam(int level, const IAbilityStats* stats) const
{
    return kProcTriggerGrows ? ProcTriggerParam + Growth(proto::AGS_AddValue, level, stats) : ProcTriggerParam;
}
float AbilityDataBehavior::GetBuffTriggerParamFloat(int level, const IAbilityStats* stats) const
{
    return kBuffTriggerGrows ? BuffTriggerParamFloat + Growth(proto::AGS_AddValue, level, stats) : BuffTriggerParamFloat;
}

const AbilityDataPayload* AbilityDataBehavior::ProcPayload() const
{
    return ProcPayloadName.empty() ? nullptr : &AbilityDataPayload::GetAbilityDataPayload(ProcPayloadName);
}

// Payloads.

const AbilityDataPayload& AbilityDataPayload::GetAbilityDataPayload(std::string_view name)
{
    static const AbilityDataPayload none{.Name = "Invalid Ability", .ProjectileSpeed = 1};
    if (const AbilityDataPayload* row = s_payloads.Find(name)) return *row;
    LogError("AbilityDataPayload: Unable to find ability payload '{}'.", name);
    return none;
}

float AbilityDataPayload::GetTargetLength(int level) const
{
    return TargetLength + GrowthMods.GetTotalGrowthValue(proto::AGS_TargetLength, level);
}
float AbilityDataPayload::GetTargetWidth(int level) const
{
    return TargetWidth + GrowthMods.GetTotalGrowthValue(proto::AGS_TargetWidth, level);
}
float AbilityDataPayload::GetTargetRadius(int level) const
{
    return TargetRadius + GrowthMods.GetTotalGrowthValue(proto::AGS_TargetRadius, level);
}
float AbilityDataPayload::GetPersistTime(int level, const IAbilityStats* stats) const
{
    return PersistTime + GrowthMods.GetTotalGrowthValue(proto::AGS_PayloadPersistTime, level) +
           StatMods.GetTotalModValue(proto::ASM_PayloadPersistTime, stats);
}
float AbilityDataPayload::GetTickTime(int level, const IAbilityStats* stats) const
{
    return TickTime + GrowthMods.GetTotalGrowthValue(proto::AGS_TickTime, level) +
           StatMods.GetTotalModValue(proto::ASM_PayloadTickTime, stats);
}

static bool Hits(const AbilityDataBehavior& behavior)
{
    return behavior.IsDamageType() || behavior.IsCleanseType() || behavior.IsPurgeType();
}
bool AbilityDataPayload::HasDamageBehavior() const
{
    return std::ranges::any_of(Behaviors, [](const auto* behavior) { return Hits(*behavior); });
}
bool AbilityDataPayload::IncludeInPresentation() const
{
    return std::ranges::any_of(Behaviors,
                               [](const auto* behavior) { return Hits(*behavior) || behavior->ForceIncludeInPresentation; });
}

// Abilities.

void AbilityData::Init() { All(); }
const std::vector<AbilityData>& AbilityData::All() { return s_abilities.Rows(); }

const AbilityData& AbilityData::GetAbilityData(std::string_view name)
{
    static const AbilityData none{.Name = "Invalid Ability", .RequiresTarget = false};
    if (const AbilityData* row = s_abilities.Find(name)) return *row;
    if (const AbilityData* row = FindVariant(name)) return *row;
    LogWarning("AbilityData: Unable to find ability '{}'.", name);
    return none;
}

bool AbilityData::IsBasicAttack() const
{
    return std::ranges::any_of(Payloads, [](const auto* payload) { return payload->Type == proto::APT_BasicAttack; });
}
bool AbilityData::IsDeployAbility() const { return std::ranges::any_of(Payloads, &AbilityDataPayload::IsDeployPayload); }

const std::vector<proto::AbilityDeployTargetLoc>& AbilityData::GetDeployLocations() const
{
    static const std::vector<proto::AbilityDeployTargetLoc> none;
    const auto* placed = FindIn(Payloads, &AbilityDataPayload::IsDeployPayload);
    return placed ? (*placed)->DeployTargetLocations : none;
}

} // namespace kelmor
