#include "battle/report/ReportFacts.h"

#include "battle/Battle.h"
#include "battle/ChessRows.h"
#include "battle/Modes.h"
#include "battle/Plan.h"
#include "battle/flow/CombatTracker.h"
#include "config/Configurations.h"
#include "config/Friendly.h"
#include "config/SheetTable.h"
#include "engine/Find.h"
#include "engine/Localisation.h"
#include "engine/Numbers.h"
#include "engine/Text.h"
#include "player/Price.h"
#include "ui/UIUtility.h"

#include <algorithm>
#include <fmt/format.h>

namespace kelmor
{
using namespace proto;

namespace
{
const Setting<int> kRiseTokens{"AutoChessLevelUpTicket", 0};

bool IsWon(const MsgCombatEndRsp& end) { return end.result == CombatResult_Victory; }

bool IsOneOf(BattleMode mode, std::initializer_list<BattleMode> modes) { return Contains(modes, mode); }
} // namespace

Text GetReportTitle(const Battle& battle, const MsgCombatEndRsp& end)
{
    const bool isWon = IsWon(end);
    switch (battle.mode->mode) {
    case BATTLE_MODE_DUNGEON:
        if (isWon) return {"REALMS/RESULT_VICTORY", {std::to_string(end.realmResult->tier)}};
        if (end.realmResult->stage != 0) return {"REALMS/RESULT_DEFEAT", {std::to_string(end.realmResult->stage)}};
        return "REALMS/RESULT_TOTALDEFEAT";
    case BATTLE_MODE_RANDOM_DUNGEON:
        return isWon ? "REALMS/RANDOM_DUNGEON_RESULT_VICTORY" : "REALMS/RANDOM_DUNGEON_RESULT_DEFEAT";
    default:
        return isWon ? "COMBAT/VICTORY" : "COMBAT/DEFEAT";
    }
}

// The leagues before and after a promotion in battle chess.
struct Promotion
{
    const AutoChessTiresInfo *from = nullptr, *to = nullptr; // null: there was none
};
static Promotion PromotionBy(const CombatPvpRatingNty& rating)
{
    static const SheetTable<AutoChessTiresInfo> s_leagues{"AutoChessTires", &DescribeChessTire};
    const ACLeagueType before = GetTierByRating(s_leagues.Rows(), rating.orgRating),
                       now = GetTierByRating(s_leagues.Rows(), rating.orgRating + rating.ratingOffset);
    return now > before ? Promotion{s_leagues.Find(before), s_leagues.Find(now)} : Promotion();
}

bool ShowsStars(const Battle& battle) { return IsOneOf(battle.mode->mode, {BATTLE_MODE_CAMPAIGN, BATTLE_MODE_AUTOCHESS}); }

std::vector<ReportFact> GetReportFacts(const Battle& battle, const MsgCombatEndRsp& end)
{
    std::vector<ReportFact> facts;
    const auto add = [&](const char* caption, int value) { facts.push_back({caption, UIUtility::NumFormat(value)}); };
    switch (battle.mode->mode) {
    case BATTLE_MODE_TOURNAMENT:
        if (IsWon(end)) add("SETTINGS/TOTAL_KILLS", static_cast<int>(end.enemyDeadHeros.size())); // else all are shown
        break;
    case BATTLE_MODE_ALLIANCE_WAR:
        if (!IsWon(end) || !end.firstTimeVictory) break;
        add("ALLIANCE/VICTORY_POINTS", end.allianceWarResult->victoryPoint);
        if (const int each = end.allianceWarResult->victoryPointGeneration; each > 0) add("ALLIANCE/POINTS_PER_MINUTE", each);
        break;
    case BATTLE_MODE_CITY_SIEGE:
        if (!IsWon(end)) break;
        add("SIEGE/GAIN", CountOf(end, GameSiegeCurrency));
        if (const Price stock{GameSiegeCurrency}; CountOf(end, GameSiegeCurrency) < 1 && stock.Held() >= stock.Limit())
            facts.back().value = Localisation::Get("SIEGE/NO_ROOM");
        break;
    case BATTLE_MODE_GUINNESS_CHALLENGE:
        if (!IsWon(end) || !end.duration.Has()) break;
        facts.push_back({end.breakRecord ? "REPORT/NEW_RECORD" : "REPORT/TIME", KUtility::GetFriendlyTimeString(end.duration)});
        break;
    case BATTLE_MODE_RANDOM_DUNGEON:
        facts.push_back({"REALMS/PROGRESS", fmt::format("{}%", RoundDown(end.randomDungeonResult->progress * 100.0f))});
        if (const int gold = end.randomDungeonResult->timeBonusGold; gold >= 1) add("REALMS/TIME_BONUS", gold);
        break;
    case BATTLE_MODE_AUTOCHESS:
        if (const int rating = end.pvpSelfMini->orgRating + end.pvpSelfMini->ratingOffset; rating >= 1)
            facts.push_back({"PVP/RATING", fmt::format("{} ({:+})", rating, int(end.pvpSelfMini->ratingOffset))});
        if (const auto [from, to] = PromotionBy(*end.pvpSelfMini); from && to) {
            const int tokens = std::max((to->tier - from->tier) * kRiseTokens, 0),
                      places = std::max(to->teamSlot - from->teamSlot, 0);
            facts.push_back({"AUTOCHESS/NEW_LEAGUE", Localisation::Get("AUTOCHESS/" + ToUpper(EnumName(to->tier)))});
            facts.push_back({Text("AUTOCHESS/DESCRIPTION_CONTENT1", {std::to_string(tokens), std::to_string(places)}), {}});
        }
        break;
    default:
        break;
    }
    return facts;
}

std::optional<float> GetDungeonProgress(const Battle& battle, const MsgCombatEndRsp& end)
{
    switch (battle.mode->mode) {
    case BATTLE_MODE_DUNGEON:
        return end.realmResult->progress;
    case BATTLE_MODE_RANDOM_DUNGEON:
        return end.randomDungeonResult->progress;
    default:
        return {};
    }
}

Text WhyInVain(const Battle& battle, const Text& usual)
{
    const Text known = battle.plan ? battle.plan->WhyGone() : Text();
    return known.IsEmpty() ? usual : known;
}

Text WhatItWasFor(const Battle& battle, const MsgCombatEndRsp& end)
{
    if (battle.mode->mode == BATTLE_MODE_TOURNAMENT) { // heroes that retreat count as beaten
        const std::size_t fell = end.result == CombatResult_Retreat ? end.resultHeroes.size() : end.deadHeroes.size();
        return {"REPORT/MATCH_POINTS", {std::to_string(end.enemyDeadHeros.size()), std::to_string(fell)}};
    }
    if (!IsWon(end)) return Text::Plain({});
    if (battle.mode->mode == BATTLE_MODE_GUINNESS_CHALLENGE) return "REPORT/PAID_ONCE";
    if (battle.mode->mode == BATTLE_MODE_CRUSADER) return "REPORT/CHEST_WAITS";
    if (battle.mode->mode == BATTLE_MODE_CITY_SIEGE && end.siegeBuilding != SIEGE_BUILDING_CITADEL)
        return "REPORT/FORTRESS_FALLEN";
    if (battle.mode->mode == BATTLE_MODE_ALLIANCE_WAR)
        return end.firstTimeVictory ? Text("REPORT/PLACE_IS_YOURS") : WhyInVain(battle, "REPORT/PLACE_WAS_TAKEN");
    return Text::Plain({});
}

Text RewardCustomisedText(const Battle& battle, const MsgCombatEndRsp& end)
{
    if (battle.mode->mode == BATTLE_MODE_CRUSADER && IsWon(end)) return "TOC/CHEST_WAITS";
    if (end.rewards.empty()) return Text::Plain({});
    const GameThing first = end.rewards.front().thing;
    if (battle.mode->mode == BATTLE_MODE_ALLIANCE_WAR && IsWon(end) && !end.firstTimeVictory) return WhatItWasFor(battle, end);
    if (battle.mode->mode == BATTLE_MODE_ALLIANCE_WAR)
        return first == GameFoodCurrency || first == GameWarToken || first == GameTournamentToken
                   ? Text("DAILYCHALLENGE/REFUND_HINT")
                   : Text::Plain({});
    const bool isRefund = end.rewards.size() == 1 && first == GameFoodCurrency;
    if (!isRefund ||
        !IsOneOf(battle.mode->mode, {BATTLE_MODE_CAMPAIGN, BATTLE_MODE_DAILY_CHALLENGE, BATTLE_MODE_SPECIAL_CHALLENGE,
                                     BATTLE_MODE_EVENT, BATTLE_MODE_RANDOM_CHALLENGE}))
        return Text::Plain({});
    return IsWon(end) ? "DAILYCHALLENGE/REFUND_FOOD_COMPLETE_HINT" : "DAILYCHALLENGE/REFUND_HINT";
}

bool IsSiegeRetreat(const Battle& battle, const MsgCombatEndRsp& end)
{
    return battle.mode->mode == BATTLE_MODE_CITY_SIEGE && end.result == CombatResult_Retreat && end.resultHeroes.empty();
}

} // namespace kelmor
