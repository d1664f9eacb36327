#include "battle/TargetFilter.h"

#include "battle/Battlefield.h"
#include "battle/CombatObjMgr.h"
#include "battle/ICombatObject.h"

namespace kelmor
{

bool TargetFriends(proto::Team myTeam, const ICombatObject& other) { return Battlefield::IsEnemy(myTeam, other.ICO_Team); }
bool TargetEnemies(proto::Team myTeam, const ICombatObject& other) { return !TargetFriends(myTeam, other); }

std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, TargetFilter filter)
{
    std::vector<ICombatObject*> targets = CombatObjMgr::GetFighters();
    std::erase_if(targets, [=](const ICombatObject* other) {
        return !other->ICO_IsAlive() || other->ICO_IsHidden() || !other->ICO_IsTargetable() ||
               (filter && filter(myTeam, *other));
    });
    return targets;
}

std::vector<ICombatObject*> GetAllTargets(proto::Team myTeam, std::string_view race, TargetFilter filter)
{
    if (race.empty()) return {};
    std::vector<ICombatObject*> targets = GetAllTargets(myTeam, filter);
    std::erase_if(targets, [race](const ICombatObject* other) { return other->ICO_RaceId() != race; });
    return targets;
}

} // namespace kelmor
