#pragma once

#include "collection/abilities/AbilityFXPacks.h"
#include "collection/abilities/AbilityMods.h"

// Abilities as defined in the design sheets. An ability releases payloads, a payload finds its targets, and each of the
// payload's behaviours affects each target.
//     const AbilityData& horn = AbilityData::GetAbilityData("GreatHorn");
//     for (const AbilityDataPayload* payload : horn.Payloads)
//         for (const AbilityDataBehavior* behavior : payload->Behaviors) amount += behavior->GetAddValue(level, &stats);
// Rows are valid during the session. For an unknown name, a row without effect is returned and the name is logged.
//
// Read numbers that depend on the level through Get…(level, stats); the fields only have the sheet's base values. `stats` may
// only be null if the number has no modifiers that need them.
namespace kelmor
{

struct AbilityDataPayload;

struct AbilityDataBehavior
{
    std::string Name;
    bool ForceIncludeInPresentation = false; // counts as a hit in the close-up
    bool AllowCrit = false;
    bool TransitDamageMitigation = false; // only matters if the hit doesn't come from the attacker itself
    proto::AbilityPayloadBehaviorType Type{};
    bool AllowCleanseOrPurge = true;
    proto::AbilityDamageType DamageType{};
    float AddValue = 0;        // damage, healing or a buff's bonus
    float PercentAddValue = 0; // a buff's bonus in percent
    proto::AbilityBuffStat BuffStat{};
    bool IsStackable = true;
    float BuffDuration = 0; // seconds; -1: until removed
    // When the buff is switched on or off.
    proto::AbilityBuffTriggerType BuffTrigger = proto::ABTT_None;
    proto::AbilityBuffTriggerAction BuffTriggerAction{};
    std::string BuffTriggerParamString;
    float BuffTriggerParamFloat = 0;
    // When the behaviour releases a payload of its own.
    proto::AbilityPayloadAction PayloadAction{};
    proto::AbilityBuffTriggerType ProcTrigger = proto::ABTT_None;
    float ProcTriggerParam = 0;
    bool ProcRetriggerable = false;
    std::string ProcPayloadName;
    proto::AbilityAffectedType Affected = proto::ABAT_Level;
    proto::AffectByDamageScale AffectedByDamageScale{};
    std::string BuffFxName;
    AbilityStatModSet StatMods;
    AbilityGrowthModSet GrowthMods;

    static const AbilityDataBehavior& GetAbilityDataBehavior(std::string_view name);

    bool IsDamageType() const { return Type == proto::APBT_Damage; } // also true for healing
    bool IsBuff() const { return Type == proto::APBT_Buff; }
    bool IsDeBuff() const { return Type == proto::APBT_DeBuff; }
    bool IsBuffType() const { return IsBuff() || IsDeBuff(); }
    bool IsCleanseType() const { return Type == proto::APBT_Cleanse || Type == proto::APBT_CleanseOne; }
    bool IsPurgeType() const { return Type == proto::APBT_Purge || Type == proto::APBT_PurgeOne; }
    bool IsStun() const { return BuffStat == proto::ABU_Stun || BuffStat == proto::ABU_FirstHitStun; }
    bool IsSilence() const { return BuffStat == proto::ABU_Silence; }
    bool IsBuffPersistent() const { return IsBuffType() && BuffDuration == -1; }

    float GetAddValue(int level, const IAbilityStats* stats = nullptr, float troopFactor = 1) const;
    float GetBuffPercentAddValue(int level, const IAbilityStats* stats = nullptr) const;
    float GetBuffDuration(int level, const IAbilityStats* stats = nullptr) const;
    float GetProcTriggerParam(int level, const IAbilityStats* stats = nullptr) const;
    float GetBuffTriggerParamFloat(int level, const IAbilityStats* stats = nullptr) const;
    const AbilityDataPayload* ProcPayload() const; // null if there is none

private:
    float Growth(proto::AbilityGrowthStat stat, int level, const IAbilityStats* stats) const;
};

struct AbilityDataPayload
{
    std::string Name;
    bool DestroyOnOwnerDeath = false;
    std::string ChainedPayloadName; // released after this one
    const AbilityDataPayloadFXPack* FXPack = &kNoPayloadFX;
    bool FaceTarget = false;
    // Choice of the targets.
    proto::AbilityTargetShape TargetShape{};
    proto::AbilityTargetType TargetType{};
    proto::AbilityTargetPoint RadiusTargetPoint{};
    float TargetOffset = 0; // distance of a wave's start
    float TargetLength = 0, TargetWidth = 0, TargetRadius = 0;
    float WaveSpeed = 0;
    int MaxTargets = 1;
    bool FirstTargetMitigation = false;
    std::vector<proto::AbilityDeployTargetLoc> DeployTargetLocations; // without repeats
    // How it reaches them.
    proto::AbilityPayloadDeliveryType Delivery{};
    float ProjectileLaunchAngle = 0;
    float ProjectileSpeed = 0;
    // How long it has an effect, in seconds; -1: without end.
    proto::AbilityPayloadType Type{};
    float PersistTime = 0;
    float TickTime = 0;
    bool SkipFirstTick = false;
    proto::AbilityDeathType DeathBehavior{};
    AbilityStatModSet StatMods;
    AbilityGrowthModSet GrowthMods;
    std::vector<const AbilityDataBehavior*> Behaviors;

    static const AbilityDataPayload& GetAbilityDataPayload(std::string_view name);

    float GetTargetLength(int level) const;
    float GetTargetWidth(int level) const;
    float GetTargetRadius(int level) const;
    float GetPersistTime(int level, const IAbilityStats* stats = nullptr) const;
    float GetTickTime(int level, const IAbilityStats* stats = nullptr) const;
    bool IsInfinitePersist() const { return PersistTime == -1; }
    bool IsDeployPayload() const { return TargetShape == proto::ATS_Deploy; }
    bool HasDamageBehavior() const; // also true for cleansing and purging
    bool IncludeInPresentation() const;
};

struct AbilityData
{
    std::string Name;
    // Text keys. AbilityLocalizationParser fills in the numbers.
    std::string DisplayName, Description, Detail, Stats1, Stats2, Stats3, DeployActivateText, DeployDeactivateText;
    std::string Icon, SimpleIcon;
    std::string TacticPoint; // marker for the position of a placeable ability
    bool HasPresentation = false;
    bool EnablePresentationSpeedup = false;
    const AbilityDataFXPack* FXPack = &kNoAbilityFX;
    bool IsUpgradeable = false;
    bool RequiresTarget = true;
    int EnergyCost = 0;
    float HealthCostPercent = 0; // of the caster's current health
    float Cooldown = 0;          // seconds
    proto::AbilityBehaviorType BehaviorType{};
    std::vector<const AbilityDataPayload*> Payloads;

    static void Init(); // reads all ability sheets; otherwise they are read at first use
    static const std::vector<AbilityData>& All();
    // "Strike@Flames": the ability Strike with the effects of Flames.
    static const AbilityData& GetAbilityData(std::string_view name);

    bool IsBasicAttack() const;
    bool IsDeployAbility() const;
    const std::vector<proto::AbilityDeployTargetLoc>& GetDeployLocations() const; // those of the first payload that has any
};

} // namespace kelmor
