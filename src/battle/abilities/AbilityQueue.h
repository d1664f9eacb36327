#pragma once

#include "engine/Event.h"

namespace kelmor
{

// Whose active ability is next, by id. The player's are shown one after the other; the head is the one that is being shown.
//     AbilityQueue::Queue(army);                      fires at once if nobody is before him
//     AbilityQueue::OnStartComplete(army);            exactly once for each that was fired: the next one's turn
class AbilityQueue
{
public:
    static void (*fire)(int armyId); // the minds set it: begins the ability

    // In some modes the player has to wait between two of them.
    static bool CanTrigger();
    static void Queue(int armyId);
    static void OnStartComplete(int armyId);
    static void Remove(int armyId); // he has fallen
    static bool IsQueued(int armyId);
    static bool IsEmpty();
    static void Reset();
};

// A tap on a hero's card, by the player or by whoever plays for a side: keeps the energy for his active ability and lets it
// begin, the player's one after the other. Nothing happens if it isn't ready.
void TriggerCommanderAbility(int armyId);
// It can't begin, after all: the energy comes back, and it's the next one's turn.
void AbortActiveAbility(int armyId);

} // namespace kelmor
