#pragma once

#include "proto/shared.pb.h"

namespace kelmor
{

// Casts the active abilities of a side automatically, strictly in the order of the line-up. Used for the enemy, and for the
// player's side in automatic battles.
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
