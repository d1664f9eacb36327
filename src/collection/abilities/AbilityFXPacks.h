#pragma once

#include "engine/Color.h"

#include <string>
#include <string_view>

// Names of the effects, sounds and icons of abilities.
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
    bool ScreenShake = false; // only for the player's armies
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
    Color BuffColor = kWhite; // tint of armies with the buff
    std::string ProjLaunchSound, ProjHitSound;

    bool HasBuffColor() const { return BuffColor != kWhite; }
    static const AbilityDataPayloadFXPack& GetAbilityDataPayloadFXPack(std::string_view name);
};

struct AbilityDataBehaviorFXPack
{
    struct BuffData
    {
        std::string Name, BuffFxName, BuffIndicatorIcon;
        std::string ReflectionFxName; // shown when damage is reflected
    };
    static const BuffData& GetBuffFxData(std::string_view name);
};

// Used if an ability has no pack or an unknown one. Without effects and sounds.
extern const AbilityDataFXPack kNoAbilityFX;
extern const AbilityDataPayloadFXPack kNoPayloadFX;

} // namespace kelmor
