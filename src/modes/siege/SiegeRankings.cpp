#include "modes/siege/SiegeRankings.h"

#include "config/Configurations.h"
#include "config/ServerTime.h"
#include "config/Session.h"
#include "config/SheetTable.h"
#include "modes/siege/SiegeMgr.h"
#include "net/Send.h"
#include "player/Player.h"
#include "social/Leagues.h"
#include "ui/RewardTiers.h"
#include "ui/Seen.h"
#include "ui/UIUtility.h"

#include <map>

namespace kelmor
{
using namespace proto;

namespace
{
const SheetTable<SiegeTiersInfo> s_tiers{"SiegeTiers", &DescribeSiegeTier, {.repeated = Repeated::Collect}};
// When each week's rewards are sent, in seconds after Thursday 0:00 UTC, the weekday of 1 January 1970; below 0: unknown.
const Setting<int> kWeekEnd{"SiegeWeekEnd", -1};
Session<std::map<SiegeLeaderBoardType, MsgSiegeLeaderBoardRsp>> s_boards;
kelmor::Event<> s_onUpdate;

std::vector<RankingLine> RowsOf(int tab)
{
    std::vector<RankingLine> lines;
    for (const SiegeLeaderBoardEntry& entry : (*s_boards)[SiegeLeaderBoardType(tab)].siegeLeaderBoard)
        lines.push_back({.playerId = entry.userId, .place = entry.rank, .values = {UIUtility::NumFormat(entry.rating)}});
    return lines;
}

RankingLine OwnLine(int tab)
{
    if (!s_boards->contains(SiegeLeaderBoardType(tab))) return {};
    const MsgSiegeLeaderBoardRsp& board = (*s_boards)[SiegeLeaderBoardType(tab)];
    return {.playerId = Me().UserId(),
            .place = board.rank,
            .values = {UIUtility::NumFormat(tab == SIEGE_LB_RATING ? board.rating : board.resource)}};
}

Outcome<Answer> AskFor(int tab) { return Send<MSG_SIEGE_LEADER_BOARD_REQ>({.type = SiegeLeaderBoardType(tab)}); }

Deadline WeekEnd()
{
    constexpr std::int64_t kWeek = 604'800;
    const std::int64_t now = KUtility::NowSecond();
    return kWeekEnd < 0 ? Deadline() : Deadline::At(now + kWeek - (now - kWeekEnd) % kWeek);
}

// Empty for a tier that only requires a rating.
Text SpanOf(const SiegeTiersInfo& row)
{
    if (row.rankMin < 1 && row.rankMax < 1) return {};
    if (row.rankMin < 1) return Text("SIEGE/RANK_FROM", {std::to_string(row.rankMax)});
    if (row.rankMin == row.rankMax) return Text("SIEGE/RANK_ONE", {std::to_string(row.rankMax)});
    return Text("SIEGE/RANK_SPAN", {std::to_string(row.rankMax), std::to_string(row.rankMin)});
}
} // namespace

void AddSiegeRankings()
{
    AddRankingBoard({.dialog = "SiegeRanking",
                     .title = "SIEGE/RANKING",
                     .columns = {"SIEGE/RANKING_VALUE"},
                     .tabs = {"SIEGE/RANKING_RATING", "SIEGE/RANKING_RESOURCE"},
                     .ask = &AskFor,
                     .rows = &RowsOf,
                     .own = &OwnLine,
                     .rewards = [](int) { SiegeMgr::Instance().ShowRewards(); },
                     .onUpdate = &s_onUpdate});
}

void ShowSiegeRankings() { ShowRanking("SiegeRanking"); }

// Asks for the player's place each time, because every raid changes it.
Process SiegeMgr::ShowRewards()
{
    const auto turn = m_deed.Take();
    const Sight before;
    if (!turn || !co_await m_deed.Call<MSG_SIEGE_LEADER_BOARD_REQ>({.type = SIEGE_LB_RATING}) || !before.IsSeen()) co_return;
    const int rank = (*s_boards)[SIEGE_LB_RATING].rank, rating = (*s_boards)[SIEGE_LB_RATING].rating;
    std::vector<RewardTier> tiers;
    const SiegeTiersInfo* own = rank > 0 ? FindSiegeTier(s_tiers.Rows(), rank, rating) : nullptr;
    for (const SiegeTiersInfo& row : s_tiers.Rows()) {
        RewardTier tier{.who = SpanOf(row), .isOwn = &row == own};
        tier.things = ThingsOf(InfosOf(row.itemRewards));
        if (row.ratingMin > 0) tier.least = Text("REPORT/RATING", {UIUtility::NumFormat(row.ratingMin)});
        tiers.push_back(std::move(tier));
    }
    kelmor::Show(RewardTiers{
        .title = "SIEGE/REWARDS_MENU_TITLE", .text = "SIEGE/REWARDS_TEXT", .until = WeekEnd(), .tiers = std::move(tiers)});
}

void HandleSiegeLeaderboardResponse(MsgSiegeLeaderBoardRsp& answer)
{
    KnowThoseOn(answer.siegeLeaderBoard);
    const bool isRating = answer.type == SIEGE_LB_RATING;
    if (isRating) TraceRank("player_siege_rank_change", (*s_boards)[answer.type].rank, answer.rank);
    if (isRating && answer.rating.Has()) Me().siegeRating = answer.rating;
    (*s_boards)[answer.type] = std::move(answer);
    s_onUpdate();
}

} // namespace kelmor
