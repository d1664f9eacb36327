#pragma once

#include "collection/units/HeroCards.h"
#include "config/Deadline.h"
#include "proto/city.pb.h"
#include "proto/player.pb.h"
#include "ui/Things.h"

// What the screen "Quest" shows.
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
    bool keepTime = true; // false: the time tells when it begins
    Text objectiveStr;
    std::string progress; // "2/5"; empty: it isn't counted
    bool isFinished = false;
};

struct UIMissionItemInfo : UIQuestBaseInfo
{
    std::vector<UIBattlePlayerHeroInfo> heroInfoList; // who is on the way
    proto::MissionStateType state{};
    float needHourTime = 0;
    Text heroTagType; // who of this kind goes brings more
    int heroSlot = 0; // so many go
    Text bonusStr;
    bool specialbonus = false;
};

// Somebody who could go. Who bears the mission's tag stands first.
struct UIMissionHeroInfo : UIBattlePlayerHeroInfo
{
    bool inMissionProgress = false; // on another one
    bool bonusMark = false;
};

} // namespace kelmor
