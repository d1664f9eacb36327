#include "battle/NextFight.h"

#include "battle/Battle.h"
#include "battle/Plan.h"
#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/Teams.h"
#include "config/Session.h"
#include "config/TextMap.h"

namespace kelmor
{
using namespace proto;

namespace
{
struct ChosenTeam
{
    TeamBaseInfo team;
    Deadline until;
};
struct ChosenAwakening
{
    std::string before, type;
};
struct Choices
{
    TextMap<ChosenTeam> teams;
    BattleMode mode{};                   // of the awakenings
    TextMap<ChosenAwakening> awakenings; // by hero
};
Session<Choices> s;

std::string KeyOf(const BattlePlan& plan) { return BattleTeams::ToTeamKey(plan.team, plan.secondary); }

void EnterMode(BattleMode mode)
{
    if (std::exchange(s->mode, mode) != mode) s->awakenings.clear();
}
} // namespace

void NextFight::KeepTeam(const BattlePlan& plan, TeamBaseInfo team)
{
    if (team.heroes.empty())
        s->teams.erase(KeyOf(plan));
    else if (plan.team != BattleTeam_None)
        s->teams[KeyOf(plan)] = {std::move(team), plan.until};
}

const TeamBaseInfo* NextFight::TeamFor(const BattlePlan& plan)
{
    const auto known = s->teams.find(KeyOf(plan));
    return known == s->teams.end() || known->second.until.HasPassed() ? nullptr : &known->second.team;
}

void NextFight::KeepAwakening(BattleMode mode, const MemHero& hero, const std::string& type)
{
    EnterMode(mode);
    const auto [chosen, isNew] = s->awakenings.try_emplace(std::string(hero.id), SelectedAwakening(hero));
    chosen->second.type = type;
}

void NextFight::Awaken(BattleMode mode, MemHero& hero)
{
    EnterMode(mode);
    const auto chosen = s->awakenings.find(hero.id);
    if (chosen == s->awakenings.end()) return;
    if (SelectedAwakening(hero) == chosen->second.before)
        hero.awakening.Make().selected = chosen->second.type;
    else
        s->awakenings.erase(chosen); // selected on the hero's page meanwhile
}

void NextFight::Begins(const Battle& battle)
{
    s->awakenings.clear();
    if (battle.plan) s->teams.erase(KeyOf(*battle.plan));
}

} // namespace kelmor
