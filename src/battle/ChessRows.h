#pragma once

#include "config/SheetThings.h"
#include "proto/collection.pb.h"
#include "proto/pvp.pb.h"

#include <algorithm>
#include <string>
#include <vector>

// Battle chess, as the game, its reports and the practice server know it.
namespace kelmor
{

struct AutoChessTiresInfo
{
    proto::ACLeagueType tier{};
    int rating = 0;   // lowest rating in this league
    int teamSlot = 0; // number of pieces allowed on the board
    int tokenBonus = 5;
};
inline void DescribeChessTire(Columns<AutoChessTiresInfo>& column)
{
    column("Tier", &AutoChessTiresInfo::tier).Key();
    column("Rating", &AutoChessTiresInfo::rating);
    column("Team Slot", &AutoChessTiresInfo::teamSlot);
    column("Token Bonus", &AutoChessTiresInfo::tokenBonus);
}

struct AutoChessHeroCost
{
    int star = 0, cost = 0; // selling price
};
inline void DescribeChessCost(Columns<AutoChessHeroCost>& column)
{
    column("Star", &AutoChessHeroCost::star).Key();
    column("Cost", &AutoChessHeroCost::cost);
}

// The rewards for a range of ranks in a league, paid at each reset.
struct AutoChessLeagueReward
{
    proto::ACLeagueType league{};
    int rankMax = 1, rankMin = -1; // from the best to the last rank; negative: no lower limit
    std::vector<SheetThing> itemRewards;
    std::string locTitleKey;
    bool Holds(int rank) const { return rank >= rankMax && (rankMin < 0 || rank <= rankMin); }
};
inline void DescribeChessReward(Columns<AutoChessLeagueReward>& column)
{
    column("ACLeague", &AutoChessLeagueReward::league).Key();
    column("Rank Max", &AutoChessLeagueReward::rankMax);
    column("Rank Min", &AutoChessLeagueReward::rankMin);
    column.Numbered(1, 3, &AutoChessLeagueReward::itemRewards, &DescribeReward);
    column("LocTagTitle", &AutoChessLeagueReward::locTitleKey);
}

// The highest one that this rating reaches.
template <class Leagues>
proto::ACLeagueType GetTierByRating(const Leagues& leagues, int rating)
{
    proto::ACLeagueType best = proto::ACLeagueIron;
    for (const AutoChessTiresInfo& row : leagues)
        if (rating >= row.rating && row.tier > best) best = row.tier;
    return best;
}

struct ChessStrength
{
    int levels = 0; // for each star; 0: all pieces have level 1
    int rank = 10, abilityLevels = 10, power = 3000;
};
// The strength of a piece only depends on its stars, not on the player's own heroes.
inline proto::MemHero ToAutoChessMemHero(std::string_view hero, int star, const ChessStrength& strength = {})
{
    return {.id = std::string(hero),
            .level = strength.levels > 0 ? star * strength.levels : 1,
            .colorRank = strength.rank,
            .star = star,
            .exp = 0,
            .abilityLevels = std::vector<std::int32_t>(5, star * strength.abilityLevels),
            .state = proto::HERO_STATE_READY,
            .power = star * strength.power};
}

// The game and the practice server each read these settings in their own way: `Kind` is Setting or ServerSetting.
template <template <class> class Kind>
struct ChessSettings
{
    Kind<int> deck{"AutoChessDeckMaxCount", 7}, stars{"AutoChessMaxStarLimit", 5};
    Kind<bool> hasLevels{"AutoChessLevelBasedOnStar", false};
    Kind<int> levels{"AutoChessLevelBasedOnStarParam", 10}, rank{"AutoChessColorRank", 10},
        abilityLevels{"AutoChessHeroAbilityLevelMultiplier", 10}, power{"AutoChessHeroPowerMultiplier", 3000};

    proto::MemHero Piece(std::string_view hero, int star) const
    {
        return ToAutoChessMemHero(hero, star,
                                  {.levels = hasLevels.Get() ? levels.Get() : 0,
                                   .rank = rank.Get(),
                                   .abilityLevels = abilityLevels.Get(),
                                   .power = power.Get()});
    }
};

} // namespace kelmor
