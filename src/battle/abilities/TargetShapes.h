#pragma once

#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

// How a payload finds its targets: one row for each AbilityTargetShape.
struct TargetShape
{
    void (*pick)(AbilityPayload&, Targets&) = nullptr; // fills the caller's list
    Vec3 (*aim)(const AbilityPayload&) = nullptr;      // where it works
    Vec3 (*direction)(const AbilityPayload&) = nullptr;
    void (*begin)(AbilityPayload&) = nullptr; // for those that move
};
const TargetShape& ShapeOf(const AbilityPayload& payload);

// All that the payload may strike, in the battle's order.
void GetPotentialTargets(const AbilityPayload& payload, std::vector<ICombatObject*>& pool);

} // namespace kelmor
