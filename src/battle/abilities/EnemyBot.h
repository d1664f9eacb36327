#pragma once

#include "proto/shared.pb.h"

namespace kelmor
{

// A tap on a hero's card, by the player or by whoever plays for a side: keeps the energy for his active ability and lets it
// begin, the player's one after the other. Nothing happens if it isn't ready.
void TriggerCommanderAbility(int armyId);
// It can't begin, after all: the energy comes back, and it's the next one's turn.
void AbortActiveAbility(int armyId);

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
