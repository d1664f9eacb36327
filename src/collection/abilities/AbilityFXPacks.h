#pragma once

#include "engine/Color.h"

#include <string>
#include <string_view>

// How abilities look and sound, apart from their rules: names of effects, sounds and icons.
namespace kelmor
{

enum class ScreenShakePoint
{
    Cast,
    Execute
};
enum class ScreenShakeSize
{
    Small,
    Big
};

struct AbilityDataFXPack
{
    static constexpr float k_invalidOffset = -1, k_minOffset = 4;

    std::string Name;
    std::string DeployTargetIcon;
    float PresentationTime = 0; // seconds
    float PresentationZoomOffset = 0;
    float PresentationHorizontalOffset = k_invalidOffset;
    bool ScreenShake = false; // only for the player's own armies
    ScreenShakePoint ShakePoint = ScreenShakePoint::Execute;
    ScreenShakeSize ShakeSize = ScreenShakeSize::Small;
    std::string CoreCastFX, AbilityCastFX, HandCastFX;
    std::string WeaponTrail01, WeaponTrail02, WeaponTrail03;
    std::string CastSound, ExecuteSound;

    static const AbilityDataFXPack& GetAbilityDataFXPack(std::string_view name);
};

struct AbilityDataPayloadFXPack
{
    std::string Name;
    std::string PersistentFX, Projectile, ProjectileHitFX, TargetFX, ExecuteFX, SoldierHitFX;
    Color BuffColor = kWhite; // tints whom it buffs
    std::string ProjLaunchSound, ProjHitSound;

    bool HasBuffColor() const { return BuffColor != kWhite; }
    static const AbilityDataPayloadFXPack& GetAbilityDataPayloadFXPack(std::string_view name);
};

struct AbilityDataBehaviorFXPack
{
    struct BuffData
    {
        std::string Name, BuffFxName, BuffIndicatorIcon;
        std::string ReflectionFxName; // where a blow comes back
    };
    static const BuffData& GetBuffFxData(std::string_view name);
};

// What has no pack, or one that doesn't exist: nothing to be seen or heard.
extern const AbilityDataFXPack kNoAbilityFX;
extern const AbilityDataPayloadFXPack kNoPayloadFX;

} // namespace kelmor
