#include "battle/Plan.h"

#include "collection/heroes/HeroMgr.h"
#include "core/Ask.h"
#include "core/BattleProgressContextLock.h"
#include "core/Lessons.h"
#include "engine/Log.h"
#include "player/PlayerMgr.h"

namespace kelmor
{
namespace
{
bool MayAsk(const BattlePlan& plan)
{
    if (!plan.send || (plan.check && !plan.check())) return false;
    if (!BattleProgressContextLock::IsLocked()) return true;
    LogWarning("ERROR/IN_BATTLE_REPEAT_REQUIRE");
    return false;
}

bool Ask(const BattlePlan& plan, std::string_view commander)
{
    Lessons::Trigger(TutorialEventTrigger::EditTeamConfirm);
    plan.send(commander);
    return true;
}
} // namespace

bool StartBattle(const BattlePlan& plan, TeamBaseInfo team)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player) return false;
    if (plan.mayFight) std::erase_if(team.heroes, std::not_fn(plan.mayFight));
    if (team.heroes.empty()) {
        Notice("ERROR/EXCEPTION_TITLE", plan.ifEmpty, {.yes = "OKAY"});
        return false;
    }
    if (!MayAsk(plan)) return false;
    BattleProgressContextLock::SetLock(true);
    player->Get<HeroMgr>().UpdateBattleTeams(plan.team, team, true, plan.secondary);
    return Ask(plan, team.teamCmdHeroId);
}

bool StartBattle(const BattlePlan& plan)
{
    Player* player = PlayerMgr::GetLocalPlayer();
    if (!player || !MayAsk(plan)) return false;
    BattleProgressContextLock::SetLock(true);
    const BattleTeamSettings* team = player->Get<HeroMgr>().FindTeam(plan.team, plan.secondary);
    return Ask(plan, team ? team->teamCmdHeroId : std::string());
}

} // namespace kelmor
