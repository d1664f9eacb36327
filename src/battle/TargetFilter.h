#pragma once

#include "proto/shared.pb.h"

#include <string_view>
#include <vector>

namespace kelmor
{

class ICombatObject;

// Returns true for fighters to leave out.
//     for (ICombatObject* enemy : GetAllTargets(tower.ICO_Team, &TargetEnemies)) ...
using TargetFilter = bool (*)(proto::Team myTeam, const ICombatObject& other);
bool TargetFriends(proto::Team myTeam, const ICombatObject& other); // keeps the own side
bool TargetEnemies(proto::Team myTeam, const ICombatObject& other); // keeps the enemies

// All possible targets: alive, not hidden and targetable. In the order of their registration.
std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, TargetFilter filter = nullptr);
// Empty if `race` is empty.
std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, std::string_view race, TargetFilter filter);

} // namespace kelmor
