#include "battle/AbilityQueue.h"

#include "config/Session.h"
#include "engine/Log.h"

#include <algorithm>
#include <vector>

namespace kelmor
{
namespace
{
Session<std::vector<int>> s_queue;

void FireFirst()
{
    if (!s_queue->empty() && AbilityQueue::fire) AbilityQueue::fire(s_queue->front());
}
} // namespace

void (*AbilityQueue::fire)(int) = nullptr;

void AbilityQueue::Queue(int armyId)
{
    if (IsQueued(armyId))
        return LogWarning("Attempt to add army to Ability queue that contains the same army. (Army {})", armyId);
    s_queue->push_back(armyId);
    if (s_queue->size() == 1) FireFirst();
}

void AbilityQueue::OnStartComplete(int armyId)
{
    if (s_queue->empty()) return;
    if (s_queue->front() != armyId)
        return LogError("OnActiveAbilityStartComplete called for an ability not at the head of the queue.");
    s_queue->erase(s_queue->begin());
    FireFirst();
}

void AbilityQueue::Remove(int armyId)
{
    const auto found = std::ranges::find(*s_queue, armyId);
    if (found == s_queue->end()) return;
    const bool wasFirst = found == s_queue->begin();
    s_queue->erase(found);
    if (wasFirst) FireFirst();
}

bool AbilityQueue::IsQueued(int armyId) { return std::ranges::find(*s_queue, armyId) != s_queue->end(); }
bool AbilityQueue::IsEmpty() { return s_queue->empty(); }
void AbilityQueue::Reset() { s_queue->clear(); }

} // namespace kelmor
