#pragma once

#include "config/SheetThings.h"
#include "proto/city.pb.h"
#include "proto/player.pb.h"
#include "social/quests/Goals.h"

namespace kelmor
{

// The sheet "QuestInfo". Names and texts are keys.
struct ResQuestInfo
{
    std::string questID;
    int priority = 0; // the lowest comes first
    proto::QuestType questType{};
    bool showRemainTime = false;
    proto::GameEventType tempType{}; // the event that is counted
    std::string startTime, endTime;  // such as "18/00": the quest is available between these times
    int requireCount = 0, requireLevel = 0;
    std::string requireID; // what is counted: an item, a node, a building
    std::vector<SheetThing> rewards;
    proto::QuestConditionType conditionType{}; // has to be met before it is shown
    std::string conditionID;
    int conditionCount = 0;
    std::string locTagName, locTagDesc, locTagDetailDesc, locTagObjective, Icon;
    int frameColorRank = 0;
    std::string campaignLock; // a node that has to be open

    // Asks for all others of the day.
    bool IsExDaily() const
    {
        return questType == proto::QUEST_TYPE_DAILY && tempType == proto::GAME_EVENT_TYPE_QUESTCOMPLETE &&
               requireID == "AllDaily";
    }
    bool IsTimeLimit() const { return !startTime.empty() && !endTime.empty(); }
    bool IsCampaignLock() const { return !campaignLock.empty(); }
    bool IsCondition() const { return conditionType != proto::QUEST_CONDITION_INVALID; }
};

inline Goal GoalOf(const ResQuestInfo& info)
{
    return {.kind = info.tempType,
            .count = info.requireCount,
            .level = info.requireLevel,
            .id = info.requireID,
            .way = info.conditionID,
            .isDaily = info.questType == proto::QUEST_TYPE_DAILY};
}

inline void DescribeQuest(Columns<ResQuestInfo>& column)
{
    column("QuestID", &ResQuestInfo::questID).Key().Needed();
    column("Priority", &ResQuestInfo::priority);
    column("QuestType", &ResQuestInfo::questType, Match::Contains);
    column("ShowRemainTime", &ResQuestInfo::showRemainTime);
    column("QuestTemp", &ResQuestInfo::tempType, Match::Contains);
    column("StartTime", &ResQuestInfo::startTime);
    column("EndTime", &ResQuestInfo::endTime);
    column("RequireCount", &ResQuestInfo::requireCount);
    column("RequireLevel", &ResQuestInfo::requireLevel);
    column("RequireID", &ResQuestInfo::requireID);
    column.Numbered(1, ToGap, &ResQuestInfo::rewards, &DescribeRewardThing);
    column("ConditionType", &ResQuestInfo::conditionType, Match::Contains);
    column("ConditionID", &ResQuestInfo::conditionID);
    column("ConditionCount", &ResQuestInfo::conditionCount);
    column("LocTagName", &ResQuestInfo::locTagName);
    column("LocTagDesc", &ResQuestInfo::locTagDesc);
    column("LocTagDetailDesc", &ResQuestInfo::locTagDetailDesc);
    column("Icon", &ResQuestInfo::Icon);
    column("LocTagObjective", &ResQuestInfo::locTagObjective);
    column("FrameColorRank", &ResQuestInfo::frameColorRank);
    column("CampaignLock", &ResQuestInfo::campaignLock);
    if (column->questType >= proto::QUEST_TYPE_MAX) column.LeaveOut();
}

struct MissionReward
{
    proto::GameThing thing{};
    std::string id;
    int least = 0, most = 0;
};

// An errand for heroes: the sheet "QuestMissionInfo".
struct ResMissionInfo
{
    std::string questID;
    proto::QuestType questType{};
    proto::MissionHeroTagType requireType{}; // heroes with this tag improve the reward
    float needHourTime = 0;
    int requireHeroSlot = 0;          // exact number of heroes
    int requireLevel = 0, weight = 0; // from which level of the player on, and how often, it is offered
    std::vector<MissionReward> rewards;
    std::string rewardSpecial; // a loot table: with luck a chest of it
    int priority = 0;
    std::string locTagName, locTagDesc, locTagRuleDesc, Icon;
    int frameColorRank = 0;
};

inline void DescribeMission(Columns<ResMissionInfo>& column)
{
    column("QuestID", &ResMissionInfo::questID).Key().Needed();
    column("QuestType", &ResMissionInfo::questType, Match::Contains);
    column("RequireType", &ResMissionInfo::requireType, Match::Contains);
    column("NeedHourTime", &ResMissionInfo::needHourTime);
    column("RequireHeroSlot", &ResMissionInfo::requireHeroSlot);
    column("RequireLevel", &ResMissionInfo::requireLevel);
    column("Weight", &ResMissionInfo::weight);
    column.Numbered(1, ToGap, &ResMissionInfo::rewards, [](Columns<MissionReward>& part) {
        part("RewardThing{}", &MissionReward::thing).Needed();
        part("RewardID{}", &MissionReward::id);
        part("RewardCountMin{}", &MissionReward::least);
        part("RewardCountMax{}", &MissionReward::most);
    });
    column("RewardSpecial", &ResMissionInfo::rewardSpecial);
    column("Priority", &ResMissionInfo::priority);
    column("LocTagName", &ResMissionInfo::locTagName);
    column("LocTagDesc", &ResMissionInfo::locTagDesc);
    column("LocTagRuleDesc", &ResMissionInfo::locTagRuleDesc);
    column("Icon", &ResMissionInfo::Icon);
    column("FrameColorRank", &ResMissionInfo::frameColorRank);
}

// The probability of the special reward, 0 to 1. One half depends on the heroes with the mission's tag, the other on power.
inline float SpecialChance(int slots, int bearers, int power, int measure)
{
    if (slots < 1 || measure < 1) return 0;
    const auto all = static_cast<float>(slots);
    const float chance =
        0.5f * static_cast<float>(bearers) / all + 0.5f * static_cast<float>(power) / (all * static_cast<float>(measure));
    return std::clamp(chance, 0.0f, 1.0f);
}

} // namespace kelmor
