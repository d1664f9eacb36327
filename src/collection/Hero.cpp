#include "collection/Hero.h"

#include "collection/awakening/AwakeningTables.h"
#include "collection/heroes/HeroStats.h"
#include "collection/heroes/HeroTables.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/Commanders.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

Hero MakeHero(MemHero info)
{
    Hero hero{.info = std::move(info)};
    hero.Settle();
    return hero;
}

void Hero::Settle(const Hero* before)
{
    const HeroDef* def = HeroTables::GetDef(info.id);
    const std::string_view office = info.commander->soloCmdId;
    // Keeps the troop's power, because only the client calculates it and records from the server don't contain it.
    if (before && info.troopId == before->info.troopId && !info.troopPower.Has()) info.troopPower = before->info.troopPower;
    stats = GetHeroStats(info);
    statsNoBonus = GetHeroStatsNoBonus(info);
    starModifier = GetUnitGrowthRate(info.star);
    race = def ? def->Race : std::string();
    profession = def ? def->ProfessionId : std::string();
    if (info.power < 1 || (before && before->info.power == info.power)) info.power = EvaluateHeroPower(info);

    abilities.clear();
    if (!def) return;
    constexpr AbilitySlot kSlots[] = {AS_Default, AS_Active, AS_Passive1, AS_Passive2, AS_Passive3};
    for (std::size_t slot = 0; slot < std::size(kSlots); ++slot) {
        const int level = slot < info.abilityLevels.size() ? std::max<int>(info.abilityLevels[slot], 0) : 0;
        std::string name = HeroTables::GetAbility(*def, static_cast<int>(slot), SkinSlot());
        if (!name.empty() && (slot <= 1 || level > 0)) abilities.push_back({kSlots[slot], std::move(name), level});
    }
    const std::string_view id = HeroTables::GetDefIdFromHeroId(info.id);
    if (const ResCommander* row = MgrResSoloCommander.GetCmdAbility(office, id))
        abilities.push_back({AS_SoloCmd, row->ability, row->abilityLevel});
    if (const ResCommander* row = MgrResTeamCommander.GetCmdAbility(info.commander->teamCmdId, id))
        abilities.push_back({AS_TeamCmd, row->ability, row->abilityLevel});
    if (std::string name = GetAwakeningAbilityFromType(SelectedAwakening(info), id); !name.empty())
        abilities.push_back({AS_Awaken, std::move(name), 1});
    if (const ResHeroEgg* egg = MgrResHeroEgg::GetResHeroEggById(info.egg->selectId))
        abilities.push_back({AS_HeroEgg, egg->ability, std::max(1, GetEggLevel(egg->id, info.egg->infos))});
    const auto people = HeroTables::GetHeroRaceInfo(race);
    if (people && !people->Ability.empty() && people->AbilityLevel >= 1)
        abilities.push_back({AS_Synergy, people->Ability, people->AbilityLevel});
    const HeroProfessionInfo* craft = HeroTables::GetHeroProfessionInfo(profession);
    if (craft && !craft->Ability.empty())
        abilities.push_back({AS_Profession, craft->Ability, HeroTables::GetProfessionAbilityLevel(info.star)});
}

} // namespace kelmor
