#pragma once

#include "engine/Event.h"

namespace kelmor
{

// The armies whose active abilities are waiting. The player's abilities are shown one after another; the first in the queue is
// being shown.
//     AbilityQueue::Queue(army);                      casts at once if the queue is empty
//     AbilityQueue::OnStartComplete(army);            call exactly once for each cast, to start the next
class AbilityQueue
{
public:
    static void (*fire)(int armyId); // the minds set it: begins the ability

    // In some modes the player has to wait between two of them.
    static bool CanTrigger();
    static void Queue(int armyId);
    static void OnStartComplete(int armyId);
    static void Remove(int armyId); // when the army dies
    static bool IsQueued(int armyId);
    static bool IsEmpty();
    static void Reset();
};

// Triggers a hero's active ability, like a tap on the card: reserves the energy and queues the cast. Has no effect if the
// ability isn't ready.
void TriggerCommanderAbility(int armyId);
// Cancels an ability that can't begin. Returns the energy and starts the next one.
void AbortActiveAbility(int armyId);

} // namespace kelmor
