#pragma once

#include "collection/units/HeroCards.h"
#include "config/Deadline.h"
#include "proto/city.pb.h"
#include "proto/player.pb.h"
#include "ui/Things.h"

// Records for the screen "Quest".
namespace kelmor
{

struct UIQuestBaseInfo
{
    proto::QuestType questType{};
    std::string questID, questIcon;
    int priority = 0, colorRank = 0;
    Text questName, description, detailDesc;
    bool claim = false; // its reward waits
    Deadline remainTime;
    std::vector<Thing> rewards;
    const std::string& Key() const { return questID; }
};

struct UIQuestItemInfo : UIQuestBaseInfo
{
    proto::GameEventType tempType{};
    bool showRemainTime = false;
    bool keepTime = true; // false: the time is the beginning
    Text objectiveStr;
    std::string progress; // "2/5"; empty: it isn't counted
    bool isFinished = false;
};

struct UIMissionItemInfo : UIQuestBaseInfo
{
    std::vector<UIBattlePlayerHeroInfo> heroInfoList; // the heroes on the mission
    proto::MissionStateType state{};
    float needHourTime = 0;
    Text heroTagType; // heroes of this kind improve the reward
    int heroSlot = 0; // number of heroes
    Text bonusStr;
    bool specialbonus = false;
};

// A hero that is available for a mission. Heroes with the mission's tag come first.
struct UIMissionHeroInfo : UIBattlePlayerHeroInfo
{
    bool inMissionProgress = false; // on another mission
    bool bonusMark = false;
};

} // namespace kelmor
