#pragma once

#include "collection/abilities/AbilityData.h"
#include "ui/stage/Stage.h"

namespace kelmor
{

// Makes a character on a stage cast an ability with its effects and sounds.
//     .model = Performing({.name = tower.model}, tower.specialSkill.name)
inline StageWish Performing(StageWish who, std::string_view ability)
{
    const AbilityDataFXPack& look = *AbilityData::GetAbilityData(ability).FXPack;
    for (const std::string* effect : {&look.CoreCastFX, &look.AbilityCastFX, &look.HandCastFX})
        if (who.effect.empty()) who.effect = *effect;
    who.sound = look.CastSound.empty() ? look.ExecuteSound : look.CastSound;
    return who;
}

} // namespace kelmor
