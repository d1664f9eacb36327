#include "battle/Plan.h"

#include "collection/heroes/HeroMgr.h"
#include "collection/towers/TowerMgr.h"
#include "config/Session.h"
#include "core/Ask.h"
#include "core/BattleProgressContextLock.h"
#include "core/Lessons.h"
#include "core/Nodes.h"
#include "engine/Log.h"
#include "player/Player.h"

namespace kelmor
{
namespace
{
struct Asked
{
    std::shared_ptr<const BattlePlan> plan;
    ContextNodeType from{}; // where the player was
};
Session<Asked> s_asked;

bool MayAsk(const BattlePlan& plan)
{
    // In other modes the place may have opened again since the plan was made.
    if (const Text why = plan.gone ? plan.WhyGone() : Text(); !why.IsEmpty()) {
        Toast(why, MessageType::Warning);
        return false;
    }
    if (!plan.send || (plan.check && !plan.check()) || (plan.cost && !Afford(plan.cost()))) return false;
    if (!BattleProgressContextLock::IsLocked()) return true;
    LogWarning("ERROR/IN_BATTLE_REPEAT_REQUIRE");
    return false;
}

bool Ask(const BattlePlan& plan, std::string_view commander)
{
    const auto asked = std::make_shared<const BattlePlan>(plan); // a copy, because `plan` may belong to the running battle
    *s_asked = {asked, ClientContext::Instance().GetStackTopType()};
    Lessons::Trigger(TutorialEventTrigger::EditTeamConfirm);
    asked->send(commander);
    return true;
}
} // namespace

std::optional<proto::MemHero> BattlePlan::Hero(std::string_view id) const
{
    if (heroes) {
        for (proto::MemHero& lent : heroes())
            if (lent.id == id) return std::move(lent);
        return {};
    }
    const HeroMgr::Entry own = Me().Get<HeroMgr>().Find(id);
    return own ? std::optional(own->info) : std::nullopt;
}

std::optional<proto::TowerBlueprint> BattlePlan::Tower(std::string_view uid) const
{
    if (towers) {
        for (proto::TowerBlueprint& lent : towers())
            if (kelmor::Tower::GetUid(lent.type, lent.donateOwner) == uid) return std::move(lent);
        return {};
    }
    const TowerMgr::Entry own = Me().Get<TowerMgr>().Find(uid);
    return own ? std::optional(own->info) : std::nullopt;
}

bool StartBattle(const BattlePlan& plan, TeamBaseInfo team)
{
    std::erase_if(team.heroes, [&](const TeamHeroInfo& hero) { return plan.Bars(UnitKind::Hero, hero.HeroId); });
    if (plan.Bars(UnitKind::Troop, team.troopId)) team.troopId.clear();
    if (static_cast<int>(team.heroes.size()) < std::max(plan.least, 1)) {
        Notice("TEAM/TOO_FEW", plan.ifEmpty, {.yes = "OKAY"});
        return false;
    }
    if (!MayAsk(plan)) return false;
    BattleProgressContextLock::SetLock(true);
    Me().Get<HeroMgr>().UpdateBattleTeams(plan.team, team, true, plan.secondary);
    return Ask(plan, team.teamCmdHeroId);
}

bool StartBattle(const BattlePlan& plan)
{
    if (!MayAsk(plan)) return false;
    BattleProgressContextLock::SetLock(true);
    const BattleTeamSettings* team = Me().Get<HeroMgr>().FindTeam(plan.team, plan.secondary);
    return Ask(plan, team ? team->teamCmdHeroId : std::string());
}

std::shared_ptr<const BattlePlan> AskedPlan(proto::BattleMode mode)
{
    return s_asked->plan && s_asked->plan->mode == mode ? s_asked->plan : nullptr;
}

bool HasLeftSinceHeAsked(proto::BattleMode mode)
{
    return AskedPlan(mode) && ClientContext::Instance().GetStackTopType() != s_asked->from;
}

} // namespace kelmor
