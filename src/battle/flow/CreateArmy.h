#pragma once

#include "battle/army/Army.h"
#include "proto/battle.pb.h"

namespace kelmor
{

// Creates an army on the battlefield. All armies are created here.
//     CreateArmy({.hero = hero, .id = CommandRunner::CreateHeroId(TEAM_FRIEND), .team = TEAM_FRIEND, .row = 2});
struct ArmyPlan
{
    Hero hero;
    int id = 0;
    proto::Team team = proto::TEAM_FRIEND;
    int row = 0, column = 0;                    // 5 rows; column 0 is in front
    std::optional<DeployGridPosition> facing{}; // the cell that the hero faces; none: the enemy's side
    bool isBoss = false;
    bool isSeen = true; // false: the army has no models
    ArmyExtras extras{};
};
Army* CreateArmy(const ArmyPlan& plan); // null if the hero is unknown or the id is taken

// Changes only the army's side, not its look or position: the player can't place it any more.
inline void ForceSetTeam(Army& army, proto::Team team) { army.ICO_Team = team; }

// Completes the server's data with what the army needs: wounds, abilities of runes, tacit level. Call it once, before the hero
// is written to a log. False: the hero fell in the previous fight.
bool Equip(proto::BattleHero& hero, proto::Team team, const std::vector<proto::CombatHeroState>& before);
// The hero's additional bonuses, the same in a fight and its replay. Enemies have those of crafts only if the battle says so.
ArmyExtras ExtrasOf(const proto::BattleHero& hero, proto::Team team, std::string_view commander);

// The plan for a hero from the server or from a log: stats, cell and bonuses.
//     CreateArmy(PlanOf(hero, TEAM_ENEMY, opponentCmdHeroId));
ArmyPlan PlanOf(const proto::BattleHero& hero, proto::Team team, std::string_view commander);

// The centre of a cell. Rows are side by side, and the two sides face each other.
Vec3 PlaceOf(proto::Team team, int row, int column);

} // namespace kelmor
