#pragma once

#include "battle/abilities/AbilityPayload.h"

namespace kelmor
{

// How a payload finds its targets: one row for each AbilityTargetShape.
struct TargetShape
{
    void (*pick)(AbilityPayload&, Targets&) = nullptr; // fills the caller's list
    Vec3 (*aim)(const AbilityPayload&) = nullptr;      // the centre of its effect
    Vec3 (*direction)(const AbilityPayload&) = nullptr;
    void (*begin)(AbilityPayload&) = nullptr; // for shapes that move; otherwise null
};
const TargetShape& ShapeOf(const AbilityPayload& payload);

// All fighters that the payload can hit, in the battle's order.
void GetPotentialTargets(const AbilityPayload& payload, std::vector<ICombatObject*>& pool);

} // namespace kelmor
