#pragma once

#include "tutorial/LessonRows.h"
#include "tutorial/TutorialAction.h"

namespace kelmor
{

class ActionRegistry;

// A lesson from the sheets with its steps, and the player's progress.
struct TutorialLessonGroup
{
    LessonRow row;
    std::vector<LessonStepRow> steps;
    TutorialLessonType type{};
    std::size_t stepIndex = 0; // the step at which an interrupted lesson continues
    bool isDone = false;       // in this run: it leaves the stage for good
    bool isResting = false;    // it was aborted: until the next start
    bool isAgain = false;      // repeated lessons aren't counted
};

// A running lesson. Its object is destroyed with it, including all actions.
class TutorialLesson : public Component
{
    PLAIN_COMPONENT(TutorialLesson)
public:
    void Execute(TutorialLessonGroup& group, const ActionRegistry& actions);
    void UpdateLesson();
    void OnEventTrigger(TutorialEventTrigger trigger);
    // Removes everything that its actions have left on the screen, beginning with earlier steps. Afterwards it can't be
    // completed.
    void Abort();

    const TutorialLessonGroup& Group() const { return *m_group; }
    std::string Id() const { return m_group->row.Id(); }
    void OnActionComplete(TutorialAction& action);
    void FailStep() { m_stepFail = true; }
    void SuperComplete() { m_finishesName = true; }
    bool HasOnlyWaited() const { return m_hasOnlyWaited; } // so it can't have locked the screen

private:
    using Actions = std::vector<Ref<TutorialAction>>;
    void ExecuteStep();
    void PreloadSpeakers() const;
    void OnStepComplete();
    void Finish();
    template <class Call>
    void ForEachOpen(Call call);

    TutorialLessonGroup* m_group = nullptr;
    const ActionRegistry* m_actions = nullptr;
    Actions m_open;         // of the current step
    Actions m_afterEffects; // complete, but to be undone if the lesson is aborted
    bool m_isRunning = false, m_stepFail = false, m_hasOnlyWaited = true;
    bool m_finishesName = false; // all lessons of this name end with it
};

} // namespace kelmor
