#pragma once

#include "config/Days.h"
#include "config/Series.h"
#include "config/SheetColumns.h"
#include "engine/Find.h"
#include "proto/event.pb.h"

#include <array>

// The sheets of dungeons, their tiers and chests, and of random dungeons. Client and server share them.
namespace kelmor
{

struct ResDungeonDef
{
    std::string defId;
    std::string avialableIcon, clearedIcon; // of a chest; of messages about the dungeon
    std::string locTagName;
    std::string iconModel; // the model in the list
    // All nodes that must be won to unlock it; empty: the condition of its node on the map.
    std::vector<std::string> preCampaignsOverride;
    std::string locLockTip;   // {0}: its name, {1}: the number of the node that opens it
    std::string locUnlockTip; // {0}: its name

    bool CheckPreCampaign(std::string_view node) const { return Contains(preCampaignsOverride, node); }
};
inline void DescribeDungeon(Columns<ResDungeonDef>& column)
{
    column("ID", &ResDungeonDef::defId).Key();
    column("Stage Available Icon", &ResDungeonDef::avialableIcon);
    column("Stage Cleared Icon", &ResDungeonDef::clearedIcon);
    column("LocTagName", &ResDungeonDef::locTagName);
    column("Dungeon Model", &ResDungeonDef::iconModel);
    column("PreCampaignsOverride", &ResDungeonDef::preCampaignsOverride, ';');
    column("LockTipDesc", &ResDungeonDef::locLockTip);
    column("UnlockTipDesc", &ResDungeonDef::locUnlockTip);
}

struct ResDungeonTier
{
    std::string defId;
    int tier = 0;
    std::vector<int> foodCost; // of the first try of a day, the second and so on
    int stageCount = 0;
    std::string realmId;
    std::vector<int> dayofweeks; // days with a free first try; 0: Sunday
    std::vector<std::string> runeIcons;

    bool IsFreeDay(int weekday) const { return Contains(dayofweeks, weekday); }
    int CostOf(int tries) const { return ValueAfter(foodCost, tries); } // `tries`: today's tries so far
};
inline void DescribeDungeonTier(Columns<ResDungeonTier>& column)
{
    column("ID", &ResDungeonTier::defId).Key();
    column("Tier", &ResDungeonTier::tier).Key();
    column("Food Cost", &ResDungeonTier::foodCost, ';');
    column("Stage Count", &ResDungeonTier::stageCount);
    column("Realm ID", &ResDungeonTier::realmId);
    column("Free DayOfWeek", &ResDungeonTier::dayofweeks, ';');
    column("RuneIcon", &ResDungeonTier::runeIcons, ';');
}

struct ResDungeonStage
{
    std::string defId;
    int tier = 0, stage = 0; // from 1
    std::string reward1Type, table;
    int reward1Qty = 0;
};
inline void DescribeDungeonStage(Columns<ResDungeonStage>& column)
{
    column("ID", &ResDungeonStage::defId).Key();
    column("Tier", &ResDungeonStage::tier).Key();
    column("Stage", &ResDungeonStage::stage).Key();
    column("Reward 1", &ResDungeonStage::reward1Type);
    column("Loot Table", &ResDungeonStage::table);
    column("Reward Qty 1", &ResDungeonStage::reward1Qty);
}

// The price of the next try. One try a day is free: on any day while only one dungeon is open, otherwise on the dungeon's free
// days. Days are those of the player's time zone.
struct DungeonDay
{
    DungeonDay(const Days& days, const proto::Dungeon& dungeon)
        : weekday((days.Today() + kFirstDay) % 7), tries(days.IsToday(dungeon.time / 1000) ? int(dungeon.tryTime) : 0),
          isFreeUsed(days.IsToday(dungeon.freeUpdateTime / 1000))
    {}
    static constexpr int kFirstDay = 4; // 1970 began on a Thursday
    int weekday;                        // 0: Sunday
    int tries;                          // today
    bool isFreeUsed;
};
inline int DungeonCost(const ResDungeonTier& tier, const DungeonDay& today, int openDungeons)
{
    const bool isFree = today.tries == 0 && !today.isFreeUsed && (openDungeons == 1 || tier.IsFreeDay(today.weekday));
    return isFree ? 0 : tier.CostOf(today.tries);
}

struct RandomDungeonDef
{
    std::string id;
};
inline void DescribeRandomDungeon(Columns<RandomDungeonDef>& column) { column("ID", &RandomDungeonDef::id).Key().Needed(); }

struct RandomDungeonTier
{
    std::string id;
    proto::CampaignDifficulty difficulty = proto::CampaignDifficultyUnknown;
    std::string realmId;
};
inline void DescribeRandomDungeonTier(Columns<RandomDungeonTier>& column)
{
    column("ID", &RandomDungeonTier::id).Key();
    column("Triggering Difficulty", &RandomDungeonTier::difficulty, Match::Contains).Key().Needed();
    column("Realm ID", &RandomDungeonTier::realmId);
}

} // namespace kelmor
