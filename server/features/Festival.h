#pragma once

#include "proto/event.pb.h"
#include "server/Loot.h"
#include "server/Player.h"

#include <optional>

namespace kelmor::practice
{

std::optional<SpecialEvent> FestivalFor(const Player& player); // none: no festival, or the ground is still locked
// Adds the festival's currency for one victory or sweep in the campaign, if there was a festival at that time.
void RollLanterns(const Player& player, int at, Loot& loot);

} // namespace kelmor::practice
