#pragma once

#include "proto/battle.pb.h"
#include "ui/Things.h"

#include <string>
#include <vector>

// What the reports show of a battle that has just ended.
namespace kelmor
{

// One of those who fought, and what he has learned. His bar runs from 0 to 1 within a level.
struct UICombatReportHeroInfo
{
    std::string id, icon;
    int colorRank = 0, starRating = 0, level = 0;
    float expLast = 0, expCurrent = 0;
    int addExp = 0;
    bool levelUped = false, capped = false, isDead = false;
};
std::vector<UICombatReportHeroInfo> GetPlayerHeroes(const proto::MsgCombatEndRsp& result);

// Heroes first, then chests and stones. Experience is told elsewhere.
std::vector<Thing> GetRewards(const proto::MsgCombatEndRsp& result);

// What one army did. The bars compare it with the best of both sides.
struct UICombatReportHeroStatsInfo
{
    std::string id, icon;
    int colorRank = 0, starRating = 0, level = 0;
    int damageDealt = 0, damageTaken = 0, healingDealt = 0;
    float dealtProgress = 0, takenProgress = 0, healingDealtProgress = 0;
};
struct UICombatReportStats
{
    using Answer = bool; // to watch it again
    std::string playerName, opponentName;
    std::vector<UICombatReportHeroStatsInfo> playerHeroes, opponentHeros;
    int playerDamageSummary = 0, opponentDamageSummary = 0; // of all armies, and of the player's spell
    int playerHealingSummary = 0, opponentHealingSummary = 0;
    int spellDamage = 0, spellHealing = 0;
    std::int64_t battleId = 0;
};
UICombatReportStats GetReportStats(const proto::MsgCombatEndRsp& result); // while the armies still stand

} // namespace kelmor
