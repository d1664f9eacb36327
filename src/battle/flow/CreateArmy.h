#pragma once

#include "battle/army/Army.h"
#include "proto/battle.pb.h"

namespace kelmor
{

// The one way in which an army comes to the field.
//     CreateArmy({.hero = hero, .id = CommandRunner::CreateHeroId(TEAM_FRIEND), .team = TEAM_FRIEND, .row = 2});
struct ArmyPlan
{
    Hero hero;
    int id = 0;
    proto::Team team = proto::TEAM_FRIEND;
    int row = 0, column = 0;                    // 5 rows; column 0 is in front
    std::optional<DeployGridPosition> facing{}; // the cell that he looks at; none: his enemies
    bool isBoss = false;
    bool isSeen = true; // else it fights without a body
    ArmyExtras extras{};
};
Army* CreateArmy(const ArmyPlan& plan); // null if the id is taken

// He looks as before and stays where he is, but counts for the other side: the player can't place him.
inline void ForceSetTeam(Army& army, proto::Team team) { army.ICO_Team = team; }

// From what the server tells of him to what his army needs: wounds, abilities of his runes, how well his soldiers know him.
// Once, before he stands in a log. False: he fell in the fight before.
bool Equip(proto::BattleHero& hero, proto::Team team, const std::vector<proto::CombatHeroState>& before);
// What he brings along, in all fights and their replays. Enemies have their craft only where the battle says so.
ArmyExtras ExtrasOf(const proto::BattleHero& hero, proto::Team team, std::string_view commander);

// All that the server or a log tells of somebody who fights: who he is, where he stands, what he brings along.
//     CreateArmy(PlanOf(hero, TEAM_ENEMY, opponentCmdHeroId));
ArmyPlan PlanOf(const proto::BattleHero& hero, proto::Team team, std::string_view commander);

// The middle of a cell. The rows stand side by side, the armies look at each other.
Vec3 PlaceOf(proto::Team team, int row, int column);

} // namespace kelmor
