#include "battle/flow/BattleMgr.h"

#include "battle/Battle.h"
#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/CombatTimebase.h"
#include "battle/Modes.h"
#include "battle/ai/ArmyAI.h"
#include "battle/flow/CombatMgr.h"
#include "battle/flow/OwnRules.h"
#include "config/Configurations.h"
#include "config/Session.h"

#include <algorithm>
#include <optional>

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
    float progress = 0;
    std::optional<std::vector<int>> bosses; // the bosses at the beginning; later ones don't count
};
Session<State> s;

void Finish(CombatResult result)
{
    const int fallen = Battlefield::CountFighters(TEAM_FRIEND, false);
    s->isComplete = true;
    s->result = result;
    if (!Battle::Current().rules) s->score = result != CombatResult_Victory ? 0 : fallen == 0 ? 90 : fallen == 1 ? 70 : 40;
    for (ArmyAI* mind : std::vector(CombatObjMgr::GetAllAIs()))
        if (mind->MyArmy && mind->MyArmy->IsAlive())
            (mind->MyArmy->ICO_Team == TEAM_FRIEND) == (result == CombatResult_Victory) ? mind->Victory() : mind->Retreat();
}

// More armies standing win; in the arena and the like, fewer fallen ones. Equal is lost.
bool WinsByTime()
{
    const BattleModeRow& mode = *Battle::Current().mode;
    if (mode.end == EndRule::DeadCount)
        return Battlefield::CountFighters(TEAM_FRIEND, false) < Battlefield::CountFighters(TEAM_ENEMY, false);
    return !mode.losesByTime && Battlefield::CountFighters(TEAM_FRIEND, true) > Battlefield::CountFighters(TEAM_ENEMY, true);
}

std::vector<Army*> Bosses()
{
    std::vector<Army*> bosses = CombatObjMgr::GetAllArmies();
    std::erase_if(bosses, [](const Army* army) { return !army->IsBoss || !army->IsAlive() || army->ICO_Team == TEAM_FRIEND; });
    return bosses;
}

// Shows the bosses' remaining health on the screen. False: all are dead.
bool HaveBosses()
{
    if (!s->bosses) {
        s->bosses.emplace();
        for (const Army* boss : Bosses()) s->bosses->push_back(boss->ICO_Id);
    }
    float left = 0, most = 0;
    for (const int id : *s->bosses)
        if (const Army* boss = CombatObjMgr::GetArmy(id)) {
            left += static_cast<float>(boss->Health());
            most += static_cast<float>(boss->ICO_Stats.MaxHp());
        }
    if (most > 0) CombatMgr::Instance().onProgressUpdate(std::clamp(left / most, 0.0f, 1.0f), left);
    return left > 0;
}
} // namespace

void BattleMgr::Begin() { *s = {}; }
float BattleMgr::Progress() { return s->progress; }

static OwnRules::Standing Ask(OwnRules& rules)
{
    const OwnRules::Standing now = rules.Update(CombatTimebase::DeltaTime());
    s->progress = now.progress;
    s->score = now.score;
    CombatMgr::Instance().onProgressUpdate(now.progress, now.value);
    return now;
}
void BattleMgr::Watch()
{
    if (const auto rules = Battle::Current().rules) Ask(*rules);
}
bool BattleMgr::IsComplete() { return s->isComplete; }
CombatResult BattleMgr::Result() { return s->result; }
int BattleMgr::Score() { return s->score; }
// In battles with special rules the player keeps the progress after leaving.
void BattleMgr::SetRetreat()
{
    if (Battle::Current().mode->end == EndRule::Never) return;
    const auto rules = Battle::Current().rules;
    if (rules && !s->isComplete) rules->Retreat();
    Finish(rules ? CombatResult_Defeat : CombatResult_Retreat);
}

void BattleMgr::Update(bool isTimeOut)
{
    const EndRule rule = Battle::Current().mode->end;
    if (s->isComplete || rule == EndRule::Never) return;
    if (const auto rules = Battle::Current().rules) {
        const OwnRules::Standing now = Ask(*rules);
        if (now.result != CombatResult_Unknown) Finish(now.result);
        return;
    }
    const bool isBossFight = rule == EndRule::Boss;
    const bool enemiesLive = isBossFight ? HaveBosses() : Battlefield::HasEnemies(TEAM_FRIEND);
    const bool friendsLive = Battlefield::HasEnemies(TEAM_ENEMY);
    if (!enemiesLive)
        Finish(friendsLive || isBossFight || !kFailWhenAllDie ? CombatResult_Victory : CombatResult_Defeat);
    else if (!friendsLive)
        Finish(CombatResult_Defeat);
    else if (isTimeOut)
        Finish(!isBossFight && WinsByTime() ? CombatResult_Victory : CombatResult_Defeat);
}

std::vector<Army*> BattleMgr::needShowHeroes()
{
    return Battle::Current().mode->bossesHaveBars ? Bosses() : std::vector<Army*>();
}

} // namespace kelmor
