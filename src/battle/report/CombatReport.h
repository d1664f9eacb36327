#pragma once

#include "engine/Event.h"
#include "player/PlayerSnapshot.h"
#include "proto/battle.pb.h"
#include "ui/Things.h"

#include <optional>
#include <string>
#include <vector>

// What the reports show of a battle that has just ended.
namespace kelmor
{

struct Battle;

// The player has seen a first victory: its node's full name. Whoever opens something by it may tell so now.
inline kelmor::Event<const std::string&> OnFirstVictorySeen;

// One of those who fought, and what he has learned. His bar runs from 0 to 1 within a level; where wounds stay, it is his
// health.
struct UICombatReportHeroInfo
{
    std::string id, model;
    std::string troopIcon; // who followed him in the campaign; empty: his usual soldiers
    int colorRank = 0, starRating = 0, level = 0;
    float expLast = 0, expCurrent = 0;
    int addExp = 0;
    int tacitGain = 0; // how much more his soldiers trust him
    bool levelUped = false, isDead = false;
    bool capped = false; // he can't pass the player's level
    float delay = 0;     // seconds until his card comes
};
std::vector<UICombatReportHeroInfo> GetPlayerHeroes(const Battle& battle, const proto::MsgCombatEndRsp& result);

// One of those against whom it went, and what is left of him: 0 to 1.
struct UIReportEnemyInfo
{
    std::string icon;
    int colorRank = 0, starRating = 0;
    float left = 0;
};
std::vector<UIReportEnemyInfo> GetEnemies(const proto::MsgCombatEndRsp& result); // while the armies still stand

// Heroes first, then chests and stones. Experience is told elsewhere, and so is what was paid for speed or plundered.
std::vector<Thing> GetRewards(const Battle& battle, const proto::MsgCombatEndRsp& result);
std::vector<Thing> SortedRewards(std::vector<proto::GameThingInfo> brought);

// The player before this battle; its experience is in its rewards.
int GetPlayerExp(const proto::MsgCombatEndRsp& result);
int GetPlayerExp(const proto::MsgCombatEndRsp& result, int star); // up to this star; it tells what each new one brings
UIPlayerInfo GetLastPlayerInfo(const Player& player, int levelBefore, int gained);

// Something brought by a first victory completes what a hero needs for his next rank.
struct PromotionReady
{
    std::string hero, item;
};
std::optional<PromotionReady> GetPromotionReady(const proto::MsgCombatEndRsp& result);

// What one army did. The bars compare it with the best of both sides.
struct UICombatReportHeroStatsInfo
{
    std::string id, icon;
    int colorRank = 0, starRating = 0, level = 0;
    int damageDealt = 0, damageTaken = 0, healingDealt = 0;
    float energyCount = 0; // generated, in cells
    float dealtProgress = 0, takenProgress = 0, healingDealtProgress = 0;
};
enum class StatsWish
{
    None,
    Replay,
    Share
};
struct UICombatReportStats
{
    using Answer = StatsWish;
    std::string playerName, opponentName;
    std::vector<UICombatReportHeroStatsInfo> playerHeroes, opponentHeros;
    int playerDamageSummary = 0, opponentDamageSummary = 0; // of all armies, and of the player's spell
    int playerHealingSummary = 0, opponentHealingSummary = 0;
    int spellDamage = 0, spellHealing = 0;
    std::int64_t battleId = 0;
    bool canReplay = true, canShare = false;
};
UICombatReportStats GetReportStats(const proto::MsgCombatEndRsp& result); // while the armies still stand
UICombatReportStats GetStatsOfLog(const proto::MsgCombatCommandSet& log); // of one that nobody watches; between battles only

} // namespace kelmor
