#include "collection/troops/TroopMgr.h"

#include "config/Configurations.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

static const Setting<int> kDefaultTacit{"DefaultTroopTacitValue", 50};

TroopMgr::Entry TroopMgr::FindType(std::string_view type) const
{
    const auto troop = std::ranges::find_if(All(), [&](const Entry& one) { return one->info.type == type; });
    return troop == All().end() ? nullptr : *troop;
}

TroopMgr::Entry TroopMgr::Of(const MemHero& hero) const
{
    return hero.troopId != 0 ? Find(std::to_string(hero.troopId)) : nullptr;
}

void TroopMgr::Load(std::vector<TroopInfo> troops)
{
    std::vector<PlayerTroop> all;
    for (TroopInfo& troop : troops) all.push_back({std::move(troop)});
    m_troops.Replace(std::move(all), TroopChange::Loaded);
}

void TroopMgr::Update(std::vector<TroopInfo> troops)
{
    for (TroopInfo& info : troops) {
        PlayerTroop troop{std::move(info)};
        const TroopChange why = Find(troop.Id()) ? TroopChange::Other : TroopChange::NewTroop;
        m_troops.Put(std::move(troop), why);
    }
}

int TroopMgr::PowerOf(const TroopInfo& troop)
{
    return TroopPowerCalc(troop.level, troop.star, 3, troop.tacitValue.Has() ? troop.tacitValue.Get() : kDefaultTacit.Get());
}

} // namespace kelmor
