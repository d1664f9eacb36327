#include "collection/Hero.h"

#include <algorithm>
#include <utility>

namespace kelmor
{
using namespace proto;

namespace
{
// The twelve, until the hero sheets tell of them.
struct Known
{
    const char *id, *race, *profession, *basic, *active, *passive;
};
constexpr Known kHeroes[]{
    {"HC001", "Varn", "Defender", "Strike", "DoorSlam", "StandBehindMe"},
    {"HC002", "Varn", "Supporter", "Bolt", "LanternLight", "SteadyGlow"},
    {"HC003", "Weald", "RangedFighter", "Arrow", "ThreeArrows", "FourthArrow"},
    {"HC004", "Varn", "MeleeFighter", "Strike", "LanceCharge", "FirstBlow"},
    {"HC005", "Weald", "SupportiveDefender", "Strike", "ShieldRing", "SideBySide"},
    {"HC006", "Weald", "MeleeFighter", "Strike", "SilentKnives", "LynxHunger"},
    {"HC007", "Delve", "Defender", "Strike", "SpikedBulwark", "StoneShoulders"},
    {"HC008", "Delve", "RangedFighter", "Jar", "BurningGround", "FlyingSparks"},
    {"HC009", "Delve", "Supporter", "Bolt", "LastBell", "ClearVoice"},
    {"HC010", "Pass", "MeleeFighter", "Strike", "FellingBlow", "NoPause"},
    {"HC011", "Pass", "SupportiveDefender", "Strike", "GreatHorn", "MarchingBeat"},
    {"HC012", "Pass", "RangedFighter", "Bolt", "LeapingStorm", "StormWell"},
};
constexpr std::pair<std::string_view, const char*> kPeoples[]{
    {"Varn", "VarnHearth"}, {"Weald", "WealdWind"}, {"Delve", "DelveStone"}, {"Pass", "PassBreath"}};

} // namespace

// A blow is 100 and 10 more with each level.
Hero MakeHero(const MemHero& info)
{
    const auto* known = std::ranges::find(kHeroes, info.id, &Known::id);
    if (known == std::end(kHeroes)) known = kHeroes;
    Hero hero{.info = info, .race = known->race, .profession = known->profession};
    const std::string_view profession = known->profession;
    const bool isShield = profession.ends_with("Defender"), isFighter = profession == "MeleeFighter";
    const int blow = 90 + 10 * info.level;
    hero.stats.Set(HeroStatsEnum::Health, blow * (isShield ? 45 : isFighter ? 30 : 20));
    hero.stats.Set(HeroStatsEnum::BasicAttackDamage, static_cast<float>(blow));
    hero.stats.Set(HeroStatsEnum::PhysicalPower, blow);
    hero.stats.Set(HeroStatsEnum::MagicalPower, blow);
    hero.stats.Set(HeroStatsEnum::AttackRange, isShield || isFighter ? 0.0f : 28.0f);
    hero.stats.Set(HeroStatsEnum::BasicAttackCycleTime, 2.0f);
    hero.stats.Set(HeroStatsEnum::Speed, 3.6f);
    hero.stats.Set(HeroStatsEnum::EnergyRate, 0.5f);
    hero.stats.Set(HeroStatsEnum::CriticalChance, 5.0f);
    hero.stats.Set(HeroStatsEnum::CriticalBonus, 1.5f);
    hero.statsNoBonus = hero.stats;
    const auto* people = std::ranges::find(kPeoples, known->race, &std::pair<std::string_view, const char*>::first);
    hero.abilities = {{AS_Default, known->basic, 0},
                      {AS_Active, known->active, info.level},
                      {AS_Passive1, known->passive, info.level},
                      {AS_Synergy, people->second, 1},
                      {AS_Profession, std::string(profession) + "Craft", 1}};
    return hero;
}

} // namespace kelmor
