#include "battle/abilities/AbilityQueue.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/abilities/Ability.h"
#include "config/Configurations.h"
#include "config/Session.h"
#include "engine/Find.h"
#include "engine/Log.h"

#include <algorithm>
#include <vector>

namespace kelmor
{
using namespace proto;

namespace
{
struct State
{
    std::vector<int> queue;
    float lastTrigger = 0; // time of the battle; 0: none yet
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

bool AbilityQueue::IsQueued(int armyId) { return Contains(s->queue, armyId); }
bool AbilityQueue::IsEmpty() { return s->queue.empty(); }
void AbilityQueue::Reset() { *s = {}; }

void TriggerCommanderAbility(int armyId)
{
    ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(armyId);
    if (!fighter) return LogWarning("Attempt to fire active ability with null AI (Army {})", armyId);
    if (!fighter->ICO_IsAlive())
        return LogError("Attempt to fire ability when owning army {} is dead.  Ability Fire ignored.", armyId);
    Ability* ability = fighter->ICO_ActiveAbility();
    if (!ability) return;
    if (!ability->IsReady() || AbilityQueue::IsQueued(armyId))
        return LogWarning("Attempt to fire ability which is not ready: {}", ability->Data().Name);
    if (fighter->ICO_Team == TEAM_FRIEND && !AbilityQueue::CanTrigger()) return;
    ability->ReserveEnergyCost();
    if (fighter->ICO_Team == TEAM_FRIEND)
        AbilityQueue::Queue(armyId);
    else if (AbilityQueue::fire)
        AbilityQueue::fire(armyId);
}

void AbortActiveAbility(int armyId)
{
    ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(armyId);
    Ability* ability = fighter ? fighter->ICO_ActiveAbility() : nullptr;
    if (!ability) return;
    ability->Cancel();
    AbilityQueue::Remove(armyId);
    CombatObjMgr::onNews()({.army = armyId, .what = CombatNews::AbilityAborted, .ability = ability->Data().Name});
}

} // namespace kelmor
