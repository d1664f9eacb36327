#pragma once

#include "proto/shared.pb.h"

namespace kelmor
{

// Plays a side: the active abilities strictly in the line-up's order, each army waiting for its turn. Always the enemy's, and
// the player's while he lets the battle run by itself.
class EnemyBot
{
public:
    static void EnableCombat(proto::Team team, bool isEnabled);
    static void StartCombat();
    static void StopCombat();

    static void Update();
    static void Reset();
};

} // namespace kelmor
