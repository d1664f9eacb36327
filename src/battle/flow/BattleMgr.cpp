#include "battle/flow/BattleMgr.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "config/Configurations.h"
#include "config/Session.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<bool> kFailWhenAllDie{"CombatFailWhenAllDie", true};

struct State
{
    bool isComplete = false;
    CombatResult result = CombatResult_Unknown;
    int score = 0;
};
Session<State> s;

int CountOf(Team team, bool isAlive)
{
    return static_cast<int>(std::ranges::count_if(CombatObjMgr::GetFighters(), [=](const ICombatObject* fighter) {
        return fighter->ICO_Team == team && fighter->ICO_IsAlive() == isAlive;
    }));
}

void Finish(CombatResult result)
{
    const int fallen = CountOf(TEAM_FRIEND, false);
    *s = {true, result, result != CombatResult_Victory ? 0 : fallen == 0 ? 90 : fallen == 1 ? 70 : 40};
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->MyArmy && mind->MyArmy->IsAlive())
            (mind->MyArmy->ICO_Team == TEAM_FRIEND) == (result == CombatResult_Victory) ? mind->Victory() : mind->Retreat();
}

// More armies standing win; in the arena and the like, fewer fallen ones. Equal is lost.
bool WinsByTime()
{
    const BattleModeRow& mode = *Battle::Current().mode;
    if (mode.end == EndRule::DeadCount) return CountOf(TEAM_FRIEND, false) < CountOf(TEAM_ENEMY, false);
    return !mode.losesByTime && CountOf(TEAM_FRIEND, true) > CountOf(TEAM_ENEMY, true);
}
} // namespace

void BattleMgr::Begin() { *s = {}; }
bool BattleMgr::IsComplete() { return s->isComplete; }
CombatResult BattleMgr::Result() { return s->result; }
int BattleMgr::Score() { return s->score; }
void BattleMgr::SetRetreat() { Finish(CombatResult_Retreat); }

void BattleMgr::Update(bool isTimeOut)
{
    if (s->isComplete || Battle::Current().mode->end == EndRule::Never) return;
    const bool enemiesLive = Battlefield::HasEnemies(TEAM_FRIEND), friendsLive = Battlefield::HasEnemies(TEAM_ENEMY);
    if (!enemiesLive)
        Finish(friendsLive || !kFailWhenAllDie ? CombatResult_Victory : CombatResult_Defeat);
    else if (!friendsLive)
        Finish(CombatResult_Defeat);
    else if (isTimeOut)
        Finish(WinsByTime() ? CombatResult_Victory : CombatResult_Defeat);
}

} // namespace kelmor
