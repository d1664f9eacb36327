#pragma once

#include "config/Session.h"
#include "engine/Vector.h"

#include <functional>
#include <optional>
#include <vector>

namespace kelmor
{

// A dungeon whose mage leaps from place to place. It says so before the battle, and hears where he will be next.
//     *MageLeaps::s_current = {.TeleportLocations = places, .durationMin = 5, .durationMax = 8};
struct MageLeaps
{
    std::vector<Vec3> TeleportLocations;
    int durationMin = 0, durationMax = 0;               // seconds between two leaps, the last one excluded
    std::function<void(int)> SetCurrentLocationIndex{}; // he is about to go there
    std::function<void()> TeleportComplete{};
    static Session<std::optional<MageLeaps>> s_current;
};

} // namespace kelmor
