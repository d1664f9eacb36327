#pragma once

#include "config/SceneTools.h"

#include <fmt/format.h>

// Points on a model where effects are attached. They are objects named "ACH_…". If a model lacks one, the effect is at its
// feet.
//     PlayEffect(look.CoreCastFX, PlaceOn(model, kCoreCast));
namespace kelmor
{

inline constexpr const char *kCoreCast = "ACH_CoreCast", *kAbilityCast = "ACH_AbilityCast01", *kTarget = "ACH_Target";

inline Object& PlaceOn(Object& model, const char* name)
{
    Object* place = KUtility::FindChild(model, name);
    return place ? *place : model;
}

// The places from which spells are cast, up to five. Without any, the model itself.
inline std::vector<Object*> HandsOf(Object& model)
{
    std::vector<Object*> hands;
    for (int hand = 1; hand <= 5; ++hand)
        if (Object* place = KUtility::FindChild(model, fmt::format("ACH_Cast{:02}", hand))) hands.push_back(place);
    if (hands.empty()) hands.push_back(&model);
    return hands;
}

} // namespace kelmor
