#pragma once

#include "engine/Vector.h"

namespace kelmor
{

class UIAmount;
struct BattlePlan;

// Shows what a battle costs: its price and, if it also takes a ticket, both side by side. Null: nothing.
//     ShowBattlePrice(Battle::Current().plan.get(), *costValue, *ticketValue, {0, -394, 0}, {-80, 0, 0});
// `aside`: how far the price is from the middle; the ticket is as far on the other side.
void ShowBattlePrice(const BattlePlan* plan, UIAmount& cost, UIAmount& ticket, const Vec3& middle, const Vec3& aside);

} // namespace kelmor
