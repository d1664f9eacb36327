#include "battle/abilities/EnemyBot.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/EnergyMgr.h"
#include "battle/abilities/Ability.h"
#include "battle/abilities/AbilityQueue.h"
#include "config/Session.h"
#include "engine/Find.h"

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

void Play(Side& side)
{
    if (side.team == TEAM_ENEMY && (CombatTimebase::CombatPaused() || !AbilityQueue::IsEmpty())) return;
    if (!AbilityQueue::CanTrigger()) return;
    for (ICombatObject* fighter : CombatObjMgr::GetFighters()) {
        if (fighter->ICO_Team != side.team || Contains(side.fired, fighter->ICO_Id)) continue;
        const Ability* ability = fighter->ICO_ActiveAbility();
        if (ability && !fighter->ICO_IsActiveAbilityOff() && fighter->ICO_Stats.CurrentHp() >= 1) {
            if (!ability->CanBegin()) return; // the following heroes wait for this one
            TriggerCommanderAbility(fighter->ICO_Id);
            side.fired.push_back(fighter->ICO_Id);
            return;
        }
    }
    side.fired.clear();
}
} // namespace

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
