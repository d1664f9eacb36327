#pragma once

#include <string>
#include <string_view>

namespace kelmor
{

class IAbilityStats;

// Texts about abilities, whose numbers are those that the battle uses:
//     Deals {Behavior!DoorSlamDamage!Add Value} damage and stuns for {Behavior!DoorSlamStun!Buff Duration} seconds.
//     Costs {Ability!DoorSlam!Energy Cost}, {StatMod!DoorSlamDamage!Output Value!Index!0} of it by his power.
// In braces: the kind of row, its name, one of its fields, and perhaps what changes this value and all behind it: "Next Level",
// "Index" with the place of a stat modifier, "Multiply" with a whole number. What can't be found reads "InvalidArgument".
struct AbilityLocalizationParser
{
    // Empty for an empty key, and where the text needs an army's stats and has none.
    static std::string LocalizeAbilityData(std::string_view key, int level, const IAbilityStats* stats = nullptr,
                                           float troopFactor = 1);
};

} // namespace kelmor
