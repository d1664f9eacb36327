#pragma once

#include "battle/army/Army.h"

namespace kelmor
{

// The one way in which an army comes to the field.
//     CreateArmy({.hero = hero, .id = CommandRunner::CreateHeroId(TEAM_FRIEND), .team = TEAM_FRIEND, .row = 2});
struct ArmyPlan
{
    Hero hero;
    int id = 0;
    proto::Team team = proto::TEAM_FRIEND;
    int row = 0, column = 0; // 5 rows; column 0 is in front
    int maxHp = 0;           // 0: the hero's own
    int casualty = 0;        // hit points that are missing already
    bool isBoss = false;
    bool isSeen = true; // else it fights without a body
};
Army* CreateArmy(const ArmyPlan& plan); // null if the id is taken

// The middle of a cell. The rows stand side by side, the armies look at each other.
Vec3 PlaceOf(proto::Team team, int row, int column);

} // namespace kelmor
