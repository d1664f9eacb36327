#pragma once

#include "engine/Numbers.h"
#include "proto/collection.pb.h"

// Teams, defences and heroes refer to a troop by its index; heroes store it as a number. If a team names no troop, or the troop
// isn't available, each hero leads the own troop.
//     Lead(hero, troops.GetTroopInfo(team.troopId));
namespace kelmor
{

inline std::string TroopIdOf(const proto::MemHero& hero)
{
    return hero.troopId > 0 ? std::to_string(hero.troopId) : std::string();
}

inline bool CanLead(const proto::TroopInfo* troop) { return troop && troop->unlock; }

inline void Lead(proto::MemHero& hero, const proto::TroopInfo* troop)
{
    if (CanLead(troop)) hero.troopId = Parse<std::int32_t>(std::string(troop->index)).value_or(hero.troopId);
}

} // namespace kelmor
