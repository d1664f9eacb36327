#pragma once

#include "engine/Process.h"
#include "engine/Singleton.h"
#include "tutorial/TutorialLesson.h"

#include <deque>

namespace kelmor
{

// Teaches the game beside the game, as the sheets "TutorialLessonMap" and "TutorialLessons" tell it. Each lane has one lesson
// at a time: the main one, one for each name of optional lessons, one for each that another lesson or the day has begun. What
// happens in the game (core/Lessons.h) begins the next lesson of an idle lane, and goes to the steps of a busy one.
//
// Nobody is ever locked in: a lesson in which something goes wrong is aborted. It isn't recorded as done, and rests until the
// next start; those behind it come all the same. What the player has learnt by winning is never taught again.
class TutorialMgr : public Singleton<TutorialMgr>
{
    PLAIN_COMPONENT(TutorialMgr)
public:
    static void Initialize() { Instance(); }
    static bool InLessoning(); // the main lane is busy
    // Once the player's data is there. True: an action leads him to his first place, which isn't the city.
    Outcome<bool> StartTutorial();
    bool LoadingBlock = false;

    // Off: no main or optional lesson begins or goes on. Kept on this device, for developers.
    static bool IsDebugDisable();
    void DebugDisableSwicth();

    // Here and, unless it only stands in for another one, at the server.
    void CompleteLesson(const std::string& id);
    void SuperComplete(const std::string& lessonName); // all of this name but the one being taught

    // Lessons of the tab "SubLessonMap", beside the one that begins them; from their first step, whatever was before.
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
    std::deque<TutorialThread> m_threads; // they stay where they are, whoever joins
    bool m_disabled = false;
    double m_blocked = 0; // seconds in which the player could do nothing
};

} // namespace kelmor
