#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

class IAbilityStats;

// Fills in texts about abilities with the numbers that battles use:
//     Deals {Behavior!DoorSlamDamage!Add Value} damage and stuns for {Behavior!DoorSlamStun!Buff Duration} seconds.
//     Costs {Ability!DoorSlam!Energy Cost}, {StatMod!DoorSlamDamage!Output Value!Index!0} of it by the hero's power.
// Braces contain the kind of row, its name and a field. Options change this value and all that follow: "Next Level", "Index"
// with the index of a stat modifier, "Multiply" with a whole number. If something isn't found, "InvalidArgument" is shown.
struct AbilityLocalizationParser
{
    // Returns an empty text if the key is empty, or if the text needs an army's stats and there are none. troopFactor: see
    // TroopOverrideMgr::BondFactor; it doesn't count for damage.
    static std::string LocalizeAbilityData(std::string_view key, int level, const IAbilityStats* stats = nullptr,
                                           float troopFactor = 1);
};

} // namespace kelmor
