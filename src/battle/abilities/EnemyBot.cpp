#include "battle/abilities/EnemyBot.h"

#include "battle/AbilityQueue.h"
#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/EnergyMgr.h"
#include "battle/abilities/Ability.h"
#include "config/Session.h"
#include "engine/Log.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
struct Side
{
    Team team;
    bool isEnabled;
    std::vector<int> fired{}; // in this round
};
struct State
{
    bool isRunning = false;
    Side sides[2]{{TEAM_ENEMY, true}, {TEAM_FRIEND, false}};
};
Session<State> s;
const BattleWork s_work{BattleStep::Bots, &EnemyBot::Update, &EnemyBot::Reset};

bool CanCast(const ICombatObject& fighter, const Ability& ability)
{
    const ArmyStats& stats = fighter.ICO_Stats;
    return ability.IsReady() && !stats.IsStunned() && !stats.IsSlienced() &&
           (ability.AiHasTarget || !ability.Data().RequiresTarget);
}

void Play(Side& side)
{
    if (side.team == TEAM_ENEMY && (CombatTimebase::CombatPaused() || !AbilityQueue::IsEmpty())) return;
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        if (fighter->ICO_Team != side.team || std::ranges::find(side.fired, fighter->ICO_Id) != side.fired.end()) continue;
        const Ability* ability = fighter->ICO_ActiveAbility();
        if (ability && !fighter->ICO_IsActiveAbilityOff() && fighter->ICO_Stats.CurrentHp() >= 1) {
            if (!CanCast(*fighter, *ability)) return; // the others wait for him
            TriggerCommanderAbility(fighter->ICO_Id);
            side.fired.push_back(fighter->ICO_Id);
            return;
        }
    }
    side.fired.clear();
}
} // namespace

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

void EnemyBot::EnableCombat(Team team, bool isEnabled)
{
    for (Side& side : s->sides)
        if (side.team == team) side = {team, isEnabled};
}
void EnemyBot::StartCombat()
{
    for (Side& side : s->sides) side.fired.clear();
    s->isRunning = true;
}
void EnemyBot::StopCombat() { s->isRunning = false; }

void EnemyBot::Update()
{
    if (!s->isRunning || Battle::Current().isReplay) return;
    for (Side& side : s->sides)
        if (side.isEnabled) Play(side);
}

void EnemyBot::Reset() { *s = {}; }

} // namespace kelmor
