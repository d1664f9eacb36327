#pragma once

#include "engine/Numbers.h"
#include "proto/collection.pb.h"

// A troop's id is its index, wherever one is named: by a team, a saved one, a defence, and by a hero, who keeps it as a number.
// Nobody named, or one who can't come: each hero leads his own.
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
