#pragma once

#include "proto/collection.pb.h"

#include <string>

namespace kelmor
{

struct Battle;
struct BattlePlan;
struct TeamBaseInfo;

// What the player has chosen for a fight that hasn't begun: the team, and awakenings that differ from those of the heroes'
// pages. It is kept while the player goes back, for example to look at the enemy or to exchange a hero, and ends with the
// session.
//     NextFight::KeepTeam(plan, team);                               with each change on the page of the team
//     if (const TeamBaseInfo* team = NextFight::TeamFor(plan)) ...   the player opens it again
class NextFight
{
public:
    // One team for each kind of battle team, until a fight with it begins or the place closes. An empty team isn't kept.
    static void KeepTeam(const BattlePlan& plan, TeamBaseInfo team);
    static const TeamBaseInfo* TeamFor(const BattlePlan& plan); // null: the player hasn't chosen any

    // Until any fight begins, the player enters another mode, or selects another awakening on the hero's page.
    static void KeepAwakening(proto::BattleMode mode, const proto::MemHero& hero, const std::string& type);
    static void Awaken(proto::BattleMode mode, proto::MemHero& hero); // as chosen

    static void Begins(const Battle& battle);
};

} // namespace kelmor
