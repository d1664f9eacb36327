/*
 * Builds the ability records that screens show, from a hero's slot or from a bare ability name.
 * Both ways ask the one registered IAbilities for pictures and texts, so SetAbilities has to run
 * first. Without it the bare name gives no result, while a hero's slot still gives level, cost and
 * upgrade state with empty lines.
 */
#include "collection/units/Abilities.h"

#include "collection/heroes/HeroTables.h"
#include "ui/UIUtility.h"

namespace kelmor
{

// Not owned: nothing here deletes it, so the object must outlive its use or be replaced through
// SetAbilities.
static const IAbilities* s_abilities = nullptr;
void SetAbilities(const IAbilities* abilities) { s_abilities = abilities; }

static std::string Line(std::string_view ability, int line, int level, const Hero* user, float tacit = 1)
{
    return s_abilities ? "[CCCCCC]" + s_abilities->Stats(ability, line, level, user, tacit) : std::string();
}

std::optional<UIHeroAbilityInfo> CreatAbilityInfo(std::string_view ability, int level, float tacit, const Hero* user)
{
    UIHeroAbilityInfo info{.name = std::string(ability), .level = level, .abilityType = {}};
    if (ability.empty() || !s_abilities || !s_abilities->Show(ability, info)) return {};
    info.stats1 = Line(ability, 1, level, user, tacit);
    info.stats2 = Line(ability, 2, level + 1, user, tacit);
    info.stats3 = Line(ability, 3, level, user, tacit);
    return info;
}

std::optional<UIHeroAbilityInfo> CreatAbilityInfo(const Hero& hero, int slot, bool incLevel)
{
    const HeroDef* def = HeroTables::GetDef(hero.Id());
    const std::string ability = def ? HeroTables::GetAbility(*def, slot, hero.SkinSlot()) : std::string();
    // A non-empty ability also proves that def is set, which the dereference of def below relies
    // on.
    if (ability.empty() || slot >= static_cast<int>(hero.info.abilityLevels.size())) return {};
    const int level = hero.info.abilityLevels[static_cast<std::size_t>(slot)];
    const bool isChess = HeroTables::IsAutoChessHero(*def);
    // At level 20 the second line tells level 30 for an auto chess hero and 21 for others. Without
    // incLevel it stays at 20 and equals stats4.
    const int next = level + (!incLevel ? 0 : isChess ? 10 : 1);
    UIHeroAbilityInfo info{.id = std::to_string(slot), .name = ability, .level = level, .isAutoChessHero = isChess};
    if (s_abilities) s_abilities->Show(ability, info);
    info.stats1 = Line(ability, 1, level, &hero);
    info.stats2 = Line(ability, 2, next, &hero);
    info.stats3 = Line(ability, 3, level, &hero);
    info.stats4 = Line(ability, 2, level, &hero);
    if (info.IsLocked()) {
        const HeroColorInfo& color = HeroTables::GetHeroColorInfo(HeroTables::GetAbilityUnlockDef(slot).color);
        info.unlockInfo = UIUtility::GetLocal(Text("HERO/UNLOCK_AT", {UIUtility::GetLocal(color.localTagRankName)}));
    }
    const HeroAbilityLevelingDef* row = HeroTables::GetAbilityLeveling(level + 1);
    if (row) info.cost = row->GetApCost(slot);
    // The first reason that applies wins, and an empty one means upgradable. No row for the next
    // level means the maximum, and cost then keeps its initial value. An ability at level 5 is
    // blocked while the hero is at level 5 and free once the hero reaches 6.
    info.unupgradableInfo = !row                         ? "ERROR/ABILITY_REACH_MAX_LEVEL"
                            : slot == 0                  ? "ABILITY_SLOT==0"
                            : level >= hero.info.level ? "ERROR/HERO_LEVEL_NOT_HIGH_ENOUGH"
                                                         : "";
    info.upgradable = info.unupgradableInfo.empty();
    return info;
}

} // namespace kelmor
