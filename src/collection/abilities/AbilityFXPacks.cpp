#include "collection/abilities/AbilityFXPacks.h"

#include "config/SheetTable.h"

namespace kelmor
{

const AbilityDataFXPack kNoAbilityFX{.Name = "Invalid FXPack"};
const AbilityDataPayloadFXPack kNoPayloadFX{.Name = "Invalid FX Pack"};

namespace
{
using BuffData = AbilityDataBehaviorFXPack::BuffData;

SheetTable<AbilityDataFXPack> s_abilities{"AbilityFXPacks",
                                          [](Columns<AbilityDataFXPack>& column) {
                                              column("Name", &AbilityDataFXPack::Name).Key();
                                              column("Deploy Target Icon", &AbilityDataFXPack::DeployTargetIcon);
                                              column("Presentation Time", &AbilityDataFXPack::PresentationTime);
                                              column("Pres Zoom Offset", &AbilityDataFXPack::PresentationZoomOffset);
                                              column("Pres Horizontal Offset",
                                                     &AbilityDataFXPack::PresentationHorizontalOffset);
                                              column("Screen Shake", &AbilityDataFXPack::ScreenShake);
                                              column("Screen Shake Point", &AbilityDataFXPack::ShakePoint);
                                              column("Screen Shake Size", &AbilityDataFXPack::ShakeSize);
                                              column("Core Cast FX", &AbilityDataFXPack::CoreCastFX);
                                              column("Ability Cast FX", &AbilityDataFXPack::AbilityCastFX);
                                              column("Hand Cast FX", &AbilityDataFXPack::HandCastFX);
                                              column("WeaponTrail01", &AbilityDataFXPack::WeaponTrail01);
                                              column("WeaponTrail02", &AbilityDataFXPack::WeaponTrail02);
                                              column("WeaponTrail03", &AbilityDataFXPack::WeaponTrail03);
                                              column("Cast Sound", &AbilityDataFXPack::CastSound);
                                              column("Execute Sound", &AbilityDataFXPack::ExecuteSound);
                                          },
                                          {.repeated = Repeated::Refuse}};
SheetTable<AbilityDataPayloadFXPack> s_payloads{"AbilityPayloadFXPacks",
                                                [](Columns<AbilityDataPayloadFXPack>& column) {
                                                    column("Name", &AbilityDataPayloadFXPack::Name).Key();
                                                    column("Persistent FX", &AbilityDataPayloadFXPack::PersistentFX);
                                                    column("Projectile", &AbilityDataPayloadFXPack::Projectile);
                                                    column("Projectile Hit FX", &AbilityDataPayloadFXPack::ProjectileHitFX);
                                                    column("Target FX", &AbilityDataPayloadFXPack::TargetFX);
                                                    column("Execute FX", &AbilityDataPayloadFXPack::ExecuteFX);
                                                    column("Soldier Hit FX", &AbilityDataPayloadFXPack::SoldierHitFX);
                                                    column("Buff Color", &AbilityDataPayloadFXPack::BuffColor);
                                                    column("Proj Launch Sound", &AbilityDataPayloadFXPack::ProjLaunchSound);
                                                    column("Proj Hit Sound", &AbilityDataPayloadFXPack::ProjHitSound);
                                                },
                                                {.repeated = Repeated::Refuse}};
SheetTable<BuffData> s_buffs{"AbilityBehaviorFXPacks",
                             [](Columns<BuffData>& column) {
                                 column("Name", &BuffData::Name).Key();
                                 column("Buff FX", &BuffData::BuffFxName);
                                 column("Buff Indicator Icon", &BuffData::BuffIndicatorIcon);
                                 column("Reflection FX", &BuffData::ReflectionFxName);
                             },
                             {.tab = "Buffs", .repeated = Repeated::Refuse}};
} // namespace

const AbilityDataFXPack& AbilityDataFXPack::GetAbilityDataFXPack(std::string_view name)
{
    if (const AbilityDataFXPack* pack = s_abilities.Find(name)) return *pack;
    LogWarning("AbilityFXPackData: Unable to find FX Pack for ability '{}'.", name);
    return kNoAbilityFX;
}

const AbilityDataPayloadFXPack& AbilityDataPayloadFXPack::GetAbilityDataPayloadFXPack(std::string_view name)
{
    if (const AbilityDataPayloadFXPack* pack = s_payloads.Find(name)) return *pack;
    LogWarning("AbilityPayloadFXPackData: Unable to find FX Pack for ability '{}'.", name);
    return kNoPayloadFX;
}

const BuffData& AbilityDataBehaviorFXPack::GetBuffFxData(std::string_view name)
{
    static const BuffData none;
    if (name.empty()) return none;
    if (const BuffData* data = s_buffs.Find(name)) return *data;
    LogWarning("AbilityDataBehaviorFXPack.GetBuffFxData: Unable to find data for: '{}'.", name);
    return none;
}

} // namespace kelmor
