#pragma once

#include "config/SheetColumns.h"
#include "proto/event.pb.h"
#include "proto/player.pb.h"

// Sheets of the festival ground: its endings and bosses. The client and the server share them.
namespace kelmor
{

// The sheet "EventInfo": when something begins, and how long it lasts.
struct ResEventInfo
{
    std::string eventID;
    proto::EventStartType startType{};
    std::string startTime;
    int keepTime = 0;
};
inline void DescribeEventInfo(Columns<ResEventInfo>& column)
{
    column("EventID", &ResEventInfo::eventID).Key();
    column("StartType", &ResEventInfo::startType, Match::Contains);
    column("StartTime", &ResEventInfo::startTime);
    column("KeepTime", &ResEventInfo::keepTime);
}

// The sheet "EventAction": what counts there, and what it pays.
struct ResEventAction
{
    std::string eventID;
    proto::GameEventType actionType{};
    std::string requireID;
    int requireLevel = 0;
    std::string rewardThing, rewardID;
    int rewardCount = 0, limitCount = 0;
};
inline void DescribeEventAction(Columns<ResEventAction>& column)
{
    column("EventID", &ResEventAction::eventID).Key();
    column("ActionType", &ResEventAction::actionType, Match::Contains);
    column("RequireID", &ResEventAction::requireID);
    column("RequireLevel", &ResEventAction::requireLevel);
    column("RewardThing", &ResEventAction::rewardThing);
    column("RewardID", &ResEventAction::rewardID);
    column("RewardCount", &ResEventAction::rewardCount);
    column("LimitCount", &ResEventAction::limitCount);
}

// The sheet "EndingEvent": what is said when a festival is over.
struct ResEventEnding
{
    std::string id, title, desc, store, hero;
};
inline void DescribeEventEnding(Columns<ResEventEnding>& column)
{
    column("Id", &ResEventEnding::id).Key();
    column("Title", &ResEventEnding::title);
    column("Desc", &ResEventEnding::desc);
    column("Store", &ResEventEnding::store);
    column("Hero", &ResEventEnding::hero);
}

// The sheet "EventBossCampaign".
struct ResEventBossInfo
{
    std::string name;
    std::string preCampaign;
    int chapter = 0;
    bool isFinal = false;
    std::string sceneName, icon, displayName, description, lootTable;
    int foodCost = 0;

    std::string EncounterId() const { return "EventBoss_" + name; }
};
inline void DescribeEventBoss(Columns<ResEventBossInfo>& column)
{
    column("Name", &ResEventBossInfo::name).Key();
    column("Pre Campaign", &ResEventBossInfo::preCampaign);
    column("Chapter", &ResEventBossInfo::chapter);
    column("Is Final", &ResEventBossInfo::isFinal);
    column("Scene Name", &ResEventBossInfo::sceneName);
    column("Icon", &ResEventBossInfo::icon);
    column("LocTagName", &ResEventBossInfo::displayName);
    column("LocTagDesc", &ResEventBossInfo::description);
    column("Loot Table", &ResEventBossInfo::lootTable);
    column("Food Cost", &ResEventBossInfo::foodCost);
}

} // namespace kelmor
