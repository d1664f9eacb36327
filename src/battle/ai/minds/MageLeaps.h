#pragma once

#include "config/Session.h"
#include "engine/Vector.h"

#include <functional>
#include <optional>
#include <vector>

namespace kelmor
{

// For dungeons with a teleporting mage. The dungeon sets the places before the battle and is informed of each jump.
//     *MageLeaps::s_current = {.TeleportLocations = places, .durationMin = 5, .durationMax = 8};
struct MageLeaps
{
    std::vector<Vec3> TeleportLocations;
    int durationMin = 0, durationMax = 0;               // seconds between two leaps, the last one excluded
    std::function<void(int)> SetCurrentLocationIndex{}; // called before the mage appears there
    std::function<void()> TeleportComplete{};
    static Session<std::optional<MageLeaps>> s_current;
};

} // namespace kelmor
