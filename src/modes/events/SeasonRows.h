#pragma once

#include "config/SheetColumns.h"
#include "config/SheetRows.h"
#include "proto/event.pb.h"
#include "social/quests/QuestRows.h"

namespace kelmor
{

// The sheet "SeasonEvent": tasks that bring points, and rewards for points.
struct ResSeasonEventInfo
{
    std::string id;
    int missionId = 0;
    proto::SeasonEventType type{};
    std::string claimDesc, icon; // a key; a picture
    int requirementCount = 0;    // points needed for a reward
    proto::GameEventType condition{};
    std::string conditionId;
    int conditionCount = 0, conditionLevel = 0;
    int activeness = 0; // points for finishing the task
    std::vector<SheetThing> rewards;
    std::string predecessorNode; // id of a task that must be finished first
    int starCount = 0;
};

inline Goal GoalOf(const ResSeasonEventInfo& node)
{
    return {.kind = node.condition,
            .count = node.conditionCount,
            .level = node.conditionLevel,
            .id = node.conditionId,
            .way = node.conditionId};
}

inline void DescribeSeasonEvent(Columns<ResSeasonEventInfo>& column)
{
    column("PurchaseId", &ResSeasonEventInfo::id).Key().Needed();
    column("MissionId", &ResSeasonEventInfo::missionId);
    column("Type", &ResSeasonEventInfo::type);
    column("Desc", &ResSeasonEventInfo::claimDesc);
    column("Icon", &ResSeasonEventInfo::icon);
    column("RequireCount", &ResSeasonEventInfo::requirementCount);
    column("Condition", &ResSeasonEventInfo::condition, Match::Contains);
    column("ConditionId", &ResSeasonEventInfo::conditionId);
    column("ConditionCount", &ResSeasonEventInfo::conditionCount);
    column("ConditionLevel", &ResSeasonEventInfo::conditionLevel);
    column("Activeness", &ResSeasonEventInfo::activeness);
    column.Numbered(1, ToGap, &ResSeasonEventInfo::rewards, &DescribeRewardThing);
    column("PredecessorNode", &ResSeasonEventInfo::predecessorNode);
    column("StarCount", &ResSeasonEventInfo::starCount);
}
// Leaves out tasks without a mission.
inline void DescribeSeasonNode(Columns<ResSeasonEventInfo>& column)
{
    DescribeSeasonEvent(column);
    if (column->missionId == 0) column.LeaveOut();
}
inline constexpr SheetRules kSeasonNodes{.tab = "SeasonEventMissionDetail", .repeated = Repeated::Refuse},
    kSeasonMilestones{.tab = "SeasonEventTotal", .repeated = Repeated::Refuse};

// The sheet "SeasonEventMission": a mission groups several tasks in one row of the screen.
struct resEventMission
{
    int missionId = 0;
    std::string icon, missionDesc;
};

inline void DescribeSeasonMission(Columns<resEventMission>& column)
{
    column("MissionId", &resEventMission::missionId).Key().Needed();
    column("Icon", &resEventMission::icon);
    column("Desc", &resEventMission::missionDesc);
}

} // namespace kelmor
