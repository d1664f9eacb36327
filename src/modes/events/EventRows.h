#pragma once

#include "config/SheetColumns.h"
#include "proto/event.pb.h"
#include "proto/shop.pb.h"
#include "social/quests/QuestRows.h"

// The sheets behind the screen of events, for the game and its server.
namespace kelmor
{

template <class Row>
void DescribeRewards(Columns<Row>& column)
{
    column.Numbered(1, ToGap, &Row::rewards, &DescribeRewardThing);
}

// The sheet "SyntheticalEvent": the entries of the event screen. Titles and names are keys.
struct ResSyntheticalEventInfo
{
    std::string id;
    proto::SyntheticalType type{};
    std::string title, buttonName;
    std::string textureModel; // the character shown beside it
};
inline void DescribeSyntheticalEvent(Columns<ResSyntheticalEventInfo>& column)
{
    column("Id", &ResSyntheticalEventInfo::id).Key().Needed();
    column("Type", &ResSyntheticalEventInfo::type);
    column("Title", &ResSyntheticalEventInfo::title);
    column("Model", &ResSyntheticalEventInfo::textureModel);
    column("ButtonName", &ResSyntheticalEventInfo::buttonName);
}

// News: "EventNotice".
struct ResEventNoticeInfo
{
    std::string id, icon, eventDesc;
    std::string dialogName, screenName, buildingName; // where it leads
    float aspectRatio = 1;                            // of the picture: its height by its width
    bool HasLink() const { return !dialogName.empty() || !screenName.empty() || !buildingName.empty(); }
    const std::string& Key() const { return id; }
};
inline void DescribeEventNotice(Columns<ResEventNoticeInfo>& column)
{
    column("Id", &ResEventNoticeInfo::id).Key().Needed();
    column("Icon", &ResEventNoticeInfo::icon);
    column("EventDesc", &ResEventNoticeInfo::eventDesc);
    column("DialogName", &ResEventNoticeInfo::dialogName);
    column("ScreenName", &ResEventNoticeInfo::screenName);
    column("BuildingName", &ResEventNoticeInfo::buildingName);
    column("AspectRatio", &ResEventNoticeInfo::aspectRatio);
}

// A stage of the purchases in a row: "ContinuousPurchase".
struct ResContinuousPurchase
{
    std::string id, title, desc;
    std::string icon, texture; // texture: a larger picture, shown instead of the icon
    std::string loot;          // a table
};
inline void DescribeContinuousPurchase(Columns<ResContinuousPurchase>& column)
{
    column("Id", &ResContinuousPurchase::id).Key().Needed();
    column("Title", &ResContinuousPurchase::title);
    column("Desc", &ResContinuousPurchase::desc);
    column("Icon", &ResContinuousPurchase::icon);
    column("Texture", &ResContinuousPurchase::texture);
    column("Loot", &ResContinuousPurchase::loot);
}

// Rewards for spending: the sheet "PurchaseEvent".
struct ResPurchaseEvent
{
    std::string id;
    proto::PurchaseEventType type{};
    int condition = 0;
    std::string desc; // {0}: the condition
    std::vector<SheetThing> rewards;
};
inline void DescribePurchaseEvent(Columns<ResPurchaseEvent>& column)
{
    column("PurchaseId", &ResPurchaseEvent::id).Key().Needed();
    column("Type", &ResPurchaseEvent::type);
    column("Condition", &ResPurchaseEvent::condition);
    column("Desc", &ResPurchaseEvent::desc);
    DescribeRewards(column);
}

// The sheet "LevelPackage": the rewards for reaching levels.
struct ResLevelPackage
{
    int id = 0, level = 0;
    std::string claimDesc; // {0}: the level
    std::vector<SheetThing> rewards;
};
inline void DescribeLevelPackage(Columns<ResLevelPackage>& column)
{
    column("Package", &ResLevelPackage::id).Key().Needed();
    column("Level", &ResLevelPackage::level);
    column("ClaimDesc", &ResLevelPackage::claimDesc);
    column.Numbered(1, ToGap, &ResLevelPackage::rewards, [](Columns<SheetThing>& part) {
        part("Thing {}", &SheetThing::thing).Needed();
        part("Thing Id {}", &SheetThing::id);
        part("Thing Count {}", &SheetThing::count);
    });
}

} // namespace kelmor
