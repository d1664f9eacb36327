#include "collection/runes/RuneAbilities.h"

#include "collection/heroes/HeroStats.h"
#include "collection/runes/RuneMgr.h"

namespace kelmor
{

std::vector<proto::AbilityInfo> RuneAbilitiesOf(const proto::MemHero& hero)
{
    std::vector<proto::AbilityInfo> abilities;
    for (const auto& [set, times] : GetHeroRuneAbilityInfo(hero))
        abilities.push_back({.ability = RuneMgr::GetSetDef(set).setBonus, .level = times});
    return abilities;
}

} // namespace kelmor
