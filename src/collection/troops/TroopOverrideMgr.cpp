#include "collection/troops/TroopOverrideMgr.h"

#include "collection/troops/TroopTables.h"
#include "config/Configurations.h"

#include <algorithm>
#include <string>

namespace kelmor
{

static const Setting<int> kDefaultTacit{"DefaultTroopTacitValue", 50};

const proto::TroopInfo* TroopOverrideMgr::GetTroopInfo(std::string_view index) const
{
    const auto known = std::ranges::find(m_troops, index, [](const proto::TroopInfo& troop) { return troop.index.Get(); });
    return known == m_troops.end() ? nullptr : &*known;
}

void TroopOverrideMgr::UpdateTroops(const std::vector<proto::TroopInfo>& troops)
{
    for (const proto::TroopInfo& troop : troops) {
        const auto known = std::ranges::find(m_troops, troop.index.Get(), [](const auto& one) { return one.index.Get(); });
        if (known == m_troops.end())
            m_troops.push_back(troop);
        else
            *known = troop;
    }
}

const proto::TroopInfo* TroopOverrideMgr::FindType(std::string_view type) const
{
    const auto known = std::ranges::find(m_troops, type, &proto::TroopInfo::type);
    return known == m_troops.end() ? nullptr : &*known;
}

const proto::TroopInfo* TroopOverrideMgr::Of(const proto::MemHero& hero) const
{
    return hero.troopId != 0 ? GetTroopInfo(std::to_string(hero.troopId)) : nullptr;
}

int TroopOverrideMgr::PowerOf(const proto::TroopInfo& troop)
{
    return TroopPowerCalc(troop.level, troop.star, 3, troop.tacitValue.Has() ? troop.tacitValue.Get() : kDefaultTacit.Get());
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
