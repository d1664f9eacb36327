#include "battle/report/CombatReport.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "collection/heroes/HeroTables.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "player/PlayerMgr.h"

#include <algorithm>

namespace kelmor
{
using namespace proto;

namespace
{
std::string PortraitOf(const MemHero& hero)
{
    const HeroDef* def = HeroTables::GetDef(hero.id);
    return def ? HeroTables::GetPortrait(*def, hero.skinSlot) : std::string();
}

// Of the way to the next level. Who has none stands at its end.
float ShareOfLevel(int exp, int level)
{
    if (!HeroTables::IsHeroLevelToNextExist(level)) return 1;
    const int whole = HeroTables::GetLevelXpToNext(level);
    return whole < 1 ? 1 : std::clamp(static_cast<float>(exp - HeroTables::GetTotalXpFromLevel(level)) / whole, 0.0f, 1.0f);
}

float Share(float part, float most) { return most > 0 ? std::clamp(part / most, 0.0f, 1.0f) : 0; }
} // namespace

std::vector<UICombatReportHeroInfo> GetPlayerHeroes(const MsgCombatEndRsp& result)
{
    std::vector<UICombatReportHeroInfo> heroes;
    for (const ResultHero& fought : result.resultHeroes) {
        const MemHero& hero = *fought.hero;
        if (!HeroTables::DefExists(hero.id)) continue;
        const int before = HeroTables::GetLevelFromTotalXp(fought.lastExp);
        heroes.push_back(
            {.id = hero.id,
             .icon = PortraitOf(hero),
             .colorRank = hero.colorRank,
             .starRating = hero.star,
             .level = hero.level,
             .expLast = fought.leveledUp ? ShareOfLevel(fought.lastExp, before) : ShareOfLevel(fought.lastExp, hero.level),
             .expCurrent = ShareOfLevel(hero.exp, hero.level),
             .addExp = hero.exp - fought.lastExp,
             .levelUped = fought.leveledUp,
             .capped = result.result == CombatResult_Victory && !fought.leveledUp && hero.exp == fought.lastExp,
             .isDead = std::ranges::find(result.deadHeroes, hero.id) != result.deadHeroes.end()});
    }
    return heroes;
}

std::vector<Thing> GetRewards(const MsgCombatEndRsp& result)
{
    std::vector<GameThingInfo> brought = result.rewards;
    for (const auto* more : {&result.rewardsFirstConquering, &result.rewardsFullStar})
        brought.insert(brought.end(), more->begin(), more->end());
    std::erase_if(brought, [](const GameThingInfo& reward) {
        return reward.thing == GameHeroExp || reward.thing == GameExp || reward.thing == GameTroopExp;
    });
    std::vector<Thing> things = ThingsOf(brought);
    const auto worth = [](const Thing& thing) {
        if (thing.thing == GameHero) return 100;
        if (thing.thing != GameItem) return 5;
        return thing.itemType == UIItemType::Chest ? 60 : thing.itemType == UIItemType::Stone ? 50 : 10;
    };
    std::ranges::stable_sort(things, std::greater(), worth);
    return things;
}

UICombatReportStats GetReportStats(const MsgCombatEndRsp& result)
{
    const Player* player = PlayerMgr::GetLocalPlayer();
    const std::string opponent = result.pvpOpponent->userName;
    UICombatReportStats stats{.playerName = player ? player->Name() : std::string(),
                              .opponentName = opponent.empty() ? Localisation::Get("CAMPAIGN/ENEMY_NAME") : opponent};
    stats.battleId = Battle::Current().id;
    float dealt = 0, taken = 0, healed = 0;
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        dealt = std::max(dealt, army->ICO_CombatStats.DamageTotalGiven());
        taken = std::max(taken, army->ICO_CombatStats.DamageTotalTaken());
        healed = std::max(healed, army->ICO_CombatStats.HealTotalGiven);
    }
    for (const Army* army : CombatObjMgr::GetAllArmies()) {
        const ArmyStatsCombat& done = army->ICO_CombatStats;
        const MemHero& hero = army->GetHero().info;
        const bool isOwn = army->ICO_Team == TEAM_FRIEND;
        (isOwn ? stats.playerDamageSummary : stats.opponentDamageSummary) += Truncate(done.DamageTotalGiven());
        (isOwn ? stats.playerHealingSummary : stats.opponentHealingSummary) += Truncate(done.HealTotalGiven);
        (isOwn ? stats.playerHeroes : stats.opponentHeros)
            .push_back({.id = hero.id,
                        .icon = PortraitOf(hero),
                        .colorRank = hero.colorRank,
                        .starRating = hero.star,
                        .level = hero.level,
                        .damageDealt = Truncate(done.DamageTotalGiven()),
                        .damageTaken = Truncate(done.DamageTotalTaken()),
                        .healingDealt = Truncate(done.HealTotalGiven),
                        .dealtProgress = Share(done.DamageTotalGiven(), dealt),
                        .takenProgress = Share(done.DamageTotalTaken(), taken),
                        .healingDealtProgress = Share(done.HealTotalGiven, healed)});
    }
    if (const SpellAbilityBot* spell = SpellAbilityBot::Current()) {
        stats.spellDamage = Truncate(spell->ICO_CombatStats.DamageTotalGiven());
        stats.spellHealing = Truncate(spell->ICO_CombatStats.HealTotalGiven);
        stats.playerDamageSummary += stats.spellDamage;
        stats.playerHealingSummary += stats.spellHealing;
    }
    return stats;
}

} // namespace kelmor
