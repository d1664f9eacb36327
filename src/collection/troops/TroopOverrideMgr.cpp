#include "collection/troops/TroopOverrideMgr.h"

#include <algorithm>
#include <string>

namespace kelmor
{

const proto::TroopInfo* TroopOverrideMgr::GetTroopInfo(std::string_view index) const
{
    const auto known = std::ranges::find(m_troops, index, [](const proto::TroopInfo& troop) { return troop.index.Get(); });
    return known == m_troops.end() ? nullptr : &*known;
}

void TroopOverrideMgr::FollowHero(proto::BattleHero& hero) const
{
    const proto::TroopInfo* troop = GetTroopInfo(std::to_string(hero.memHero->troopId));
    if (!troop || !troop->unlock) {
        hero.troopOverrideData = {};
        hero.troopTacitParam = 0;
        return;
    }
    if (hero.troopOverrideData.empty()) hero.troopOverrideData = troop->type;
    if (hero.troopOverrideLevel == 0) hero.troopOverrideLevel = troop->level;
    if (hero.troopOverrideStar == 0) hero.troopOverrideStar = troop->star;
    if (hero.troopRandomAbility == 0) hero.troopRandomAbility = troop->abilityId;
    if (troop->levelAbility.Has()) hero.troopLevelAbility = troop->levelAbility;
    hero.troopTacitParam = static_cast<float>(troop->tacitValue);
}

} // namespace kelmor
