#pragma once

#include "config/Series.h"
#include "config/SheetColumns.h"
#include "engine/Color.h"
#include "proto/shared.pb.h"

// The awakening sheets: the heroes that can awaken, the effect of each awakening type, and the trials.
namespace kelmor
{

// The sheet "Awakening": one row for each hero and awakening type.
struct ResAwakening
{
    std::string awakeningId;
    std::string awakeningScroll, awakeninScrollShard; // ids of items
    std::string heroId;
    std::string awakenBoss; // has the same ability
    std::string awakeningType;
    std::string bossId; // id of the trial
    std::string ability;
    proto::GameThing buyShardCurrency{};
    int buyShardPrice = 0;
};

inline void DescribeAwakening(Columns<ResAwakening>& column)
{
    column("AwakeningId", &ResAwakening::awakeningId);
    column("AwakeningScroll", &ResAwakening::awakeningScroll);
    column("AwakeningScrollShard", &ResAwakening::awakeninScrollShard);
    column("HeroId", &ResAwakening::heroId);
    column("AwakenBoss", &ResAwakening::awakenBoss);
    column("AwakeningType", &ResAwakening::awakeningType);
    column("CampaignId", &ResAwakening::bossId);
    column("AwakeningAbility", &ResAwakening::ability);
    column("BuyShardCurrency", &ResAwakening::buyShardCurrency);
    column("BuyShardPrice", &ResAwakening::buyShardPrice);
}

// The sheet "AwakeningInfo": an awakening type.
struct ResAwakeningInfo
{
    std::string awakeningType;
    int priority = 0; // the best type has the highest
    std::string awakeningFx, crownFx;
    int rank = 0;  // identifies the type of units of which only the rank is known
    int count = 0; // number of shards for a scroll
    int power = 0;
    std::string shardFrame, scrollFrame, awakenLoc, heroFrame, scrollIcon;
    Color heroFrameColor = kWhite;
    bool tournamentLock = false;
};

inline void DescribeAwakeningInfo(Columns<ResAwakeningInfo>& column)
{
    column("AwakeningType", &ResAwakeningInfo::awakeningType).Key();
    column("Priority", &ResAwakeningInfo::priority);
    column("AwakeningFx", &ResAwakeningInfo::awakeningFx);
    column("CrownFx", &ResAwakeningInfo::crownFx);
    column("Rank", &ResAwakeningInfo::rank);
    column("UnlockCount", &ResAwakeningInfo::count);
    column("Power", &ResAwakeningInfo::power);
    column("ShardFrame", &ResAwakeningInfo::shardFrame);
    column("ScrollFrame", &ResAwakeningInfo::scrollFrame);
    column("AwakenLoc", &ResAwakeningInfo::awakenLoc);
    column("AwakenHeroFrame", &ResAwakeningInfo::heroFrame);
    column("AwakenHeroFrameColor", &ResAwakeningInfo::heroFrameColor);
    column("ScrollIcon", &ResAwakeningInfo::scrollIcon);
    column("TournamentLock", &ResAwakeningInfo::tournamentLock);
}

// The sheet "AwakeningTrial".
struct ResAwakeningTrial
{
    std::string campaignId, sceneName, nameKey, descKey, promptNameKey, promptDescKey;
    std::vector<int> foodCost; // by the number of earlier tries

    std::string EncounterId() const { return "Awakening_" + campaignId; }
    int GetFoodCost(int tries) const { return ValueAfter(foodCost, tries); }
};

inline void DescribeAwakeningTrial(Columns<ResAwakeningTrial>& column)
{
    column("CampaignId", &ResAwakeningTrial::campaignId).Key();
    column("SceneName", &ResAwakeningTrial::sceneName);
    column("NameKey", &ResAwakeningTrial::nameKey);
    column("DescKey", &ResAwakeningTrial::descKey);
    column("PromptNameKey", &ResAwakeningTrial::promptNameKey);
    column("PromptDescKey", &ResAwakeningTrial::promptDescKey);
    column("FoodCost", &ResAwakeningTrial::foodCost, ';');
}

} // namespace kelmor
