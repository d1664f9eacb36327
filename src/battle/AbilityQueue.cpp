#include "battle/AbilityQueue.h"

#include "battle/Battle.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Log.h"

#include <algorithm>
#include <vector>

namespace kelmor
{
namespace
{
struct State
{
    std::vector<int> queue;
    float lastTrigger = 0; // of the battle's clock; 0: none yet
};
Session<State> s;
const BattleWork s_work{BattleStep::Commands, nullptr, &AbilityQueue::Reset, &AbilityQueue::Reset};

void FireFirst()
{
    if (!s->queue.empty() && AbilityQueue::fire) AbilityQueue::fire(s->queue.front());
}
} // namespace

void (*AbilityQueue::fire)(int) = nullptr;

bool AbilityQueue::CanTrigger()
{
    const BattleModeRow* mode = Battle::Current().mode;
    if (!mode || !mode->castPause || s->lastTrigger <= 0) return true;
    return CombatTimebase::TotalTime() - s->lastTrigger > Configuration().GetFloat(mode->castPause, 0);
}

void AbilityQueue::Queue(int armyId)
{
    if (IsQueued(armyId))
        return LogWarning("Attempt to add army to Ability queue that contains the same army. (Army {})", armyId);
    s->lastTrigger = CombatTimebase::TotalTime();
    s->queue.push_back(armyId);
    if (s->queue.size() == 1) FireFirst();
}

void AbilityQueue::OnStartComplete(int armyId)
{
    if (s->queue.empty() || Battle::Current().isReplay) return;
    if (s->queue.front() != armyId)
        return LogError("OnActiveAbilityStartComplete called for an ability not at the head of the queue.");
    s->queue.erase(s->queue.begin());
    FireFirst();
}

void AbilityQueue::Remove(int armyId)
{
    const auto found = std::ranges::find(s->queue, armyId);
    if (found == s->queue.end()) return;
    const bool wasFirst = found == s->queue.begin();
    s->queue.erase(found);
    if (wasFirst) FireFirst();
}

bool AbilityQueue::IsQueued(int armyId) { return std::ranges::find(s->queue, armyId) != s->queue.end(); }
bool AbilityQueue::IsEmpty() { return s->queue.empty(); }
void AbilityQueue::Reset() { *s = {}; }

} // namespace kelmor
