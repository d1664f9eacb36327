#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>

// What the tutorial has to know, and what it has taught. Everybody may tell and ask before there is a tutorial.
//     Lessons::Trigger(TutorialEventTrigger::ManorEntry);            a moment
//     Lessons::Enter(TutorialEventCondition::In_Manor);              a state
//     if (Lessons::IsDone("TutorialComplete")) ...
namespace kelmor
{

namespace proto
{
struct KDate;
struct MsgTutorialLessonUpdate;
} // namespace proto

enum class TutorialEventTrigger
{
    None, // nothing happened: a lesson without a trigger may begin
    DeployEnter,
    DeployExit,
    FlyoverEnter,
    CombatStart,
    CombatResultConfirm,
    HeroAbilityCast,
    CombatEnd,
    GameEntry,
    CombatBeginMovingDeploy,
    ManorEntry,
    CampaignEntry,
    SetupConifrm,
    EditTeamConfirm
};

enum class TutorialEventCondition
{
    None, // for lessons: any state will do
    In_Manor,
    In_HeroTemple,
    In_ChestBuilding,
    In_Battle,
    In_Battle_PVE,
    In_Battle_PVP,
    In_Battle_TOC,
    In_Battle_TEST,
    In_Battle_TUTORIAL,
    In_Campaign,
    In_Quest,
    In_RolSetup,
    In_PvpBuilding,
    In_Siege,
    In_AllianceWar
};

class Lessons
{
public:
    static void Trigger(TutorialEventTrigger trigger);
    static Event<TutorialEventTrigger>& OnTrigger();

    static void Enter(TutorialEventCondition condition); // ends all others
    static void Add(TutorialEventCondition condition);   // beside the others
    static void Leave(TutorialEventCondition condition);
    static void LeaveAll();
    static bool IsIn(TutorialEventCondition condition);
    // Told also when one is entered that already holds; nobody is told when one is left.
    static Event<TutorialEventCondition>& OnEnter();

    // The server keeps what is finished. Nothing is known before its first word of it, which the way to the city waits for.
    static bool IsReady();
    static bool IsDone(std::string_view lesson);
    static void SetDone(const std::string& lesson, bool done = true); // here only: tell the server apart
    static const proto::KDate* LastDay(std::string_view lesson);      // of a daily lesson; null: none is known
    static void SetLastDay(const std::string& lesson, const proto::KDate& date);
    static void HandleUpdate(const proto::MsgTutorialLessonUpdate& update);

    // Whether the player is being taught now. The tutorial answers; without one nobody is.
    static bool IsTeaching() { return s_isTeaching && s_isTeaching(); }
    inline static bool (*s_isTeaching)() = nullptr;
};

} // namespace kelmor
