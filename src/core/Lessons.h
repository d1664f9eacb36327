#pragma once

#include "engine/Event.h"

#include <string>
#include <string_view>

// What the tutorial reacts to, and which lessons are finished. Any feature can call this, even before the tutorial exists.
//     Lessons::Trigger(TutorialEventTrigger::ManorEntry);            something has happened
//     Lessons::Enter(TutorialEventCondition::In_Manor);              the player is now in this state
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
    None, // for lessons that need no trigger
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
    None, // for lessons that may begin in any state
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

    static void Enter(TutorialEventCondition condition); // leaves all other states
    static void Add(TutorialEventCondition condition);   // keeps the other states
    static void Leave(TutorialEventCondition condition);
    static void LeaveAll();
    static bool IsIn(TutorialEventCondition condition);
    // Raised even if the state was already active. Leaving a state raises no event.
    static Event<TutorialEventCondition>& OnEnter();

    // The server stores finished lessons. Nothing is known until it has sent them; entering the city waits for that.
    static bool IsReady();
    static bool IsDone(std::string_view lesson);
    static void SetDone(const std::string& lesson, bool done = true); // only locally: tell the server separately
    static const proto::KDate* LastDay(std::string_view lesson);      // when a daily lesson was last finished; null: unknown
    static void SetLastDay(const std::string& lesson, const proto::KDate& date);
    static void HandleUpdate(const proto::MsgTutorialLessonUpdate& update);

    // Whether a lesson is running. Set by the tutorial; false without it.
    static bool IsTeaching() { return s_isTeaching && s_isTeaching(); }
    inline static bool (*s_isTeaching)() = nullptr;
};

} // namespace kelmor
