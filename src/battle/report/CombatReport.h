#pragma once

#include "engine/Color.h"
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

// The report of a victory in the campaign has opened. Announcements of newly unlocked features wait until the player leaves it.
inline kelmor::Event<> OnVictoryReported;
// A report has opened.
inline kelmor::Event<const Battle&> OnReportOpened;

// One of the player's heroes with the experience gained. The bar runs from 0 to 1 within a level; in modes where wounds remain,
// it shows the hero's health.
struct UICombatReportHeroInfo
{
    std::string id, model, awakeningType;
    std::string troopIcon; // the hero's soldiers in the campaign; empty: the usual ones
    int colorRank = 0, starRating = 0, level = 0;
    float expLast = 0, expCurrent = 0;
    bool isHealth = false; // these two are what is left of the hero's health
    int addExp = 0;
    int tacitGain = 0;        // gained tacit points
    bool isTacitFull = false; // there was no room for more
    bool levelUped = false, isDead = false;
    bool capped = false; // the hero has reached the player's level and can't rise further
    float delay = 0;     // seconds until the card appears
};
std::vector<UICombatReportHeroInfo> GetPlayerHeroes(const Battle& battle, const proto::MsgCombatEndRsp& result);

// An enemy and its remaining health, 0 to 1.
struct UIReportEnemyInfo
{
    std::string icon;
    Color frame;
    int starRating = 0;
    float left = 0;
};
std::vector<UIReportEnemyInfo> GetEnemies(const proto::MsgCombatEndRsp& result); // while the armies still exist

// Heroes first, then chest keys and stones. Without experience, speed bonuses and plunder, which are shown separately.
std::vector<Thing> GetRewards(const Battle& battle, const proto::MsgCombatEndRsp& result);
std::vector<Thing> SortedRewards(std::vector<proto::GameThingInfo> brought);

// The player before this battle; its experience is in its rewards.
int GetPlayerExp(const proto::MsgCombatEndRsp& result);
int GetPlayerExp(const proto::MsgCombatEndRsp& result, int star); // the experience for the stars up to this one
UIPlayerInfo GetLastPlayerInfo(const Player& player, int levelBefore, int gained);

// A reward of a first victory was the last item that a hero needed for the next rank.
struct PromotionReady
{
    std::string hero, item;
};
std::optional<PromotionReady> GetPromotionReady(const proto::MsgCombatEndRsp& result);

// What one army did. The bars compare it with the best of both sides.
struct UICombatReportHeroStatsInfo
{
    std::string id, icon;
    Color frame;
    int starRating = 0, level = 0;
    int damageDealt = 0, damageTaken = 0, healingDealt = 0;
    float energyCount = 0; // generated, in cells
    float dealtProgress = 0, takenProgress = 0, healingDealtProgress = 0;
};
enum class StatsWish
{
    None,
    Replay,
    Share,
    Revenge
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
    bool canReplay = true, canShare = false, canAvenge = false;
    bool mustChoose = false; // a reward, before the battle can be watched again
};
UICombatReportStats GetReportStats(const proto::MsgCombatEndRsp& result); // while the armies still exist
// Of a battle that isn't shown; only call it while no battle is running.
UICombatReportStats GetStatsOfLog(const proto::MsgCombatCommandSet& log);

} // namespace kelmor
