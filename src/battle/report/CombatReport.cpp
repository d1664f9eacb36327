#include "battle/report/CombatReport.h"

#include "battle/Battle.h"
#include "battle/CombatObjMgr.h"
#include "battle/CommandRunner.h"
#include "battle/Modes.h"
#include "battle/abilities/AbilityBots.h"
#include "battle/army/Army.h"
#include "battle/flow/Arena.h"
#include "battle/flow/CombatTracker.h"
#include "battle/flow/Replays.h"
#include "battle/report/Sharing.h"
#include "battle/ui/UIEnergyGrid.h"
#include "collection/awakening/AwakeningMgr.h"
#include "collection/heroes/HeroMgr.h"
#include "collection/items/ItemDef.h"
#include "collection/items/Promotion.h"
#include "collection/troops/TroopOverrideMgr.h"
#include "collection/troops/TroopTables.h"
#include "collection/units/HeroCards.h"
#include "config/Configurations.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "player/PlayerMgr.h"

#include <algorithm>
#include <array>
#include <limits>
#include <ranges>

namespace kelmor
{
using namespace proto;

namespace
{
constexpr float kWholeHealth = 10'000; // of a hero in a crusade
float Share(float part, float most) { return most > 0 ? std::clamp(part / most, 0.0f, 1.0f) : 0; }

std::string PortraitOf(const MemHero& hero)
{
    const HeroDef* def = HeroTables::GetDef(hero.id);
    return def ? HeroTables::GetPortrait(*def, hero.skinSlot) : std::string();
}

// A hero's health after a crusade's fight, 0 to 1. It is what the server has stored; without that, what the army has left. The
// armies still exist while the report is shown.
float HealthOf(std::string_view hero, const MsgCombatEndRsp& result)
{
    if (const auto* state = FindIn(result.crusader->playerState, hero, &CrusaderHero::id))
        return state->defeat ? 0 : Share(static_cast<float>(state->hpRate), kWholeHealth);
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_FRIEND && army->GetHero().info.id == hero)
            return Share(static_cast<float>(army->Health()), static_cast<float>(army->ICO_Stats.MaxHp()));
    return 0;
}

const Setting<int> kMostTacit{"MaxTroopTacitValue", 150};
constexpr int kLastPromotion = 12; // a rank; higher ones aren't reached by equipment alone
// Heroes gain no experience there, whatever their level.
constexpr std::array kTeachNothing{BATTLE_MODE_TOURNAMENT,        BATTLE_MODE_EVENT,
                                   BATTLE_MODE_ALLIANCE_WAR,      BATTLE_MODE_DAILY_CHALLENGE,
                                   BATTLE_MODE_SPECIAL_CHALLENGE, BATTLE_MODE_MINIBOSS};

} // namespace

