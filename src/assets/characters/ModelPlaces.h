#pragma once

#include "config/SceneTools.h"

#include <fmt/format.h>

// Where effects stand on a model: places of its own, named "ACH_…". What it lacks is at its feet.
//     PlayEffect(look.CoreCastFX, PlaceOn(model, kCoreCast));
namespace kelmor
{

inline constexpr const char *kCoreCast = "ACH_CoreCast", *kAbilityCast = "ACH_AbilityCast01";

inline Object& PlaceOn(Object& model, const char* name)
{
    Object* place = KUtility::FindChild(model, name);
    return place ? *place : model;
}

// With what he casts: up to five.
inline std::vector<Object*> HandsOf(Object& model)
{
    std::vector<Object*> hands;
    for (int hand = 1; hand <= 5; ++hand)
        if (Object* place = KUtility::FindChild(model, fmt::format("ACH_Cast{:02}", hand))) hands.push_back(place);
    if (hands.empty()) hands.push_back(&model);
    return hands;
}

} // namespace kelmor
