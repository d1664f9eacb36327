#pragma once

#include "proto/shared.pb.h"

#include <string_view>
#include <vector>

namespace kelmor
{

class ICombatObject;

// Says who is left out.
//     for (ICombatObject* enemy : GetAllTargets(tower.ICO_Team, &TargetEnemies)) ...
using TargetFilter = bool (*)(proto::Team myTeam, const ICombatObject& other);
bool TargetFriends(proto::Team myTeam, const ICombatObject& other); // leaves his own side
bool TargetEnemies(proto::Team myTeam, const ICombatObject& other); // leaves the others

// Whom one may choose: he stands, isn't hidden, and may be chosen at all. In the registry's order.
std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, TargetFilter filter = nullptr);
std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, std::string_view race, TargetFilter filter); // no race: nobody

} // namespace kelmor