std::vector<UICombatReportHeroInfo> GetPlayerHeroes(const Battle& battle, const MsgCombatEndRsp& result)
{
    std::vector<UICombatReportHeroInfo> heroes;
    for (const ResultHero& fought : result.resultHeroes) {
        const MemHero& hero = *fought.hero;
        const HeroDef* def = HeroTables::GetDef(hero.id);
        if (!def) continue;
        const TroopInfo* troop = battle.mode->keepsWounds ? nullptr : Me().Get<TroopOverrideMgr>().Of(hero);
        const bool showsTroop = troop && battle.mode->mode == BATTLE_MODE_CAMPAIGN;
        const int before = HeroTables::GetLevelFromTotalXp(fought.lastExp);
        heroes.push_back({.id = hero.id,
                          .model = HeroTables::GetModel(*def, hero.star, hero.skinSlot),
                          .awakeningType = AwakeningMgr::GetAwakeningDisplayed(hero),
                          .troopIcon = showsTroop ? GetTroopOverrideData(troop->type).Portrait : std::string(),
                          .colorRank = hero.colorRank,
                          .starRating = hero.star,
                          .level = hero.level,
                          .expLast = fought.leveledUp ? HeroTables::GetLevelShare(before, fought.lastExp)
                                                      : HeroTables::GetLevelShare(hero.level, fought.lastExp),
                          .expCurrent = HeroTables::GetLevelShare(hero.level, hero.exp),
                          .addExp = hero.exp - fought.lastExp,
                          .tacitGain = troop && fought.lastTacit.Has() ? troop->tacitValue - fought.lastTacit : 0,
                          .isTacitFull = troop && fought.lastTacit.Has() && fought.lastTacit >= kMostTacit,
                          .levelUped = fought.leveledUp,
                          .isDead = Contains(result.deadHeroes, hero.id),
                          .capped = !Contains(kTeachNothing, battle.mode->mode) && result.result == CombatResult_Victory &&
                                    !fought.leveledUp && hero.exp == fought.lastExp &&
                                    hero.exp >= HeroTables::GetXpCap(Me().Level())});
        UICombatReportHeroInfo& card = heroes.back();
        if (battle.mode->mode == BATTLE_MODE_TOURNAMENT) { // borrowed ones learn nothing
            card.levelUped = false;
            card.addExp = 0;
            card.expLast = card.expCurrent;
        }
        if (!battle.mode->keepsWounds) continue;
        card.capped = card.levelUped = false;
        card.addExp = 0;
        card.expLast = card.expCurrent = HealthOf(hero.id, result);
        card.isDead = card.expCurrent <= 0;
        card.isHealth = true;
    }
    return heroes;
}

std::vector<UIReportEnemyInfo> GetEnemies(const MsgCombatEndRsp& result)
{
    std::vector<UIReportEnemyInfo> enemies;
    const auto add = [&](const MemHero& hero, float left) {
        enemies.push_back({.icon = PortraitOf(hero), .frame = FrameColorOf(hero), .starRating = hero.star, .left = left});
    };
    for (const Army* army : CombatObjMgr::GetAllArmies())
        if (army->ICO_Team == TEAM_ENEMY)
            add(army->GetHero().info, Share(static_cast<float>(army->Health()), static_cast<float>(army->ICO_Stats.MaxHp())));
    if (enemies.empty())
        for (const MemHero& hero : result.enemyHeroes) add(hero, Contains(result.enemyDeadHeros, hero.id) ? 0.0f : 1.0f);
    std::erase_if(enemies, [](const UIReportEnemyInfo& enemy) { return enemy.icon.empty(); });
    std::ranges::stable_sort(enemies, std::greater(), &UIReportEnemyInfo::left);
    return enemies;
}

// ---- what it brought

std::vector<Thing> SortedRewards(std::vector<GameThingInfo> brought)
{
    std::erase_if(brought, [](const GameThingInfo& reward) {
        return reward.thing == GameHeroExp || reward.thing == GameExp || reward.thing == GameTroopExp;
    });
    std::vector<Thing> things = ThingsOf(brought);
    const auto worth = [](const Thing& thing) {
        if (thing.thing == GameHero) return 100;
        if (thing.thing != GameItem) return 5;
        const ItemDef* item = ItemMgr::GetInfo(thing.id);
        return item && item->IsChestKey() ? 60 : thing.itemType == UIItemType::Stone ? 50 : 10;
    };
    std::ranges::stable_sort(things, std::greater(), worth);
    return things;
}

std::vector<Thing> GetRewards(const Battle& battle, const MsgCombatEndRsp& result)
{
    std::vector<GameThingInfo> brought = result.rewards;
    const BattleMode mode = battle.mode->mode;
    auto* gold = FindIn(brought, GameGoldCurrency, &GameThingInfo::thing);
    if (mode == BATTLE_MODE_RANDOM_DUNGEON && gold)
        gold->count -= std::min<int>(gold->count, result.randomDungeonResult->timeBonusGold); // shown separately
    if (mode == BATTLE_MODE_CITY_SIEGE && result.siegeBuilding != SIEGE_BUILDING_CITADEL)
        std::erase_if(brought, [](const GameThingInfo& reward) { return reward.thing == GameSiegeCurrency; });
    if (mode == BATTLE_MODE_CAMPAIGN && result.mana > 0)
        brought.push_back({.thing = GameAbilityCurrency, .count = result.mana});
    return SortedRewards(std::move(brought));
}

