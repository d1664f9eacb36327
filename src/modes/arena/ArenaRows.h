#pragma once

#include "config/SheetColumns.h"
#include "proto/pvp.pb.h"

#include <string>
#include <vector>

// The arena's sheets, as the game and the practice server read them.
namespace kelmor
{

struct PvpDayReward
{
    std::string item;
    int count = 0;
};

// The daily rewards for a range of ranks in a league.
struct PvpTiresInfo
{
    proto::LeagueType league{};
    int rankMax = 1, rankMin = -1; // from the best to the last one
    bool rankMinInf = false;       // includes all lower ranks
    int ratingMin = 1, pvpPoint = 0, gemCurrency = 0;
    std::vector<PvpDayReward> itemRewards; // from Sunday on
    std::string locTitleKey;

    bool Holds(int rank) const { return rank >= rankMax && (rankMinInf || rank <= rankMin); }
};
inline void DescribePvpTire(Columns<PvpTiresInfo>& column)
{
    column("League", &PvpTiresInfo::league).Key();
    column("Rank Max", &PvpTiresInfo::rankMax);
    column("Rank Min", &PvpTiresInfo::rankMin);
    column("Rating Min", &PvpTiresInfo::ratingMin);
    column("PVP Currency", &PvpTiresInfo::pvpPoint);
    column("Gem Currency", &PvpTiresInfo::gemCurrency);
    column.Numbered(1, 7, &PvpTiresInfo::itemRewards, [](Columns<PvpDayReward>& day) {
        day("Day {} Reward", &PvpDayReward::item);
        day("Day {} Qty", &PvpDayReward::count);
        if (day->item.empty() || day->count == 0) *day = {}; // half a reward is none
    });
    column("LocTagTitle", &PvpTiresInfo::locTitleKey);
    column->rankMinInf = column->rankMin < 0;
}

struct PvpLeagueInfo
{
    proto::LeagueType league{};
    std::string item;
    int refreshCost = 9999; // of other opponents, in gold
    int ratingMin = 0;      // lowest rating in this league
};
inline void DescribePvpLeague(Columns<PvpLeagueInfo>& column)
{
    column("League", &PvpLeagueInfo::league).Key();
    column("Item", &PvpLeagueInfo::item);
    column("Refresh Cost", &PvpLeagueInfo::refreshCost);
    column("Rating Min", &PvpLeagueInfo::ratingMin);
}

} // namespace kelmor
