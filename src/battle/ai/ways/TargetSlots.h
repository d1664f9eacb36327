#pragma once

#include "battle/Battlefield.h"
#include "engine/Vector.h"

#include <array>
#include <cstddef>

namespace kelmor
{

// Eight places around an army for melee attackers. They don't rotate with the army: 1 is ahead in its side's marching
// direction, 2 right, 3 behind, 4 left, 5 to 8 between them. 0 is the army's own position, for ranged attackers. Two armies
// that attack each other from the same number are already in the right place.
//     const Vec3 place = enemy.Position() + TargetSlots::GetOffset(enemy.MyArmy->ICO_Team, slot);
struct TargetSlots
{
    static constexpr int TotalSlots = 8;
    static constexpr std::array PrimarySlots{1, 2, 3, 4}, SecondarySlots{5, 6, 7, 8};

    static Vec3 GetOffset(proto::Team team, int slot)
    {
        constexpr float kSlotDistance = 7.2f, kAslant = kSlotDistance * 0.70710678f;
        constexpr std::array<std::array<float, 2>, TotalSlots + 1> kPlaces{{{0, 0},
                                                                            {kSlotDistance, 0},
                                                                            {0, kSlotDistance},
                                                                            {-kSlotDistance, 0},
                                                                            {0, -kSlotDistance},
                                                                            {kAslant, kAslant},
                                                                            {-kAslant, kAslant},
                                                                            {-kAslant, -kAslant},
                                                                            {kAslant, -kAslant}}}; // ahead, to the right
        if (slot < 1 || slot > TotalSlots) return Vec3(0);
        const Vec3 ahead = Battlefield::GetMarchDirection(team), right(ahead.z, 0, -ahead.x);
        const auto& [along, aside] = kPlaces[static_cast<std::size_t>(slot)];
        return ahead * along + right * aside;
    }

    // Counts as so much further away.
    static constexpr float DistancePad(int slot) { return slot <= 1 ? 0.0f : slot <= 3 ? 2.0f : 4.0f; }
};

} // namespace kelmor