int GetPlayerExp(const MsgCombatEndRsp& result) { return CountOf(result, GameExp); }

int GetPlayerExp(const MsgCombatEndRsp& result, int star)
{
    if (result.playerXp.empty()) return GetPlayerExp(result); // the server sent only the total
    std::int64_t sum = 0;
    for (const int one : result.playerXp | std::views::take(star)) sum += std::max(one, 0);
    return static_cast<int>(std::min<std::int64_t>(sum, std::numeric_limits<int>::max()));
}

UIPlayerInfo GetLastPlayerInfo(const Player& player, int levelBefore, int gained)
{
    UIPlayerInfo info = UIPlayerInfo::Of(player);
    if (levelBefore > 0) info.level = std::min(levelBefore, info.level);
    info.expCurrent = std::max(player.Exp() - gained - PlayerMgr::ExpUpTo(info.level), 0);
    info.expTotal = PlayerMgr::GetLevelStaticInfo(std::min(info.level, PlayerMgr::kMostLevels - 1)).exp;
    return info;
}

std::optional<PromotionReady> GetPromotionReady(const MsgCombatEndRsp& result)
{
    if (!result.record.Has() || !result.firstTimeVictory) return {};
    const HeroMgr& heroes = Me().Get<HeroMgr>();
    for (const auto* rewards : {&result.rewards, &result.rewardsFirstConquering, &result.rewardsFullStar})
        for (const GameThingInfo& reward : *rewards)
            for (const ResultHero& fought : result.resultHeroes) {
                if (reward.thing != GameItem) break;
                const HeroMgr::Entry hero = heroes.Find(fought.hero->id);
                if (hero && hero->info.colorRank <= kLastPromotion && IsItemCanPromoteHero(reward.key, *hero))
                    return PromotionReady{hero->info.id, std::string(reward.key.Get())};
            }
    return {};
}

// ---- statistics

UICombatReportStats GetReportStats(const MsgCombatEndRsp& result)
{
    const std::string opponent = result.siegeOpponent.Has() ? result.siegeOpponent->name : result.pvpOpponent->userName;
    UICombatReportStats stats{.playerName = Me().Name(),
                              .opponentName = opponent.empty() ? Localisation::Get("CAMPAIGN/ENEMY_NAME") : opponent};
    const UICombatReplayInfo watched = GetCombatReplayInfo(); // a replay of other players has their names
    if (!watched.attacker.name.empty()) stats.playerName = watched.attacker.name;
    if (!watched.defender.name.empty()) stats.opponentName = watched.defender.name;
    stats.battleId = Battle::Current().id;
    stats.canShare = CanShare(Battle::Current());
    const BattleModeRow* row = Battle::Current().mode;
    stats.canReplay = !row || (row->mode != BATTLE_MODE_AUTOCHESS && row->mode != BATTLE_MODE_GUINNESS_CHALLENGE);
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
                        .frame = FrameColorOf(hero),
                        .starRating = hero.star,
                        .level = hero.level,
                        .damageDealt = Truncate(done.DamageTotalGiven()),
                        .damageTaken = Truncate(done.DamageTotalTaken()),
                        .healingDealt = Truncate(done.HealTotalGiven),
                        .energyCount = done.EnergyGenerated / UIEnergyGrid::ENERGY_DIVIDER,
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

UICombatReportStats GetStatsOfLog(const MsgCombatCommandSet& log)
{
    Fold(log);
    // Energy comes with time, and none has passed.
    for (const auto* heroes : {&log.header->playerHeroes, &log.header->enemyHeroes})
        for (const BattleHero& hero : *heroes)
            if (ICombatObject* fighter = CombatObjMgr::GetCalcAttacker(hero.heroId))
                fighter->ICO_CombatStats.EnergyGenerated = hero.tvCombatStats->energyGenerated;
    const UICombatReportStats stats = GetReportStats({});
    CombatObjMgr::Clear();
    CommandRunner::Clear();
    Battle::Enter();
    return stats;
}

} // namespace kelmor
