#include "battle/LogBounds.h"

#include <algorithm>
#include <cmath>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr int kLevel = 1000, kRank = 30, kCell = 100, kCount = 100'000'000;

void Keep(std::int32_t& number, int least, int most) { number = std::clamp(number, least, most); }
void Keep(Opt<std::int32_t>& number, int least, int most)
{
    if (number.Has()) number = std::clamp<std::int32_t>(number, least, most);
}

void Bound(std::vector<AbilityInfo>& abilities)
{
    for (AbilityInfo& ability : abilities) Keep(ability.level, 0, kLevel);
}

void Bound(MemHero& hero)
{
    Keep(hero.level, 1, kLevel);
    Keep(hero.colorRank, 0, kRank);
    Keep(hero.star, 0, kRank);
    Keep(hero.exp, 0, kCount);
    Keep(hero.power, 0, kCount);
    Keep(hero.skinSlot, 0, kRank);
    Keep(hero.troopPower, 0, kCount);
    Keep(hero.troopTacitValue, 0, kLevel);
    for (auto& level : hero.abilityLevels) Keep(level, -1, kLevel);
    for (Rune& rune : hero.runes) {
        Keep(rune.star, 0, kRank);
        Keep(rune.colorRank, 0, kRank);
    }
    if (hero.egg.Has())
        for (HeroEggInfo& egg : hero.egg.Make().infos) Keep(egg.eggLevel, 0, kLevel);
}

void Bound(BattleHero& hero)
{
    if (hero.memHero.Has()) Bound(hero.memHero.Make());
    Keep(hero.row, -kCell, kCell);
    Keep(hero.column, -kCell, kCell);
    Keep(hero.troopOverrideLevel, 0, kLevel);
    Keep(hero.troopOverrideStar, 0, kRank);
    Keep(hero.maxHp, 0, kCount);
    Keep(hero.casualty, 0, kCount);
    if (!std::isfinite(hero.troopTacitParam) || hero.troopTacitParam < 0 || hero.troopTacitParam > kLevel)
        hero.troopTacitParam = 1;
    Bound(hero.guardAbilities);
    Bound(hero.runeAbilities);
}
} // namespace

void BoundHeader(MsgCombatCommandSetHeader& header)
{
    for (auto* heroes : {&header.playerHeroes, &header.enemyHeroes})
        for (BattleHero& hero : *heroes) Bound(hero);
    if (header.battleSpell.Has()) Keep(header.battleSpell.Make().spellLevel, 0, kLevel);
    for (BattleSiegeTower& tower : header.siegeTowerBotId) Keep(tower.level, 0, kLevel);
}

template <class T>
static void Keep(CombatCommandBody& body, CarriedField<T> field, Opt<std::int32_t> T::* number, int most)
{
    if (body.Find(field)) Keep(body.Make(field).*number, 0, most);
}

void BoundCommand(CombatCommandBody& body)
{
    Keep(body, CombatCommandBody::cmdArmyTakeDamage, &CombatCommandArmyTakeDamage::abilityLevel, kLevel);
    Keep(body, CombatCommandBody::cmdArmyTakeBuff, &CombatCommandArmyTakeBuff::abilityLevel, kLevel);
    Keep(body, CombatCommandBody::cmdSiegeTowerBuff, &CombatCommandSiegeTowerBuff::level, kLevel);
    Keep(body, CombatCommandBody::cmdArmyTakeLifeSteal, &CombatCommandArmyTakeLifeSteal::life, kCount);
    Keep(body, CombatCommandBody::cmdArmyRemoveEnergy, &CombatCommandArmyRemoveEnergy::amount, kCount);
}

} // namespace kelmor
