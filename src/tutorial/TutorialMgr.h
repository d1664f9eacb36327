#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "tutorial/TutorialLesson.h"

#include <deque>

namespace kelmor
{

// The tutorial, defined by the sheets "TutorialLessonMap" and "TutorialLessons". Lessons run in lanes, one lesson at a time in
// each: the main lane, one for each name of optional lessons, and one for each lesson started by another lesson or by the date.
// Events of the game (core/Lessons.h) start the next lesson of an idle lane, and are passed to the steps of a running one.
//
// The player can never get stuck: a failing lesson is aborted. It isn't recorded as done and isn't repeated until the next
// start of the game; later lessons can still run. Lessons for fights that the player has already won are skipped.
class TutorialMgr : public Singleton<TutorialMgr>
{
    PLAIN_COMPONENT(TutorialMgr)
public:
    static void Initialize() { Instance(); }
    static bool InLessoning(); // the main lane is busy
    // Call it when the player's data has been loaded. True: a lesson leads the player to a first place other than the city.
    Outcome<bool> StartTutorial();
    bool LoadingBlock = false;

    // For developers: disables main and optional lessons. Stored on this device.
    static bool IsDebugDisable();
    void DebugDisableSwicth();

    // Marks the lesson as done, also on the server unless it only replaces another one.
    void CompleteLesson(const std::string& id);
    void SuperComplete(const std::string& lessonName); // all lessons of this name except the running one

    // Lessons of the tab "SubLessonMap", which run in parallel. They always begin with the first step.
    void OpenThread(const std::string& id);
    void AbortThread(const std::string& id);

    // Beside a lesson: none is completed by it. Null if there is none of this name.
    TutorialAction* CreateAction(std::string_view name, Object& on) const { return m_actions.Create(name, on); }

    void OnLessonComplete(TutorialLesson& lesson);
    void AbortLesson(TutorialLesson& lesson);

protected:
    void Created() override;
    void Update() override;

private:
    struct TutorialThread
    {
        std::string key;
        TutorialLessonType type{};
        std::string lessonName; // of an optional one
        Ref<TutorialLesson> lesson;
        bool Chooses() const { return type == TutorialLessonType::Main || type == TutorialLessonType::Optional; }
    };

    void ReadLessons();
    void TellDisabled(); // a button that a lesson has switched off
    TutorialLessonGroup* Find(std::string_view id);
    TutorialLessonGroup* FindNextLession(TutorialEventTrigger trigger, const TutorialThread& thread);
    void SkipOutgrown(TutorialLessonType type);
    bool IsResting(std::string_view id) const;
    bool IsReadyToStart(const LessonRow& row, TutorialEventTrigger trigger) const;
    void OnEventTrigger(const TutorialEventTrigger& trigger);
    void AddEventCondition();
    TutorialThread& ThreadOf(const std::string& key, TutorialLessonType type, const std::string& lessonName = {});
    void Offer(TutorialThread& thread, TutorialEventTrigger trigger);
    void Begin(TutorialThread& thread, TutorialLessonGroup& lesson);
    void Leave(TutorialLesson& lesson);
    void AbortIf(bool (*isMeant)(const TutorialThread&));
    void FreePlayer();
    Process FindPlace(Resolver<bool> isElsewhere);
    Process LeaveDrill();

    ActionRegistry m_actions;
    std::deque<TutorialLessonGroup> m_lessons;
    std::deque<TutorialThread> m_threads; // a deque, because adding lanes must not move the others
    bool m_disabled = false;
    double m_blocked = 0; // seconds in which the player could do nothing
};

} // namespace kelmor
